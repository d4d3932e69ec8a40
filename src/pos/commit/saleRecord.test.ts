import { expect, test } from "vitest";
import { compareCloudTime } from "../../core/backend/cloudTime";
import { buildOwnDeliveryWalletLedger } from "../../finance/wallets/ownDeliveryLedger";
import { createPosSaleStore } from "../sale/posSaleState";
import { readSaleInCommit } from "../sale/saleInCommit";
import { createTestShell } from "../testing/posShell";
import { buildSaleRecord } from "./saleRecord";

const soap = { cartKey: "soap", id: "soap", name: "Jabón", price: 20_000, cost: 0, quantity: 1 };

test.each([
  { who: "the store's own courier", quote: null, owed: 9_000, carrierName: undefined },
  { who: "a carrier", quote: { carrierName: "Envia", estimatedPrice: 9_000 }, owed: 0, carrierName: "Envia" },
  { who: "a carrier that isn't named", quote: { estimatedPrice: 9_000 }, owed: 0, carrierName: "99Envios" },
])(
  "a paid parcel that $who brings is owed to them alone, also before it has a guide",
  ({ quote, owed, carrierName }) => {
    const parcel = { hasShipping: true, shippingAmount: "9000", shippingQuoteSnapshot: quote };
    const sold = createPosSaleStore({ cart: [soap], ...parcel }).getState();
    const attempt = { clientMutationId: "v1", orderNumber: "QV-1", startedAt: "2026-03-05T15:00:00.000Z" };
    const sale = buildSaleRecord(readSaleInCommit(sold, createTestShell()), attempt);
    expect(sale.shipping.carrierName).toBe(carrierName);
    expect(buildOwnDeliveryWalletLedger({ records: [{ ...sale }], finances: [] }).balance).toBe(owed);
  },
);

test("a sale says when it was made, also by a till whose clock is an hour slow", () => {
  const expiresAt = Date.parse("2026-03-05T21:00:00.000Z");
  const accessToken = `.${btoa(JSON.stringify({ exp: expiresAt / 1000 }))}.`;
  const sell = (lateMs: number) => {
    compareCloudTime({ toJSON: () => ({ stsTokenManager: { accessToken, expirationTime: expiresAt - lateMs } }) });
    const attempt = { clientMutationId: "v1", orderNumber: "QV-1", startedAt: "2026-03-05T15:00:00.000Z" };
    return buildSaleRecord(
      readSaleInCommit(createPosSaleStore({ cart: [soap] }).getState(), createTestShell()),
      attempt,
    );
  };
  expect(sell(3_600_000)).toMatchObject({
    createdAt: "2026-03-05T15:00:00.000Z",
    soldAt: "2026-03-05T16:00:00.000Z",
  });
  expect(sell(0)).not.toHaveProperty("soldAt");
});

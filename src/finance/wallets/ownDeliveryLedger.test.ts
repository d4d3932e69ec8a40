import { expect, test } from "vitest";
import { buildOwnDeliveryWalletLedger } from "./ownDeliveryLedger";

const record = { id: "v1", orderNumber: "Q-1", date: "2026-03-07", total: 60_000 };
const shipping = { enabled: true, providerAmount: 8_000 };
const withdrawal = { id: "f1", type: "store_delivery_wallet", direction: "debit", amount: 3_000, date: "2026-03-08" };

test("what buyers paid for being brought their goods is there until somebody takes it out", () => {
  const delivered = { ...record, shipping };
  // The same delivery twice, as a sale and as its paid order.
  const ledger = buildOwnDeliveryWalletLedger({ records: [delivered, { ...delivered }], finances: [withdrawal] });
  expect(ledger).toMatchObject({ id: "store_delivery_wallet", name: "Domicilios", balance: 5_000, credits: 8_000 });
  expect(ledger.movements()).toMatchObject([
    { sourceKey: "finance:f1", title: "Retiro de domicilios", sourceType: "delivery_withdrawal", persisted: true },
    { id: "store-delivery:v1", title: "Domicilio propio", detail: "Q-1", amount: 8_000, persisted: false },
  ]);
});

test.each([
  { what: "shipping that is switched off", fields: { shipping: { ...shipping, enabled: false } } },
  { what: "a carrier's parcel", fields: { shipping: { ...shipping, carrierName: "Coordinadora" } } },
  { what: "a parcel with a guide", fields: { shipping: { ...shipping, guideNumber: "123" } } },
  { what: "a cancelled sale", fields: { shipping, status: "anulada" } },
])("$what is none of the store's deliveries", ({ fields }) => {
  expect(buildOwnDeliveryWalletLedger({ records: [{ ...record, ...fields }], finances: [] }).credits).toBe(0);
});

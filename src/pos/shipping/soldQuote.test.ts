import { expect, test } from "vitest";
import { buildEnvios99QuoteForm } from "../../shipping/quotes/quoteForm";
import { buildPosOrderRecord } from "../records/posOrderRecord";
import { createPosSaleStore } from "../sale/posSaleState";
import { readSaleInCommit } from "../sale/saleInCommit";
import { createTestShell } from "../testing/posShell";

const attempt = { clientMutationId: "v1", orderNumber: "QV-1", startedAt: "2026-03-05T15:00:00.000Z" };

test.each([
  { paymentMethod: "Efectivo", quotedFor: true, isCollected: false },
  { paymentMethod: "Contra entrega", quotedFor: false, isCollected: true },
  { paymentMethod: "Contra entrega", quotedFor: true, isCollected: true },
])("paid by $paymentMethod, quoted for collection: $quotedFor", ({ paymentMethod, quotedFor, isCollected }) => {
  const sale = createPosSaleStore({
    cart: [{ id: "blender", name: "Licuadora", price: 95_000, cost: 0, quantity: 1 }],
    ...{ paymentMethod, hasShipping: true, shippingAmount: "9000" },
    shippingQuoteSnapshot: { provider: "99envios", quoteId: "7", quoteRequest: { AplicaContrapago: quotedFor } },
  });
  const commit = readSaleInCommit(sale.getState(), createTestShell());
  const order = buildPosOrderRecord(commit, attempt, { id: "v1", status: "pending_shipping", paymentStatus: "" });
  expect(buildEnvios99QuoteForm({ ...order }, null).aplicaContrapago).toBe(isCollected);
});

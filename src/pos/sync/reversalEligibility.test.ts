import { expect, test } from "vitest";
import { createOutboxOperation } from "../../local-first/outbox";
import type { OutboxStatus } from "../../local-first/outboxTypes";
import { buildReversalClientMutationId } from "./offlineVoids";
import { findReversalProblem } from "./reversalEligibility";
import { TransactionRefusal } from "./transactionRefusal";

const sale = { id: "v1", items: [{ id: "cafe", quantity: 1 }] };
const asked = { storeId: "centro", profileId: "ana", earlier: null, inventoryPlan: [{ productId: "cafe" }] };
const queued = (status: OutboxStatus) => ({ earlier: { ...createOutboxOperation({ storeId: "centro" }), status } });
const refuse = (code: "stock-insufficient" | "partial-remote-sync") => {
  return {
    localFirst: { pendingSync: true, status: "conflict", conflictReason: new TransactionRefusal(code).message },
  };
};
const guide = { shipping: { envios99: { provider: "99envios", guideNumber: "77" } } };

test.each([
  { change: { storeId: "" }, reason: "missing_store_id" },
  { change: { profileId: "" }, reason: "missing_profile" },
  { record: { status: "Anulado", localFirst: { pendingSync: true } }, reason: "already_canceled" },
  { record: { localFirst: { pendingSync: true } }, reason: undefined },
  { record: { localFirst: { pendingSync: true, operation: "delivery" } }, reason: "pending_entity_not_synced" },
  { record: refuse("partial-remote-sync"), reason: "pending_entity_not_synced" },
  { record: refuse("stock-insufficient"), reason: undefined },
  { change: queued("conflict"), record: guide, reason: "reversal_already_queued" },
  { change: queued("discarded"), record: guide, reason: "external_guide_manual_required" },
  { record: { payment: { provider: "MercadoPago" } }, reason: "external_payment_manual_required" },
  { change: { inventoryPlan: [] }, reason: "unsafe_stock_delta" },
  { change: { inventoryPlan: [], isStockReturned: true }, reason: undefined },
  { change: { inventoryPlan: [] }, record: { items: [{ id: "manual-1" }] }, reason: undefined },
  { reason: undefined },
])("with $change and $record, $reason keeps a sale from being voided", ({ record, change, reason }) => {
  expect(findReversalProblem({ ...sale, ...record }, { ...asked, ...change })).toBe(reason);
});

test("a void has an id that any window would give it", () => {
  const entity = { storeId: "Tienda Centro", entityType: "sale", entityId: "V/001" } as const;
  expect(buildReversalClientMutationId(entity)).toBe("reversal-Tienda-Centro-sale-V-001-canceled");
});

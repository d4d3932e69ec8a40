import { expect, test } from "vitest";
import { createOutboxOperation } from "../../local-first/outbox";
import type { OutboxStatus } from "../../local-first/outboxTypes";
import { buildReversalClientMutationId } from "./offlineVoids";
import { checkReversalEligibility } from "./reversalEligibility";

const sale = { id: "v1", storeId: "centro", items: [{ id: "cafe", quantity: 1 }] };
const asked = { entityType: "sale", profileId: "ana", inventoryPlan: [{ productId: "cafe" }] };
const queued = (status: OutboxStatus) => ({
  existingReversalOperation: { ...createOutboxOperation({ storeId: "centro" }), status },
});
const guide = { shipping: { envios99: { provider: "99envios", guideNumber: "77" } } };

test.each([
  { record: { storeId: " " }, reason: "missing_store_id", review: false },
  { record: { id: "" }, reason: "missing_entity_id", review: false },
  { options: { entityType: "layaway" }, reason: "unsupported_entity_type", review: true },
  { options: { profileId: "" }, reason: "missing_profile", review: false },
  { options: { hasPermission: false }, reason: "missing_permission", review: false },
  { record: { status: "Anulado", localFirst: { pendingSync: true } }, reason: "already_canceled", review: false },
  { record: { localFirst: { pendingSync: true } }, reason: "pending_entity_not_synced", review: true },
  { options: queued("conflict"), record: guide, reason: "reversal_already_queued", review: false },
  { options: queued("discarded"), record: guide, reason: "external_guide_manual_required", review: true },
  { record: { payment: { provider: "MercadoPago" } }, reason: "external_payment_manual_required", review: true },
  { options: { inventoryPlan: [] }, reason: "unsafe_stock_delta", review: true },
])("$reason keeps a sale from being voided; a person has to look: $review", ({ record, options, reason, review }) => {
  const { message, ...result } = checkReversalEligibility({ ...sale, ...record }, { ...asked, ...options });
  expect(result).toMatchObject({ allowed: false, reasonCode: reason, requiresManualReview: review });
  expect(message).toMatch(/\.$/);
});

test.each([
  { what: "its stock comes back", affectsStock: true },
  { what: "it came back before", options: { inventoryPlan: [], hasSafeStockDelta: true }, affectsStock: true },
  { what: "it had none", record: { items: [{ id: "manual-1" }] }, options: { inventoryPlan: [] }, affectsStock: false },
])("a sale can be voided when $what", ({ record, options, affectsStock }) => {
  const eligibility = checkReversalEligibility({ ...sale, ...record }, { ...asked, ...options });
  expect(eligibility).toMatchObject({ allowed: true, reasonCode: "", affectsStock });
});

test("a void has an id that any window would give it", () => {
  const entity = { storeId: "Tienda Centro", entityType: "sale", entityId: "V/001" } as const;
  expect(buildReversalClientMutationId(entity)).toBe("reversal-Tienda-Centro-sale-V-001-canceled");
});

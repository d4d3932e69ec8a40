/*
 * Decides from the operation alone whether a product update can be sent by itself. The common
 * conditions come first: a waiting status and the ids of change, store and product. Then each kind
 * of payload has its own test, and an unknown kind is turned down.
 */
import { isRecord, toFields } from "../core/rules/cloudValues";
import { asArray, toText } from "../core/rules/text";
import type { OutboxOperation } from "./outboxTypes";

/** Whether a change of a product carries all that it takes to send it by itself, also after it was refused. */
export function isRecoverableInventoryOutboxOperation(operation: OutboxOperation): boolean {
  const { clientMutationId, storeId, entityId, entityType, operationType, status, payload } = operation;
  const isProductEdit = entityType === "product" && operationType === "update";
  const isWaiting = ["pending", "failed", "conflict"].includes(status);
  if (!isProductEdit || !isWaiting || !clientMutationId || !storeId || !entityId) return false;
  if (payload.kind === "component-stock-intake") return payload.productId === entityId && hasUpdates(payload.updates);
  if (payload.kind === "stock-count-correction") {
    // A correction of 0 passes, but a number written as text doesn't, since Number.isFinite
    // converts nothing.
    return toFields(payload.product).id === entityId && Number.isFinite(payload.correction);
  }
  const isOwn = (record: unknown) => toFields(record).id === entityId && toFields(record).storeId === storeId;
  const isEdit = payload.kind === "inventory-product-sync" && payload.mode === "edit";
  return isEdit && isOwn(payload.product) && isOwn(payload.baseline) && isRecord(payload.patch);
}

function hasUpdates(updates: unknown): boolean {
  const list = asArray(updates).map(toFields);
  const isComplete = ({ groupId, stockDelta, componentItemDeltas }: Record<string, unknown>) =>
    toText(groupId) !== "" && Number(stockDelta) > 0 && asArray(componentItemDeltas).length > 0;
  // One incomplete update rejects them all. The length is checked because every() is true for an
  // empty list.
  return list.length > 0 && list.every(isComplete);
}

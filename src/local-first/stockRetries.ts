import { toFields } from "../core/rules/cloudValues";
import { asArray, toText } from "../core/rules/text";
import { readLocalDb } from "./localTransaction";
import { buildOutboxIdempotencyKey } from "./outbox";
import { getOperationTime, listQueuedChanges, readOutboxOperations } from "./outboxQueue";
import type { OutboxOperation } from "./outboxTypes";

/**
 * What the cloud refused for lack of stock, although the device had it: the edit that brought the stock was held up, and
 * has arrived since. All other refusals wait for a person.
 */
export async function listStockRetries(storeId: string): Promise<OutboxOperation[]> {
  const queue = await listQueuedChanges(storeId);
  const refusedIds = queue.filter(({ status }) => status === "conflict").map((change) => change.clientMutationId);
  const refused = await readOutboxOperations(refusedIds);
  const retries: OutboxOperation[] = [];
  for (const operation of refused.filter((candidate) => listMissingProducts(candidate).length > 0)) {
    if (shouldRetryStockConflict(operation, await listStockEdits(operation))) retries.push(operation);
  }
  return retries;
}

/** The products that a sale or an order was refused for. */
function listMissingProducts({ status, lastError, entityType, providerResult }: OutboxOperation): string[] {
  const isShortage = status === "conflict" && lastError === "stock-insufficient";
  if (!isShortage || !["sale", "order"].includes(entityType)) return [];
  const conflicts = asArray(toFields(providerResult).conflicts);
  return conflicts.map((conflict) => toText(toFields(conflict).productId).trim()).filter(Boolean);
}

const STOCK_EDITS: unknown[] = ["inventory-product-sync", "component-stock-intake", "stock-count-correction"];

function shouldRetryStockConflict(refused: OutboxOperation, operations: readonly OutboxOperation[]): boolean {
  const productIds = listMissingProducts(refused);
  return operations.some(
    (edit) =>
      edit.entityType === "product" &&
      edit.status === "synced" &&
      STOCK_EDITS.includes(edit.payload.kind) &&
      productIds.includes(edit.entityId) &&
      getOperationTime(edit) <= getOperationTime(refused) &&
      (Date.parse(edit.syncedAtLocal ?? "") || 0) > (Date.parse(refused.updatedAtLocal) || 0),
  );
}

/** Found by their keys: what the cloud has stays in the outbox, tens of thousands of sales after a year. */
async function listStockEdits(refused: OutboxOperation): Promise<OutboxOperation[]> {
  const starts = listMissingProducts(refused).map((entityId) => {
    const { storeId } = refused;
    return `${buildOutboxIdempotencyKey({ storeId, entityType: "product", operationType: "update", entityId })}:`;
  });
  const ids = await readLocalDb(["outbox"], (transaction) =>
    Promise.all(starts.map((start) => transaction.findKeys("outbox", "idempotencyKey", start))),
  );
  return readOutboxOperations(ids.flat());
}

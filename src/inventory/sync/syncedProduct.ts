import { isPermissionDeniedError } from "../../core/backend/cloudErrors";
import { toFields } from "../../core/rules/cloudValues";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { STOCK_FIELDS, type StockPatch } from "../../goods/stock/stockFields";
import { listProductsWithWaitingStock } from "../../goods/stock/waitingStock";
import { getLocalDbRecord, updateLocalDbRecord } from "../../local-first/localDatabase";
import { getOperationTime, listQueuedChanges } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import {
  type CachedRecordStamps,
  isLocalFirstPending,
  isMissingInCloud,
  stampRecord,
} from "../../local-first/recordStamps";
import { waitsForAnother } from "../../local-first/sync/recordOutcome";

/**
 * Throws while an earlier edit of the product is still waiting. Edits are sent one after the other, because each says
 * what it changed of the product that the one before had left. Refused and discarded edits aren't waited for.
 */
export async function assertPredecessorSynced(opened: InventoryProduct): Promise<void> {
  if (!isLocalFirstPending(opened)) return;
  const predecessor = await getLocalDbRecord<OutboxOperation>("outbox", opened.localFirst?.clientMutationId ?? "");
  if (predecessor && ["pending", "syncing", "failed"].includes(predecessor.status)) {
    throw new Error("inventory-previous-change-pending");
  }
}

/**
 * Throws while a product that was created on this device is still on its way to the cloud, since the operation needs it
 * there. The products are read from the device, because right after a start no page has read them. Products that the
 * cloud has refused aren't waited for, nor those that were only restored after the operation was made.
 */
export async function assertProductsSent(productIds: readonly string[], operation: OutboxOperation): Promise<void> {
  const products = await Promise.all(productIds.map((id) => getLocalDbRecord<InventoryProduct>("inventory", id)));
  for (const product of products) {
    if (product?.localFirst?.status !== "pending" || (await waitsForAnotherProfile(product))) continue;
    if (await isSentAfter(product, operation)) continue;
    throw new Error(`${product.name} todavía no se ha sincronizado.`);
  }
}

async function isSentAfter(product: InventoryProduct, operation: OutboxOperation): Promise<boolean> {
  const first = await findFirstChange(product, operation.storeId);
  return first !== undefined && first.createdAt > getOperationTime(operation);
}

async function findFirstChange({ id }: InventoryProduct, storeId: string) {
  const queue = await listQueuedChanges(storeId);
  return queue.find(
    ({ status, entityType, recordIds }) => status !== "conflict" && entityType === "product" && recordIds.includes(id),
  );
}

/**
 * Returns whether a product that the cloud lacks has come back to this device, from a backup or its history. Sales
 * reduce the device's own stock, and that stock is sent with the product's first change.
 */
export async function isCountedHere(productId: string, { storeId }: OutboxOperation): Promise<boolean> {
  const product = await getLocalDbRecord<InventoryProduct>("inventory", productId);
  if (!product || isMissingInCloud(product)) return product !== null;
  const first = await findFirstChange(product, storeId);
  const change = first && (await getLocalDbRecord<OutboxOperation>("outbox", first.clientMutationId));
  return toFields(change?.payload).isRestored === true;
}

/**
 * Returns whether the current profile may not send the product. A profile that may could come as late as tomorrow, and
 * sales don't wait that long.
 */
async function waitsForAnotherProfile({ localFirst }: InventoryProduct): Promise<boolean> {
  const change = await getLocalDbRecord<OutboxOperation>("outbox", localFirst?.clientMutationId ?? "");
  return isPermissionDeniedError({ message: change?.lastError });
}

/** Saves on the device what the cloud has made of an edit. Returns null if the product was deleted here meanwhile. */
export async function acknowledgeSyncedInventoryRecord(
  synced: InventoryProduct,
  clientMutationId: string,
): Promise<InventoryProduct | null> {
  // The sales are listed after the time is taken. So a sale that is made in between shows in at least one of the two.
  const askedAt = new Date().toISOString();
  const productsWithWaitingStock = await listProductsWithWaitingStock(synced.storeId ?? "");
  return updateLocalDbRecord<InventoryProduct & CachedRecordStamps>("inventory", synced.id, (local) => {
    const keepsStock = productsWithWaitingStock.has(synced.id) || (local.updatedAtLocal ?? "") > askedAt;
    return mergeSyncedInventoryRecord(local, synced, clientMutationId, keepsStock);
  });
}

function mergeSyncedInventoryRecord(
  local: InventoryProduct,
  synced: InventoryProduct,
  clientMutationId: string,
  /** True if the device has sold some units, and the cloud doesn't know yet. */
  keepsStock: boolean,
): InventoryProduct {
  if (waitsForAnother(local, { clientMutationId })) return local;
  return stampRecord({ ...local, ...synced, ...(keepsStock && pickStock(local)) });
}

/** Returns the stock, with the corrections that counts have made to exactly these units. */
function pickStock(product: InventoryProduct): StockPatch & Pick<InventoryProduct, "stockCounts"> {
  const stock = Object.entries(product).filter(([name]) => STOCK_FIELDS.some((field) => field === name));
  return { ...Object.fromEntries(stock), stockCounts: product.stockCounts };
}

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
 * Edits of one product reach the cloud one after the other: each says what it changed of the product that the one before
 * had left. What was refused or discarded isn't waited for.
 */
export async function assertPredecessorSynced(opened: InventoryProduct): Promise<void> {
  if (!isLocalFirstPending(opened)) return;
  const predecessor = await getLocalDbRecord<OutboxOperation>("outbox", opened.localFirst?.clientMutationId ?? "");
  if (predecessor && ["pending", "syncing", "failed"].includes(predecessor.status)) {
    throw new Error("inventory-previous-change-pending");
  }
}

/**
 * A product that was made on this device can still be on its way: what needs it in the cloud waits for it. The device is
 * asked, for right after a start no page has read the products. One that the cloud has refused isn't waited for, nor one that
 * was brought back only after the change that needs it.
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
 * Whether a product that the cloud lacks has come back to this device, from a backup or its history. What is sold of it leaves
 * the device's own count, and that is the one that goes up with the product's first change.
 */
export async function isCountedHere(productId: string, { storeId }: OutboxOperation): Promise<boolean> {
  const product = await getLocalDbRecord<InventoryProduct>("inventory", productId);
  if (!product || isMissingInCloud(product)) return product !== null;
  const first = await findFirstChange(product, storeId);
  const change = first && (await getLocalDbRecord<OutboxOperation>("outbox", first.clientMutationId));
  return toFields(change?.payload).isRestored === true;
}

/** The profile that is open may not send it. One that may can come tomorrow, and what is sold doesn't wait so long. */
async function waitsForAnotherProfile({ localFirst }: InventoryProduct): Promise<boolean> {
  const change = await getLocalDbRecord<OutboxOperation>("outbox", localFirst?.clientMutationId ?? "");
  return isPermissionDeniedError({ message: change?.lastError });
}

/** Notes on the device what the cloud has made of an edit. Null for a product that was deleted here meanwhile. */
export async function acknowledgeSyncedInventoryRecord(
  synced: InventoryProduct,
  clientMutationId: string,
): Promise<InventoryProduct | null> {
  // Listed after the time is taken: of a sale that is made in between, at least one of the two tells.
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
  /** The device has sold some of it, and the cloud doesn't know yet. */
  keepsStock: boolean,
): InventoryProduct {
  if (waitsForAnother(local, { clientMutationId })) return local;
  return stampRecord({ ...local, ...synced, ...(keepsStock && pickStock(local)) });
}

/** With what counts have corrected of just these units. */
function pickStock(product: InventoryProduct): StockPatch & Pick<InventoryProduct, "stockCounts"> {
  const stock = Object.entries(product).filter(([name]) => STOCK_FIELDS.some((field) => field === name));
  return { ...Object.fromEntries(stock), stockCounts: product.stockCounts };
}

import { doc } from "firebase/firestore";
import { ownerCollection, ownerDoc } from "../../core/backend/accountPaths";
import { getBackendErrorReason } from "../../core/backend/cloudErrors";
import { getCloudTime } from "../../core/backend/cloudTime";
import type { Fields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { buildInventoryDeltas } from "../../goods/stock/inventoryDeltas";
import { buildInventoryPlan, type InventoryPlanEntry, listUnreturnedStock } from "../../goods/stock/inventoryPlan";
import type { StockLine } from "../../goods/stock/lineMatching";
import { listUntakenStock, type MissingUnits } from "../../goods/stock/missingUnits";
import { describeMovedStock } from "../../goods/stock/movedStock";
import { beginOperationTransaction, getMoveTime } from "../../inventory/stock/operationTransaction";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { CloudCopies } from "../../local-first/sync/cloudCopies";
import { prepareCloudRecord } from "../../local-first/sync/recordOutcome";
import type { SyncSession } from "../../local-first/sync/syncSession";
import type { SaleRecord } from "../../sales/records/saleRecords";
import { listItems } from "../../sales/voiding/madeToOrderGoods";
import { isStockRefusal, readCloudProducts } from "./cloudStock";
import { keepStockNote } from "./stockNotes";

/** A record that changes with a void, and the fields that do. */
export interface VoidPart {
  collection: "sales" | "orders" | "layaways";
  record: Pick<SaleRecord, "id" | "storeId" | "localFirst" | "editCount"> & { items?: unknown };
  patch: object;
}

export interface CloudVoid {
  /** The records to void, first the one that somebody voided. */
  parts: readonly [VoidPart, ...VoidPart[]];
  /** The stock that comes back, as the device worked it out. */
  inventoryPlan: readonly InventoryPlanEntry[];
  /** Who voided it, and why. */
  audit: object;
  source: "local-first-reversal" | "pos-sale-cancel";
  /** The lines of the cloud's copy that come back, where those aren't all that it took. */
  listReturned?: (stored: Fields) => readonly StockLine[];
}

export interface VoidResult {
  inventoryDeltaCount: number;
  /** Units without a place to go back to, such as those of a variant that is gone: a person says where they are. */
  unreturnedStock?: MissingUnits[];
}

type VoidingDevice = Pick<SyncSession, "ownerUid" | "profileId" | "listRecords">;

/** Voids in the cloud what isn't void there yet, and gives back what it took. */
export async function voidInCloud(
  operation: OutboxOperation,
  device: VoidingDevice,
  cloudVoid: CloudVoid,
  cloud: CloudCopies,
): Promise<VoidResult> {
  const [{ collection, record }] = cloudVoid.parts;
  const { listReturned = listItems } = cloudVoid;
  const stored = await cloud.get(collection, record.id);
  const sold = listReturned(stored ?? {});
  // Units that a sale lacked can have come to it since.
  const hasLacked = listUntakenStock(sold).length > 0 || listUntakenStock(record.items).length > 0;
  const isAsKnown = (stored?.editCount ?? 0) === (record.editCount ?? 0) && !hasLacked;
  const returnStock = (
    inventoryPlan: readonly InventoryPlanEntry[],
    returnedBefore: readonly InventoryPlanEntry[] = [],
  ) => commitVoid({ operation, device, cloudVoid, cloud, inventoryPlan, returnedBefore });
  // How much an order has taken is known to its device. A sale has taken all its lines, also of goods that are new to
  // the device. It may have been changed since, or have taken less.
  if (isAsKnown && (collection !== "sales" || sold.length === 0)) {
    try {
      return await returnStock(await leaveOutGone(cloudVoid.inventoryPlan, cloud));
    } catch (error) {
      if (getBackendErrorReason(error) !== "product-changed") throw error;
    }
  }
  const activeInventory = await readCloudProducts(device, sold, operation, cloud);
  const inventoryPlan = buildInventoryPlan({ itemsToRestore: sold, activeInventory });
  const returnedBefore = await listReturnedBefore(operation, cloudVoid, cloud);
  const result = await returnStock(inventoryPlan, returnedBefore).catch((error: unknown) => {
    // The time of what came back matters less than the void itself.
    if (returnedBefore.length === 0 || !isStockRefusal(error)) throw error;
    return returnStock(inventoryPlan);
  });
  const unreturnedStock = listUnreturnedStock(sold, activeInventory);
  if (unreturnedStock.length === 0) return result;
  await keepStockNote({ operation, unreturnedStock });
  return { ...result, unreturnedStock };
}

interface VoidCommit {
  operation: OutboxOperation;
  device: VoidingDevice;
  cloudVoid: CloudVoid;
  cloud: CloudCopies;
  /** The stock that comes back now. The device's own plan can be outdated. */
  inventoryPlan: readonly InventoryPlanEntry[];
  /** Stock that came back before, and gets the time of the void. */
  returnedBefore: readonly InventoryPlanEntry[];
}

/** Writes the documents, the stock and the note of who did it: all of it, or nothing. */
async function commitVoid({
  operation,
  device,
  cloudVoid: { parts, audit, source },
  cloud,
  inventoryPlan,
  returnedBefore,
}: VoidCommit): Promise<VoidResult> {
  const { ownerUid } = device;
  const [{ collection, record }] = parts;
  const editedAt = toText((await cloud.get(collection, record.id))?.editedAt);
  // Units that an edit took after the void can't have come back with it.
  const voidedAt = getMoveTime(operation);
  const returnedAt = [voidedAt, editedAt].sort().at(-1);
  const transaction = beginOperationTransaction(operation, device, source, returnedAt);
  const inventoryRollbackPlan = describeMovedStock(inventoryPlan);
  const inventoryDeltas = [...buildInventoryDeltas(inventoryPlan), ...dateReturn(returnedBefore, voidedAt)];
  const written: { collection: VoidPart["collection"]; record: { id: string } }[] = [];
  // The cloud asks whether the sale's order is still open, and takes them in turn.
  const isSale = ({ collection }: VoidPart) => Number(collection === "sales");
  for (const { collection, record, patch } of parts.toSorted((a, b) => isSale(b) - isSale(a))) {
    const cloudRecord = await cloud.get(collection, record.id);
    if (!cloudRecord) continue;
    const { localFirst } = record;
    // If somebody else has voided it meanwhile, its stock came back then. A sale has no status until it is void.
    const { status, updatedAt } = cloudRecord;
    const precondition = { fieldEquals: { status, updatedAt } };
    const reference = ownerDoc(ownerUid, collection, record.id);
    const change = { ...patch, ...("inventoryRollbackPlan" in patch && { inventoryRollbackPlan }), localFirst };
    const prepared = prepareCloudRecord(operation, change);
    transaction.update(reference, prepared, { precondition });
    written.push({ collection, record: { ...cloudRecord, ...prepared, id: record.id } });
  }
  transaction.set(doc(ownerCollection(ownerUid, "authorization_logs")), {
    date: new Date().toISOString(),
    ...audit,
    storeId: operation.storeId,
    status: "completed",
    inventoryRollbackPlan,
    updatedAt: getCloudTime(),
  });
  transaction.setInventoryDeltas(inventoryDeltas);
  await transaction.commit();
  for (const { collection, record } of written) cloud.keep(collection, [record]);
  return { inventoryDeltaCount: inventoryDeltas.length };
}

/** Units that an edit has returned since the void, although they had already come back with it. */
async function listReturnedBefore(
  operation: OutboxOperation,
  { parts, inventoryPlan }: CloudVoid,
  cloud: CloudCopies,
): Promise<InventoryPlanEntry[]> {
  const [{ collection, record }] = parts;
  const { editCount = 0, editedAt } = (await cloud.get(collection, record.id)) ?? {};
  const isEditedSince = editCount === (record.editCount ?? 0) + 1 && toText(editedAt) > getMoveTime(operation);
  return collection === "sales" && isEditedSince ? leaveOutGone(inventoryPlan, cloud) : [];
}

interface EarlierReturn {
  inventoryPlan: readonly InventoryPlanEntry[];
  /** The time at which the cloud heard of the return. */
  returnedAt: unknown;
}

/** Dates the return of units that came back when a voided sale was deleted: they lay on the shelf since it was void. */
export async function dateEarlierReturn(
  operation: OutboxOperation,
  device: VoidingDevice,
  { inventoryPlan, returnedAt }: EarlierReturn,
  cloud: CloudCopies,
): Promise<void> {
  const [voidedAt, deletedAt] = [getMoveTime(operation), toText(returnedAt)];
  if (voidedAt >= deletedAt) return;
  const transaction = beginOperationTransaction(operation, device, "void-time", deletedAt);
  transaction.setInventoryDeltas(dateReturn(await leaveOutGone(inventoryPlan, cloud), voidedAt));
  await transaction.commit();
}

/**
 * Dates the return at the time of the void: somebody who counted the shelf between void and edit has seen the units
 * there.
 */
function dateReturn(inventoryPlan: readonly InventoryPlanEntry[], happenedAt: string): object[] {
  const undone = inventoryPlan.map(({ productId, before, after }) => ({ productId, before: after, after: before }));
  const returned = buildInventoryDeltas(inventoryPlan).map((delta) => ({ ...delta, happenedAt }));
  return [...returned, ...buildInventoryDeltas(undone)];
}

/** Leaves out deleted products: they take nothing back, and keep nobody from voiding what they were sold in. */
async function leaveOutGone(
  inventoryPlan: readonly InventoryPlanEntry[],
  cloud: CloudCopies,
): Promise<InventoryPlanEntry[]> {
  const products = await Promise.all(inventoryPlan.map(({ productId }) => cloud.get("inventory", productId)));
  return inventoryPlan.filter((_, position) => products[position]);
}

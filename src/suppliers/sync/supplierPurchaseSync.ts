import { ownerDoc } from "../../core/backend/accountPaths";
import { getBackendErrorReason } from "../../core/backend/cloudErrors";
import { getCloudTime } from "../../core/backend/cloudTime";
import { isValidDocumentId, listDocumentIds } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { InventoryTransactionClient } from "../../inventory/stock/inventoryTransactionClient";
import { beginOperationTransaction } from "../../inventory/stock/operationTransaction";
import { assertProductsSent } from "../../inventory/sync/syncedProduct";
import type { LocalFirstRecordState, OutboxOperation } from "../../local-first/outboxTypes";
import { CloudCopies, getCloudCopies } from "../../local-first/sync/cloudCopies";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords, prepareOutcome, type RecordOutcome } from "../../local-first/sync/recordOutcome";
import type { SyncSession } from "../../local-first/sync/syncSession";
import type { SupplierPayableRecord } from "../payables";
import { buildPurchaseDeltas, buildPurchasedProductPatch, noteArrival } from "../purchasedStock";
import type { SupplierPurchaseLine, SupplierPurchaseRecord } from "../purchases";

/** A purchase with its debt or expense. */
interface SupplierPurchasePayload {
  purchase?: SupplierPurchaseRecord;
  payable?: SupplierPayableRecord | null;
  finance?: { id: string; storeId?: string; localFirst?: LocalFirstRecordState } | null;
  /**
   * The products that received stock, as the device had them then. Only their ids are used, because other tills may
   * have sold some since.
   */
  inventoryPatches?: Pick<InventoryProduct, "id">[];
}

/** Sends a purchase. The cloud adds the units to its current stock. */
export const syncSupplierPurchase: OutboxHandler = async (operation, session) => {
  const { purchase: given, payable, finance, inventoryPatches = [] } = operation.payload as SupplierPurchasePayload;
  const purchaseId = firstText(given?.id, operation.entityId);
  if (!given || !isValidDocumentId(purchaseId)) return refuse("supplier-purchase-payload-invalid", { purchaseId });

  const purchase = { ...given, id: purchaseId };
  const known = await new CloudCopies(session.ownerUid).get("supplier_purchases", purchaseId);
  // If only the answer to an earlier attempt was lost, everything is in the cloud already, with the time that it has
  // there.
  const isSent = known?.localFirst?.clientMutationId === operation.clientMutationId;
  const updatedAt = isSent ? toText(known?.updatedAt) : getCloudTime();
  const records = [
    ...(payable ? [prepareOutcome(operation, "supplier_payables", payable, updatedAt)] : []),
    ...(finance ? [prepareOutcome(operation, "finances", finance, updatedAt)] : []),
  ];
  const prepareArrived = (items: SupplierPurchaseLine[]) => {
    const arrived: SupplierPurchaseRecord = { ...purchase, items };
    const outcome = prepareOutcome(operation, "supplier_purchases", arrived, updatedAt);
    return { ...outcome, cloudFields: { ...outcome.cloudFields, items } };
  };
  const productIds = listDocumentIds(inventoryPatches.map(({ id }) => id));
  const products = isSent
    ? undefined
    : await commitPurchase(operation, session, {
        purchase,
        productIds,
        prepareRecords: (items) => [prepareArrived(items), ...records],
      });
  // Later operations of this sync pass may sell these units, so the cached products are dropped.
  getCloudCopies(session).forget("inventory");
  const items = products ? noteArrival(purchase, products) : (known as SupplierPurchaseRecord).items;
  await confirmRecords(session, operation, [prepareArrived(items), ...records]);
  session.noteCloudChange(["inventory", "suppliers", "finances"], "outbox-supplier-purchase");
  return { summary: { purchaseId, inventoryCount: (products ?? productIds).length } };
};

interface PurchaseToCommit {
  purchase: SupplierPurchaseRecord;
  productIds: string[];
  prepareRecords: (items: SupplierPurchaseLine[]) => readonly RecordOutcome[];
}

const MOST_ATTEMPTS = 5;

/**
 * Writes the purchase and returns the products as they were before it. When another till changes their stock lots at
 * the same moment, it reads them again and retries.
 */
async function commitPurchase(
  operation: OutboxOperation,
  session: SyncSession,
  { purchase, productIds, prepareRecords }: PurchaseToCommit,
): Promise<InventoryProduct[]> {
  for (let attempt = 1; ; attempt++) {
    const products = await readProducts(operation, session, productIds);
    try {
      const records = prepareRecords(noteArrival(purchase, products));
      await planPurchase(operation, session, purchase, records, products).commit();
      return products;
    } catch (error) {
      if (getBackendErrorReason(error) !== "record-changed" || attempt === MOST_ATTEMPTS) throw error;
    }
  }
}

function planPurchase(
  operation: OutboxOperation,
  session: SyncSession,
  purchase: SupplierPurchaseRecord,
  records: readonly RecordOutcome[],
  products: readonly InventoryProduct[],
): InventoryTransactionClient {
  const transaction = beginOperationTransaction(operation, session, "supplier-purchase");
  const locate = (collection: string, id: string) => ownerDoc(session.ownerUid, collection, id);
  for (const { collection, record } of records) transaction.set(locate(collection, record.id), record, { merge: true });
  const inventoryDeltas = buildPurchaseDeltas(purchase, products);
  for (const product of products) {
    const patch = buildPurchasedProductPatch(product, purchase);
    const precondition = patch.stockLots && { fieldEquals: { stockLots: product.stockLots ?? null } };
    // Adding units sets the product's time. Setting it before that would hide the other movements of the product from a
    // stock count.
    const isMoved = inventoryDeltas.some(({ productId }) => productId === product.id);
    const changes = isMoved ? patch : { ...patch, updatedAt: getCloudTime() };
    transaction.update(locate("inventory", product.id), changes, { precondition });
  }
  transaction.setInventoryDeltas(inventoryDeltas);
  return transaction;
}

/** Reads the products from the cloud. Those that were deleted since are left out, so that they stay deleted. */
async function readProducts(
  operation: OutboxOperation,
  session: SyncSession,
  ids: readonly string[],
): Promise<InventoryProduct[]> {
  const cloud = new CloudCopies(session.ownerUid);
  const copies = await Promise.all(ids.map((id) => cloud.get("inventory", id)));
  const missingIds = ids.filter((_, position) => !copies[position]);
  await assertProductsSent(missingIds, operation);
  return ids.flatMap((id, position) => (copies[position] ? [{ ...copies[position], id } as InventoryProduct] : []));
}

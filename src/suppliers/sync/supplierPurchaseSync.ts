import { ownerDoc } from "../../core/backend/accountPaths";
import { getCloudTime } from "../../core/backend/cloudTime";
import { isValidDocumentId, listDocumentIds } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { beginOperationTransaction } from "../../inventory/stock/operationTransaction";
import { assertProductsSent } from "../../inventory/sync/syncedProduct";
import type { LocalFirstRecordState, OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords, prepareCloudRecord, type RecordOutcome } from "../../local-first/sync/recordOutcome";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { CloudCopies } from "../../pos/sync/cloudCopies";
import type { SupplierPayableRecord } from "../payables";
import { buildPurchaseDeltas, buildPurchasedProductPatch } from "../purchasedStock";
import type { SupplierPurchaseRecord } from "../purchases";

/** A purchase with the debt or the expense that it is. */
interface SupplierPurchasePayload {
  purchase?: SupplierPurchaseRecord;
  payable?: SupplierPayableRecord | null;
  finance?: { id: string; storeId?: string; localFirst?: LocalFirstRecordState } | null;
  /** The products that got stock on the device, as they were there by then: other tills have sold of them since. */
  inventoryPatches?: Pick<InventoryProduct, "id">[];
}

/** The cloud learns how many units came in, and adds them to what it has by now. */
export const syncSupplierPurchase: OutboxHandler = async (operation, session) => {
  const { purchase: given, payable, finance, inventoryPatches = [] } = operation.payload as SupplierPurchasePayload;
  const purchaseId = firstText(given?.id, operation.entityId);
  if (!given || !isValidDocumentId(purchaseId)) return refuse("supplier-purchase-payload-invalid", { purchaseId });

  const purchase = { ...given, id: purchaseId };
  const records: PurchaseRecords = [
    { collection: "supplier_purchases", record: purchase },
    ...(payable ? [{ collection: "supplier_payables", record: payable } as const] : []),
    ...(finance ? [{ collection: "finances", record: finance } as const] : []),
  ];
  const products = await readProducts(session, listDocumentIds(inventoryPatches.map(({ id }) => id)));
  await commitPurchase(operation, session, { purchase, records, products });
  await confirmRecords(session, operation, records);
  session.noteCloudChange(["inventory", "suppliers", "finances"], "outbox-supplier-purchase");
  return { summary: { purchaseId, inventoryCount: products.length } };
};

type PurchaseRecords = Pick<RecordOutcome, "collection" | "record">[];

interface PurchaseToCommit {
  purchase: SupplierPurchaseRecord;
  records: PurchaseRecords;
  /** As the cloud has them. */
  products: InventoryProduct[];
}

async function commitPurchase(
  operation: OutboxOperation,
  session: SyncSession,
  { purchase, records, products }: PurchaseToCommit,
): Promise<void> {
  const transaction = beginOperationTransaction(operation, session, "supplier-purchase");
  const merge = (collection: string, { id }: { id: string }, data: object) =>
    transaction.set(ownerDoc(session.ownerUid, collection, id), data, { merge: true });
  for (const { collection, record } of records) merge(collection, record, prepareCloudRecord(operation, record));
  const updatedAt = getCloudTime();
  for (const product of products) {
    merge("inventory", product, { ...buildPurchasedProductPatch(product, purchase), updatedAt });
  }
  transaction.setInventoryDeltas(buildPurchaseDeltas(purchase, products));
  await transaction.commit();
}

/** A product that was deleted since stays so. */
async function readProducts(session: SyncSession, ids: readonly string[]): Promise<InventoryProduct[]> {
  const cloud = new CloudCopies(session.ownerUid);
  const copies = await Promise.all(ids.map((id) => cloud.get("inventory", id)));
  await assertProductsSent(ids.filter((_, position) => !copies[position]));
  return ids.flatMap((id, position) => (copies[position] ? [{ ...copies[position], id } as InventoryProduct] : []));
}

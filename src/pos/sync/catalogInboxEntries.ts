import { updateDoc } from "firebase/firestore";
import { publicCatalogOrderDoc, publicCustomerFormDoc } from "../../core/backend/accountPaths";
import { listDocumentIds } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { changeInboxEntries, deleteEntryOnce, markSoldForms } from "../../sales/inbox/inboxEntries";
import type { PosOutboxPayload } from "../../sales/records/saleRecords";

/**
 * What buyers sent, and was sold: it leaves the store's inbox. An order names what became of it, for its buyer. A form stays, as
 * the customer's answers: when they change one, it says whom it is about.
 */
export async function closeCatalogInboxEntries(
  { payload, storeId, clientMutationId }: OutboxOperation,
  { ownerUid }: Pick<SyncSession, "ownerUid">,
): Promise<void> {
  const { cleanup, sale, order, layaway } = payload as unknown as PosOutboxPayload;
  const sold = sale ?? order ?? layaway;
  if (!cleanup || !sold) return;
  const { catalogOrderIds, catalogOrderId, catalogOrderMode, publicFormIds } = cleanup;
  const orders = listDocumentIds([...asArray(catalogOrderIds), catalogOrderId]).map(publicCatalogOrderDoc);
  if (orders.length === 0) return;
  const isForm = catalogOrderMode === "form";
  const now = new Date().toISOString();
  const { sellerName: processedBy, orderNumber, customerId: linkedCustomerId } = sold;
  const changes = {
    status: "processed",
    processedAt: now,
    updatedAt: now,
    processedBy,
    orderNumber,
    ...(linkedCustomerId && { linkedCustomerId }),
    ...(!isForm && { quorviSaleId: sale?.id ?? "", quorviOrderId: order?.id ?? "" }),
  };
  if (!isForm) return changeInboxEntries(orders, (entry) => updateDoc(entry, changes));
  await markSoldForms(listDocumentIds(publicFormIds).map(publicCustomerFormDoc), changes);
  await changeInboxEntries(orders, (entry) => deleteEntryOnce(entry, { ownerUid, storeId, clientMutationId }));
}

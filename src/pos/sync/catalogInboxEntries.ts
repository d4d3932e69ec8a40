import { deleteDoc, updateDoc } from "firebase/firestore";
import { publicCatalogOrderDoc, publicCustomerFormDoc } from "../../core/backend/accountPaths";
import { listDocumentIds } from "../../core/rules/cloudValues";
import { changeInboxEntries } from "../../sales/inbox/inboxEntries";
import type { SaleCleanupRefs, SaleRecord } from "../../sales/records/saleRecords";

/**
 * What buyers sent, and was sold: it leaves the store's inbox. A form stays, as the customer's answers: when they change one,
 * it says whom it is about.
 */
export async function closeCatalogInboxEntries(
  { catalogOrderIds, catalogOrderId, catalogOrderMode, publicFormIds }: SaleCleanupRefs,
  { sellerName, orderNumber, customerId }: Pick<SaleRecord, "sellerName" | "orderNumber" | "customerId">,
): Promise<void> {
  const orders = listDocumentIds([...catalogOrderIds, catalogOrderId]).map(publicCatalogOrderDoc);
  if (orders.length === 0) return;
  const isForm = catalogOrderMode === "form";
  const processed = isForm ? listDocumentIds(publicFormIds).map(publicCustomerFormDoc) : orders;
  const now = new Date().toISOString();
  const sale = { processedBy: sellerName, orderNumber, ...(customerId && { linkedCustomerId: customerId }) };
  const changes = { status: "processed", processedAt: now, updatedAt: now, ...sale };
  await changeInboxEntries(processed, (entry) => updateDoc(entry, changes));
  if (isForm) await changeInboxEntries(orders, deleteDoc);
}

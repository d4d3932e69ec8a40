import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isValidDocumentId, parseNonNegative } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { LocalFirstRecordState } from "../../local-first/outboxTypes";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords, prepareCloudRecord } from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import { payDebt, type SupplierPayableRecord } from "../payables";

interface StoredRecord {
  id: string;
  storeId?: string;
  localFirst?: LocalFirstRecordState;
}

/** A payment to a supplier, the debt that it lowers, and the expense that it is. */
interface SupplierPaymentPayload {
  payment?: StoredRecord & { amount?: number };
  payable?: SupplierPayableRecord;
  finance?: StoredRecord;
}

/** Another device may have paid the same supplier meanwhile: the payment lowers the debt that the cloud knows, once. */
export const syncSupplierPayment: OutboxHandler = async (operation, session) => {
  const { payment, payable, finance } = operation.payload as SupplierPaymentPayload;
  const paymentId = firstText(payment?.id, operation.entityId);
  const isComplete = payment && payable && finance;
  if (!isComplete || ![paymentId, payable.id, finance.id].every(isValidDocumentId)) {
    return refuse("supplier-payment-payload-invalid", { paymentId });
  }
  await requireEarlierChanges(operation, payable.purchaseId);

  const locate = (collection: string, id: string) => ownerDoc(session.ownerUid, collection, id);
  const paymentDoc = locate("supplier_payments", paymentId);
  const payableDoc = locate("supplier_payables", payable.id);
  const paidPayable = await awaitCloudWrite(() =>
    runCloudTransaction(paymentDoc.firestore, async (transaction) => {
      const [known, debt] = await Promise.all([transaction.get(paymentDoc), transaction.get(payableDoc)]);
      const owed = debt.data() as SupplierPayableRecord | undefined;
      if (known.exists()) return owed ?? payable;
      const paid = owed ? payDebt(owed, parseNonNegative(payment.amount), new Date().toISOString()) : payable;
      const cloudPayable = prepareCloudRecord(operation, paid);
      transaction.set(paymentDoc, prepareCloudRecord(operation, { ...payment, id: paymentId }), { merge: true });
      transaction.set(locate("finances", finance.id), prepareCloudRecord(operation, finance), { merge: true });
      transaction.set(payableDoc, cloudPayable, { merge: true });
      return cloudPayable;
    }),
  );
  await confirmRecords(session, operation, [
    { collection: "supplier_payments", record: { ...payment, id: paymentId } },
    { collection: "finances", record: finance },
    { collection: "supplier_payables", record: payable, cloudFields: paidPayable },
  ]);
  session.noteCloudChange(["suppliers", "finances"], "outbox-supplier-payment");
  return { summary: { paymentId, payableId: payable.id } };
};

import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isValidDocumentId, parseNonNegative } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { LocalFirstRecordState } from "../../local-first/outboxTypes";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import {
  confirmRecords,
  markRecordsRefused,
  prepareCloudRecord,
  prepareOutcome,
  type RecordOutcome,
} from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import { getOpenAmount, payDebt, type SupplierPayableRecord } from "../payables";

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

/** Another device has paid so much of the debt that this payment is more than what is left. */
export const PAID_MEANWHILE = "supplier-payable-paid-meanwhile";

/** Another device may have paid the same supplier meanwhile: the payment lowers the debt that the cloud knows, once. */
export const syncSupplierPayment: OutboxHandler = async (operation, session) => {
  const { payment, payable, finance } = operation.payload as SupplierPaymentPayload;
  const paymentId = firstText(payment?.id, operation.entityId);
  const isComplete = payment && payable && finance;
  if (!isComplete || ![paymentId, payable.id, finance.id].every(isValidDocumentId)) {
    return refuse("supplier-payment-payload-invalid", { paymentId });
  }
  await requireEarlierChanges(operation, payable.purchaseId);

  const prepareMoney = (updatedAt = getCloudTime()) => [
    prepareOutcome(operation, "supplier_payments", { ...payment, id: paymentId }, updatedAt),
    prepareOutcome(operation, "finances", finance, updatedAt),
  ];
  const locate = (collection: string, id: string) => ownerDoc(session.ownerUid, collection, id);
  const paymentDoc = locate("supplier_payments", paymentId);
  const payableDoc = locate("supplier_payables", payable.id);
  const { debt, money, isPaid } = await awaitCloudWrite(() =>
    runCloudTransaction(paymentDoc.firestore, async (transaction) => {
      const [known, stored] = await Promise.all([transaction.get(paymentDoc), transaction.get(payableDoc)]);
      const owed = stored.data() as SupplierPayableRecord | undefined;
      if (known.exists()) return { debt: owed ?? payable, money: prepareMoney(known.get("updatedAt")), isPaid: true };
      const money = prepareMoney();
      const amount = parseNonNegative(payment.amount);
      if (owed && amount > getOpenAmount(owed)) return { debt: owed, money, isPaid: false };
      const paid = owed ? payDebt(owed, amount, new Date().toISOString()) : payable;
      const debt = prepareCloudRecord(operation, paid);
      transaction.set(payableDoc, debt, { merge: true });
      for (const { collection, record } of money)
        transaction.set(locate(collection, record.id), record, { merge: true });
      return { debt, money, isPaid: true };
    }),
  );
  const summary = { paymentId, payableId: payable.id };
  const paidPayable: RecordOutcome = { collection: "supplier_payables", record: payable, cloudFields: debt };
  if (!isPaid) {
    // The debt is as the others left it. Whoever paid decides about the money.
    await confirmRecords(session, operation, [paidPayable]);
    await markRecordsRefused(session, operation, money, { reason: PAID_MEANWHILE });
    return refuse(PAID_MEANWHILE, summary);
  }
  await confirmRecords(session, operation, [...money, paidPayable]);
  session.noteCloudChange(["suppliers", "finances"], "outbox-supplier-payment");
  return { summary };
};

import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isValidDocumentId, parseNonNegative } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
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
import { requireEarlierChanges, requireTurn } from "../../local-first/sync/requireEarlierChanges";
import { getOpenAmount, payDebt, type SupplierPayableRecord, type SupplierPaymentRecord } from "../payables";

interface StoredRecord {
  id: string;
  storeId?: string;
  localFirst?: LocalFirstRecordState;
}

/** A payment to a supplier, with the debt that it reduces and its expense. A credit note has none. */
interface SupplierPaymentPayload {
  payment?: StoredRecord & Pick<Partial<SupplierPaymentRecord>, "amount" | "isCreditNote">;
  payable?: SupplierPayableRecord;
  finance?: StoredRecord | null;
}

/** The code for a payment that exceeds what is left of the debt, because another device has paid meanwhile. */
export const PAID_MEANWHILE = "supplier-payable-paid-meanwhile";
/** The code for a payment of a debt that doesn't exist, because its purchase was given up or taken back. */
export const DEBT_MISSING = "supplier-payable-missing";

/**
 * Applies the payment once to the debt as the cloud has it, since another device may have paid the same supplier
 * meanwhile.
 */
export const syncSupplierPayment: OutboxHandler = async (operation, session) => {
  const { payment, payable, finance } = operation.payload as SupplierPaymentPayload;
  const paymentId = firstText(payment?.id);
  const isComplete = payment && payable && (finance || payment.isCreditNote);
  const ids = [paymentId, payable?.id, ...(finance ? [finance.id] : [])];
  if (!isComplete || !ids.every(isValidDocumentId)) {
    return refuse("supplier-payment-payload-invalid", { paymentId });
  }
  await requireEarlierChanges(operation, payable.purchaseId);
  // Confirming the payment replaces the device's debt with the cloud's. An earlier payment that isn't sent yet would be
  // missing there, and the person would be asked to pay it again.
  await requireTurn(operation, payable.id, { operationType: "payment" });

  const prepareMoney = (updatedAt = getCloudTime()) => [
    prepareOutcome(operation, "supplier_payments", { ...payment, id: paymentId }, updatedAt),
    ...(finance ? [prepareOutcome(operation, "finances", finance, updatedAt)] : []),
  ];
  const locate = (collection: string, id: string) => ownerDoc(session.ownerUid, collection, id);
  const paymentDoc = locate("supplier_payments", paymentId);
  const payableDoc = locate("supplier_payables", payable.id);
  const { debt, money, refusal } = await awaitCloudWrite(() =>
    runCloudTransaction(paymentDoc.firestore, async (transaction) => {
      const [known, stored] = await Promise.all([transaction.get(paymentDoc), transaction.get(payableDoc)]);
      const owed = stored.data() as SupplierPayableRecord | undefined;
      if (known.exists()) return { debt: owed, money: prepareMoney(known.get("updatedAt")) };
      const money = prepareMoney();
      if (!owed) return { money, refusal: DEBT_MISSING };
      const amount = parseNonNegative(payment.amount);
      if (isVoid(owed)) return { debt: owed, money, refusal: DEBT_MISSING };
      if (amount > getOpenAmount(owed)) return { debt: owed, money, refusal: PAID_MEANWHILE };
      const debt = prepareCloudRecord(operation, payDebt(owed, amount, new Date().toISOString()));
      transaction.set(payableDoc, debt, { merge: true });
      for (const { collection, record } of money)
        transaction.set(locate(collection, record.id), record, { merge: true });
      return { debt, money };
    }),
  );
  const summary = { paymentId, payableId: payable.id };
  const paidPayable: RecordOutcome = { collection: "supplier_payables", record: payable, cloudFields: debt };
  if (refusal) {
    // The debt takes its state from the cloud. The person who paid decides what happens to the money.
    if (debt) await confirmRecords(session, operation, [paidPayable]);
    await markRecordsRefused(session, operation, debt ? money : [...money, paidPayable], { reason: refusal });
    return refuse(refusal, summary);
  }
  await confirmRecords(session, operation, [...money, paidPayable]);
  session.noteCloudChange(["suppliers", "finances"], "outbox-supplier-payment");
  return { summary };
};

/*
 * Pays off part or all of a supplier's debt, or lowers it by a credit note, on the device first.
 * The payment, the changed debt and, when money leaves the store, the expense are written in the
 * same transaction as their outbox operation, so that they don't get out of step. Showing the
 * records, sending them and telling the person come only after that commit.
 */
import { generateShortId } from "../core/rules/codes";
import { cutText, toText } from "../core/rules/text";
import type { FinanceRecord } from "../finance/records/financeRecord";
import { commitOutboxOperation, createClientMutationId } from "../local-first/outbox";
import { markWaiting } from "../local-first/recordStamps";
import {
  getOpenAmount,
  limitPayment,
  payDebt,
  type SupplierPayableRecord,
  type SupplierPaymentRecord,
} from "./payables";
import { buildPaymentExpense, type MoneySource, type SupplierPayer } from "./purchaseMoney";
import { beginSupplierChange, type KeptRecord, keepOnDevice, type SupplierShell } from "./supplierShell";

export interface GivenPayment extends MoneySource {
  amount: number;
  notes?: string;
  /** Whether a credit note lowers the debt. No money leaves the store then. */
  isCreditNote?: boolean;
}

interface RecordedPayment {
  payment: SupplierPaymentRecord;
  payable: SupplierPayableRecord;
  /** Missing for a credit note. */
  finance: FinanceRecord | null;
}

/** Records a payment to a supplier. It is never more than the open debt. */
export async function payPayable(
  shell: SupplierShell,
  payableId: string,
  given: GivenPayment,
): Promise<RecordedPayment> {
  const { storeId, author, show, sendRestored, now } = beginSupplierChange(shell);
  const { payables, payer, restaurantMode, payouts } = shell.readSituation();
  const known = payables.find(({ id }) => id === payableId.trim());
  if (!known) throw new Error("supplier-payable-missing");
  await sendRestored("supplier_payables", known);
  const paymentId = generateShortId();
  const clientMutationId = createClientMutationId("supplier-payment");
  // The operation is filed under the id of the debt, not of the payment, which has an id of its
  // own.
  const change = { storeId, entityType: "supplier_payment", operationType: "payment", entityId: known.id } as const;
  // The records of one payment carry the same mutation id as the operation, which ties them to it.
  const mark = <Row extends object>(record: Row) => markWaiting(record, "payment", clientMutationId);
  // Filled inside the transaction but shown after it, so a failed commit leaves the page as it
  // was.
  let kept: KeptRecord[] = [];
  const { operation } = await commitOutboxOperation(
    { ...change, ...author, clientMutationId },
    ["supplier_payments", "supplier_payables", "finances"],
    async (transaction) => {
      // Another window may have recorded a payment since the page read the debt.
      const debt = (await transaction.get<SupplierPayableRecord>("supplier_payables", known.id)) ?? known;
      // If 50,000 are open and 80,000 are given, 50,000 are recorded. When the amount comes out as
      // 0, the error below is thrown before any record is kept.
      const amount = limitPayment(given.amount, getOpenAmount(debt));
      if (amount === 0) throw new Error("supplier-payment-invalid");
      // The limited amount replaces the given one, so the payment, the debt and the expense all
      // rest on the same figure.
      const payment = mark(describePayment({ ...debt, storeId }, paymentId, { ...given, amount }, payer, now));
      const payable = mark({ ...payDebt(debt, amount, now), updatedAt: now });
      const { isCreditNote, walletId, shiftId } = given;
      const source = { now, restaurantMode, payouts, walletId, shiftId };
      const finance = isCreditNote ? null : mark(buildPaymentExpense(payment, source));
      kept = await keepOnDevice(transaction, storeId, [
        { collection: "supplier_payments", record: payment },
        { collection: "supplier_payables", record: payable },
        ...(finance ? [{ collection: "finances", record: finance } as const] : []),
      ]);
      return { title: payment.supplierNameSnapshot, payment, payable, finance };
    },
  );
  for (const { collection, record } of kept) show(collection, record);
  shell.sendNow();
  shell.showNotification(given.isCreditNote ? "Nota crédito registrada." : "Pago a proveedor registrado.");
  // The payload also holds the title, which callers don't get.
  const { payment, payable, finance } = operation.payload as unknown as RecordedPayment;
  return { payment, payable, finance };
}

function describePayment(
  { id: payableId, storeId, supplierId, supplierNameSnapshot, purchaseId }: SupplierPayableRecord,
  id: string,
  { amount, notes, isCreditNote }: GivenPayment,
  payer: SupplierPayer,
  now: string,
): SupplierPaymentRecord {
  // `isCreditNote` is left out unless it is set. The notes are trimmed before they are cut, so
  // outer spaces don't use up the 300 characters.
  return {
    id,
    storeId,
    payableId,
    amount,
    supplierId: toText(supplierId),
    supplierNameSnapshot: toText(supplierNameSnapshot),
    purchaseId: toText(purchaseId),
    ...(isCreditNote && { isCreditNote }),
    notes: cutText(toText(notes).trim(), 300),
    ...payer,
    createdAt: now,
    updatedAt: now,
  };
}

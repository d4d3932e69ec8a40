import { parseNonNegative } from "../core/rules/cloudValues";
import { generateShortId } from "../core/rules/codes";
import { firstText, toText } from "../core/rules/text";
import type { FinanceRecord } from "../finance/records/financeRecord";
import { commitOutboxOperation, createClientMutationId } from "../local-first/outbox";
import { markWaiting } from "../local-first/recordStamps";
import { exportInvoices } from "./invoiceFiles/exportInvoices";
import type { GivenPeriod } from "./invoiceFiles/exportPeriod";
import { keepLooseInvoice } from "./invoiceFiles/looseInvoice";
import { getOpenAmount, payDebt, type SupplierPayableRecord, type SupplierPaymentRecord } from "./payables";
import { buildPaymentExpense } from "./purchaseMoney";
import type { SupplierPurchaseInput } from "./purchases";
import { recordPurchase } from "./recordPurchase";
import { normalizeSupplier, type SupplierInput, type SupplierRecord } from "./supplierRecord";
import { beginSupplierChange, type KeptRecord, keepOnDevice, type SupplierShell } from "./supplierShell";

interface RecordedPayment {
  payment: SupplierPaymentRecord;
  payable: SupplierPayableRecord;
  finance: FinanceRecord;
}

/**
 * What a store does with its suppliers. Each is on the device in one commit with what the cloud has to learn, and counts there
 * on top of what other devices have sold or paid by then. Failures carry a code.
 */
export function createSupplierActions(shell: SupplierShell) {
  /** Of one that is known, only the given fields change. */
  async function saveSupplier(given: SupplierInput): Promise<SupplierRecord> {
    const { storeId, author, show, now } = beginSupplierChange(shell);
    const id = firstText(given.id) || generateShortId();
    const clientMutationId = createClientMutationId("supplier");
    const change = { storeId, entityType: "supplier", operationType: "upsert", entityId: id } as const;
    let kept: KeptRecord[] = [];
    const { operation } = await commitOutboxOperation(
      { ...change, ...author, clientMutationId },
      ["suppliers"],
      async (transaction) => {
        const held = await transaction.get<SupplierRecord>("suppliers", id);
        const fields = normalizeSupplier({ ...held, ...given, id, storeId });
        if (!fields.name) throw new Error("supplier-name-required");
        const saved = { ...held, ...fields, createdAt: fields.createdAt || now, updatedAt: now };
        const supplier = markWaiting(saved, "upsert", clientMutationId);
        kept = await keepOnDevice(transaction, storeId, [{ collection: "suppliers", record: supplier }]);
        return { supplier };
      },
    );
    for (const { collection, record } of kept) show(collection, record);
    shell.sendNow();
    return operation.payload.supplier as SupplierRecord;
  }

  /** No more than is owed. */
  async function paySupplierPayable(
    payableId: string,
    { amount, notes = "" }: { amount: number; notes?: string },
  ): Promise<RecordedPayment> {
    const { storeId, author, show, now } = beginSupplierChange(shell);
    const { payables, payer } = shell.readSituation();
    const id = payableId.trim();
    const paymentId = generateShortId();
    const clientMutationId = createClientMutationId("supplier-payment");
    const change = { storeId, entityType: "supplier_payment", operationType: "payment", entityId: paymentId } as const;
    let kept: KeptRecord[] = [];
    const { operation } = await commitOutboxOperation(
      { ...change, ...author, clientMutationId },
      ["supplier_payments", "supplier_payables", "finances"],
      async (transaction) => {
        const known = payables.find((payable) => payable.id === id);
        // Another window may have paid some of it since the page read it.
        const debt = known && ((await transaction.get<SupplierPayableRecord>("supplier_payables", id)) ?? known);
        if (!debt) throw new Error("supplier-payable-missing");
        const paid = Math.min(parseNonNegative(amount), getOpenAmount(debt));
        if (paid === 0) throw new Error("supplier-payment-invalid");
        const mark = <Row extends object>(record: Row) => markWaiting(record, "payment", clientMutationId);
        const payment = mark({
          ...{ id: paymentId, storeId, payableId: id },
          supplierId: toText(debt.supplierId),
          supplierNameSnapshot: toText(debt.supplierNameSnapshot),
          purchaseId: toText(debt.purchaseId),
          ...{ amount: paid, notes: notes.trim().slice(0, 300), createdAt: now, updatedAt: now, ...payer },
        });
        const payable = mark({ ...payDebt(debt, paid, now), updatedAt: now });
        const finance = mark(buildPaymentExpense(payment, now));
        kept = await keepOnDevice(transaction, storeId, [
          { collection: "supplier_payments", record: payment },
          { collection: "supplier_payables", record: payable },
          { collection: "finances", record: finance },
        ]);
        return { title: payment.supplierNameSnapshot, payment, payable, finance };
      },
    );
    for (const { collection, record } of kept) show(collection, record);
    shell.sendNow();
    shell.showNotification("Pago a proveedor registrado.");
    const { payment, payable, finance } = operation.payload as unknown as RecordedPayment;
    return { payment, payable, finance };
  }

  return {
    saveSupplier,
    paySupplierPayable,
    createSupplierPurchase: (purchase: SupplierPurchaseInput, invoiceFile: File | null = null) =>
      recordPurchase(shell, purchase, invoiceFile),
    createStandaloneSupplierInvoice: (invoice: SupplierPurchaseInput, file: File | null) =>
      keepLooseInvoice(shell, invoice, file),
    exportSupplierInvoices: (period?: GivenPeriod) => exportInvoices(shell, period),
  };
}

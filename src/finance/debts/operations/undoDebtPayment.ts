import type { FinanceRecord } from "../../records/financeRecord";
import type { DebtPanel } from "../debtPanel";
import { replayDebtPayments } from "../records/debtPayments";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { findDebt, replaceDebt } from "./bookedDebts";
import { findPaymentFinanceRecords } from "./paymentFinances";
import { listCloudFinanceIds } from "./persistDebtReset";

export interface RegisteredPayment {
  /** As it was before the payment. */
  before: FinanceDebtRecord;
  /** As it was saved with it. */
  debt: FinanceDebtRecord;
  payment: DebtPayment;
  financeRows: readonly FinanceRecord[];
}

/** False keeps the notice that offers it. */
export async function undoDebtPayment(panel: DebtPanel, registered: RegisteredPayment): Promise<boolean> {
  const { shell, show, windows } = panel;
  const outcome = await takeBackPayment(panel, registered);
  if (outcome === "done") {
    show({ receipt: null, unfolded: { ...windows.unfolded, paymentId: "" } });
    shell.showNotification(registered.debt.direction === "charge" ? "Cobro deshecho." : "Pago deshecho.");
  } else if (outcome === "kept-in-cloud") {
    shell.showNotification("El pago se deshizo, pero no se pudo limpiar finanzas en nube.", "error");
  }
  return outcome === "done";
}

/** The debt as it was, unless something else has happened to it since: then that stays. */
export async function takeBackPayment(
  { shell, book }: Pick<DebtPanel, "shell" | "book">,
  { before, debt, payment, financeRows }: RegisteredPayment,
): Promise<"done" | "kept" | "kept-in-cloud"> {
  const present = findDebt(book, debt.id);
  if (present?.payments.some(({ id }) => id === payment.id)) {
    const isUnchanged = present.updatedAt === debt.updatedAt;
    const restored = isUnchanged
      ? { ...before, updatedAt: new Date().toISOString() }
      : removePayment(present, payment.id, shell.activeStoreId);
    if (!replaceDebt(book, restored)) return "kept";
  }
  const isClean = await removePaymentFinances({ shell, book }, debt, payment, financeRows);
  return isClean ? "done" : "kept-in-cloud";
}

export const removePayment = (record: FinanceDebtRecord, paymentId: string, storeId: string): FinanceDebtRecord =>
  replayDebtPayments(
    record,
    record.payments.filter(({ id }) => id !== paymentId),
    storeId,
  );

/** False where the cloud still has some of them. */
export async function removePaymentFinances(
  { shell, book }: Pick<DebtPanel, "shell" | "book">,
  debt: FinanceDebtRecord,
  payment: DebtPayment,
  given: readonly FinanceRecord[] = [],
): Promise<boolean> {
  const found = [...given, ...findPaymentFinanceRecords(shell.storeFinances, debt, payment)];
  const finances = [...new Map(found.map((finance) => [finance.id, finance])).values()];
  if (!finances.length) return true;
  shell.onLocalFinanceDeleted(finances.map(({ id }) => id));
  try {
    await book.deleteCloudFinances(listCloudFinanceIds(finances));
    return true;
  } catch (error) {
    console.error("No se pudieron eliminar movimientos financieros del pago:", error);
    return false;
  }
}

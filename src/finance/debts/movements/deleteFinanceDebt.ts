import type { DebtPanel } from "../debtPanel";
import { findDebt } from "../operations/bookedDebts";
import type { FinanceDebtRecord } from "../records/debtRecord";

/**
 * Deletes the debt at once, and in the cloud when it answers. What its payments moved in the finances did happen, and
 * remains.
 */
export function deleteFinanceDebt(
  { shell, book, show, windows }: DebtPanel,
  { id, direction }: FinanceDebtRecord,
): void {
  if (!findDebt(book, id)) {
    shell.showNotification("No se encontro el registro para eliminar.", "error");
    show({ deletionId: "" });
    return;
  }
  if (!book.commit(book.getRecords().filter((record) => record.id !== id))) return;
  show({ deletionId: "", ...(windows.detailId === id && { detailId: "" }) });
  shell.showNotification(direction === "charge" ? "Cobro eliminado." : "Deuda eliminada.");
}

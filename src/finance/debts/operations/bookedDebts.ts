import { generateShortId } from "../../../core/rules/codes";
import { toValidDate } from "../../../core/rules/text";
import type { FinanceChanges } from "../../records/financeRecord";
import type { DebtBook, DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { forgetUnkeptMoney } from "../sync/unkeptMoney";

export const findDebt = (book: DebtBook, id: string): FinanceDebtRecord | undefined =>
  book.getRecords().find((record) => record.id === id);

/** Returns false, after telling the person, when the device couldn't keep it. */
export const replaceDebt = (book: DebtBook, changed: FinanceDebtRecord): boolean =>
  book.commit(book.getRecords().map((record) => (record.id === changed.id ? changed : record)));

/**
 * Saves a debt together with what its payments move in the finances: the device keeps both, or neither. Returns null
 * when it has no room for the debt. Otherwise the debt is in the list at once, and the promise tells whether the money
 * was kept too; if not, the debt is put back.
 */
export function replacePaidDebt(
  { shell, book }: Pick<DebtPanel, "shell" | "book">,
  changed: FinanceDebtRecord,
  money: FinanceChanges,
): Promise<boolean> | null {
  const before = findDebt(book, changed.id);
  const records = book.getRecords().map((record) => (record.id === changed.id ? changed : record));
  if (!before || !book.commit(records, { money })) return null;
  const { updatedAt } = findDebt(book, changed.id) ?? changed;
  return shell.onKeepDebtMoney(shell.activeStoreId, [changed.id], money).then(
    () => true,
    (error) => {
      console.error("El pago no quedó en finanzas:", error);
      const isLast = findDebt(book, changed.id)?.updatedAt === updatedAt;
      const isPutBack = isLast && replaceDebt(book, { ...before, updatedAt: new Date().toISOString() });
      // The money of a payment that stays in the list is kept at the next start.
      if (isPutBack) forgetUnkeptMoney(shell.activeStoreId, money.saved);
      shell.showNotification("No se pudo guardar el pago en este dispositivo. Intenta nuevamente.", "error");
      return false;
    },
  );
}

/** Marks an edit of anything but payments and increases. */
export const createRevision = () => ({
  updatedAt: new Date().toISOString(),
  revisionId: `debt-revision-${generateShortId()}`,
});

/**
 * The time of an edit. Of two edits of a movement the later one wins, so this one is dated after the previous edit,
 * even when that was made by a device whose clock is ahead.
 */
export const getEditTime = ({ editedAt }: { editedAt?: string }): string =>
  new Date(Math.max(Date.now(), toValidDate(editedAt).getTime() + 1)).toISOString();

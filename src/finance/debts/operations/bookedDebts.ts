import { generateShortId } from "../../../core/rules/codes";
import { toValidDate } from "../../../core/rules/text";
import type { DebtBook } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";

export const findDebt = (book: DebtBook, id: string): FinanceDebtRecord | undefined =>
  book.getRecords().find((record) => record.id === id);

/** False where the device couldn't keep it, which the person knows by then. */
export const replaceDebt = (book: DebtBook, changed: FinanceDebtRecord): boolean =>
  book.commit(book.getRecords().map((record) => (record.id === changed.id ? changed : record)));

/** For whatever somebody edits, other than payments and increases. */
export const createRevision = () => ({
  updatedAt: new Date().toISOString(),
  revisionId: `debt-revision-${generateShortId()}`,
});

/** Of two edits of a movement the later one holds: this one, also after one from a device whose clock is ahead. */
export const getEditTime = ({ editedAt }: { editedAt?: string }): string =>
  new Date(Math.max(Date.now(), toValidDate(editedAt).getTime() + 1)).toISOString();

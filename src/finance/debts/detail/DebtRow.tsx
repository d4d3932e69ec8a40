/*
 * Draws one debt as a list item that is a single wide button, with name and note on the left and
 * the balance on the right. It holds no state and leaves it to the caller what opening means.
 */
import { formatMoney } from "../../../core/rules/money";
import type { FinanceDebtRecord } from "../records/debtRecord";

interface DebtRowProps {
  record: FinanceDebtRecord;
  /** Shown as a second line. */
  note: string;
  /**
   * Called without arguments, so the caller has to bind the record itself.
   */
  onOpen: () => void;
}

/** A debt in a list, with what is still owed. */
export function DebtRow({ record, note, onOpen }: DebtRowProps) {
  return (
    <li className="border-line border-b last:border-b-0">
      <button
        type="button"
        onClick={onOpen}
        className="flex min-h-14 w-full items-center justify-between gap-3 px-2 py-2 text-left hover:bg-surface-2"
      >
        <span className="min-w-0">
          <span className="block font-medium">{record.name}</span>
          <span className="block text-muted text-small">{note}</span>
        </span>
        <span className="whitespace-nowrap font-semibold tabular-nums">{formatMoney(record.currentBalance)}</span>
      </button>
    </li>
  );
}

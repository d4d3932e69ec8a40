import type { ReactNode } from "react";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";

interface DebtCardProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
  /** Shown beside the name. */
  aside?: ReactNode;
  children: ReactNode;
}

/**
 * A press anywhere opens the debt. A button inside has to be `relative` to lie above the area that the name's link
 * covers.
 */
export function DebtCard({ panel, record, aside, children }: DebtCardProps) {
  return (
    <li className="relative flex min-w-0 flex-col gap-2 rounded-card border border-line bg-surface p-3 hover:border-muted">
      <div className="flex items-start justify-between gap-3">
        <button
          type="button"
          onClick={() => panel.show({ detailId: record.id })}
          className="min-w-0 text-pretty text-left font-semibold after:absolute after:inset-0 after:rounded-card"
        >
          {record.name}
        </button>
        {aside}
      </div>
      {children}
    </li>
  );
}

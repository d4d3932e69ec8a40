import { useCallback, useLayoutEffect, useRef, useState } from "react";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { DebtOverview } from "./DebtOverview";
import { DebtWindows } from "./DebtWindows";
import { changeDebtWindows, type DebtPanel, type DebtShell, NO_DEBT_WINDOWS, type OpenDebtWindows } from "./debtPanel";
import { DebtsHeader } from "./overview/DebtsHeader";
import { readDebtSection, saveDebtSection } from "./sync/debtStorage";
import { refreshFinanceDebts } from "./sync/refreshFinanceDebts";
import { useDebtBook } from "./sync/useDebtBook";

interface FinanceDebtManagerProps {
  shell: DebtShell;
  /** Returns to the page of finances, which this one replaces. */
  onClose: () => void;
}

/** What the store owes, and what others owe it. */
export default function FinanceDebtManager({ shell, onClose }: FinanceDebtManagerProps) {
  const { book, records, sync } = useDebtBook(shell);
  const [section, setSection] = useState(() => readDebtSection(shell.activeStoreId));
  const [windows, setWindows] = useState(NO_DEBT_WINDOWS);
  const show = useCallback(
    (change: Partial<OpenDebtWindows>) => setWindows((before) => changeDebtWindows(before, change)),
    [],
  );
  useBackLayer({ id: "finance:debts", label: "Deudas", priority: 920, isOpen: true, close: onClose });
  const shownSync = book.isCloudOn ? sync : null;
  const panel: DebtPanel = { shell, book, records, section, windows, show };
  const root = useRef<HTMLDivElement>(null);
  // Both pages scroll the same element: each begins at the top instead of where the other was left.
  useLayoutEffect(() => {
    const scroller = root.current?.closest("main");
    scroller?.scrollTo(0, 0);
    return () => scroller?.scrollTo(0, 0);
  }, []);
  return (
    <div ref={root} data-quorvi-finance-debts-root="true" className="relative flex min-h-full flex-col">
      <DebtsHeader
        panel={panel}
        sync={shownSync}
        onRefresh={() => refreshFinanceDebts(shell, book)}
        onClose={onClose}
      />
      <DebtOverview
        panel={panel}
        sync={shownSync}
        onChooseSection={(chosen) => {
          saveDebtSection(shell.activeStoreId, chosen);
          setSection(chosen);
        }}
      />
      <DebtWindows panel={panel} />
    </div>
  );
}

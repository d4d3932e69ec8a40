import { Suspense, useEffect } from "react";
import { lazyWindow } from "../../../ui/modal/lazyWindow";
import { loadDebtManager } from "../../debts/DebtsPlace";
import { type FinancePanel, NO_FINANCE_WINDOWS } from "../financePanel";

const loadDialogs = () => import("./FinanceDialogs");
const FinanceDialogs = lazyWindow(loadDialogs);

/** The windows over the page of finances. */
export function FinanceWindows({ panel }: { panel: FinancePanel }) {
  const isPageReady = panel.figures.known === "all";
  // Loads their code once the page is drawn: when somebody opens a window, there may be no network.
  useEffect(() => {
    if (isPageReady) Promise.all([loadDialogs(), loadDebtManager()]).catch(() => {});
  }, [isPageReady]);
  const isAnyOpen = Object.values(panel.windows).some(Boolean);
  return (
    isAnyOpen && (
      <Suspense fallback={null}>
        <FinanceDialogs panel={panel} onClose={() => panel.show(NO_FINANCE_WINDOWS)} />
      </Suspense>
    )
  );
}

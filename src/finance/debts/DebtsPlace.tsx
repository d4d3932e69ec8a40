import { Suspense } from "react";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { ScreenLoading } from "../../ui/ScreenLoading";
import type { FinancePanel } from "../panel/financePanel";

/** Also called while the page of finances is idle: when somebody opens the debts, there may be no network. */
export const loadDebtManager = () => import("./FinanceDebtManager");
const FinanceDebtManager = lazyWindow(loadDebtManager);

/** Shows the debts in place of the page of finances. */
export function DebtsPlace({ panel: { shell, figures, show } }: { panel: FinancePanel }) {
  const { settings, actions } = shell;
  const { storeFinances, drawers } = shell.data;
  return (
    <Suspense fallback={<ScreenLoading label="Cargando deudas..." />}>
      <FinanceDebtManager
        shell={{ ...settings, ...actions, ...figures, storeFinances, drawers }}
        onClose={() => show({ debts: false })}
      />
    </Suspense>
  );
}

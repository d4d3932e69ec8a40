import { Suspense } from "react";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { ScreenLoading } from "../../ui/ScreenLoading";
import type { FinancePanel } from "../panel/financePanel";

/** Also before somebody asks for it: by then there may be no network. */
export const loadDebtManager = () => import("./FinanceDebtManager");
const FinanceDebtManager = lazyWindow(loadDebtManager);

/** The debts, in the place of the page of finances. */
export function DebtsPlace({ panel: { shell, figures, show } }: { panel: FinancePanel }) {
  const { settings, actions, data } = shell;
  return (
    <Suspense fallback={<ScreenLoading label="Cargando deudas..." />}>
      <FinanceDebtManager
        shell={{ ...settings, ...actions, ...figures, storeFinances: data.storeFinances }}
        onClose={() => show({ debts: false })}
      />
    </Suspense>
  );
}

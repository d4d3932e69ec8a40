import { lazy, Suspense } from "react";
import type { FinancePanel } from "../financePanel";

const FinanceDialogs = lazy(() => import("./FinanceDialogs"));

/** What lies open over the page of finances. Its code comes with the first window. */
export function FinanceWindows({ panel }: { panel: FinancePanel }) {
  const isAnyOpen = Object.values(panel.windows).some(Boolean);
  return (
    isAnyOpen && (
      <Suspense fallback={null}>
        <FinanceDialogs panel={panel} />
      </Suspense>
    )
  );
}

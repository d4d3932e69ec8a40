import { useCallback, useEffect, useEffectEvent, useState } from "react";
import type { FinanceSale } from "../records/financeRecord";
import { type FinancePanel, NO_FINANCE_WINDOWS, type OpenFinanceWindows } from "./financePanel";
import type { FinancePeriod } from "./periods";

declare global {
  interface Window {
    /** Debts from a file that was opened with the application, kept here until the page of debts takes them. */
    __quorviPendingFinanceDebtImportFile?: unknown;
  }
}

/** What other pages ask this one to open. */
export interface FinancePageRequests {
  /** The sale whose detail was open when the person went to its customer. */
  restoreSaleDetail: FinanceSale | null;
  onRestoreSaleDetailConsumed: () => void;
  /** Increases with each request to open the debts; 0 before the first. */
  openDebtManagerSignal: number;
  onDebtManagerSignalConsumed: () => void;
}

export function useFinanceWindows(
  requests: FinancePageRequests,
  { kind, offset }: FinancePeriod,
): Pick<FinancePanel, "windows" | "show"> {
  const { restoreSaleDetail, openDebtManagerSignal } = requests;
  const [windows, setWindows] = useState(NO_FINANCE_WINDOWS);
  const show = useCallback(
    (change: Partial<OpenFinanceWindows>) => setWindows((before) => ({ ...before, ...change })),
    [],
  );
  const restore = useEffectEvent((saleDetail: FinanceSale) => {
    show({ salesHistory: { kind, offset }, saleDetail });
    requests.onRestoreSaleDetailConsumed();
  });
  useEffect(() => {
    if (restoreSaleDetail) restore(restoreSaleDetail);
  }, [restoreSaleDetail]);
  const openDebts = useEffectEvent(() => {
    show({ debts: true });
    requests.onDebtManagerSignalConsumed();
  });
  useEffect(() => {
    if (openDebtManagerSignal) openDebts();
  }, [openDebtManagerSignal]);
  useEffect(() => {
    const openDebtFile = () => show({ debts: true });
    if (window.__quorviPendingFinanceDebtImportFile) openDebtFile();
    window.addEventListener("quorvi:finance-debt-import-file", openDebtFile);
    return () => window.removeEventListener("quorvi:finance-debt-import-file", openDebtFile);
  }, [show]);
  return { windows, show };
}

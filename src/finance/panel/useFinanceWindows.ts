import { useCallback, useEffect, useEffectEvent, useState } from "react";
import type { FinanceSale } from "../records/financeRecord";
import { type FinancePanel, NO_FINANCE_WINDOWS, type OpenFinanceWindows } from "./financePanel";
import type { FinancePeriod } from "./periods";

/** What other pages ask this one to open. */
export interface FinancePageRequests {
  /** A sale whose detail was open when somebody went to see its customer. */
  restoreSaleDetail: FinanceSale | null;
  onRestoreSaleDetailConsumed: () => void;
}

export function useFinanceWindows(
  requests: FinancePageRequests,
  { kind, offset }: FinancePeriod,
): Pick<FinancePanel, "windows" | "show"> {
  const { restoreSaleDetail } = requests;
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
  return { windows, show };
}

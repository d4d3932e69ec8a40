import { startTransition, useEffect, useMemo, useState } from "react";
import { workInSlices } from "../../core/runtime/slices";
import type { FinanceFigures, FinanceShell } from "./financePanel";
import type { FinanceReader, FinanceRequest } from "./financeReader";
import type { FinancePeriod } from "./periods";
import { readSummaryFigures } from "./summaryFigures";

/**
 * The page opens with what the reader has from its last visit, or else with the summaries. The records, and each change of
 * them, are counted while nobody waits for the page.
 */
export function useFinanceFigures(
  reader: FinanceReader,
  shell: FinanceShell,
  profitPeriod: FinancePeriod,
): FinanceFigures {
  const current = useFinanceRequest(shell);
  const { areRecordsReady } = shell.data;
  const [read, setRead] = useState(reader.getLast);
  const [request, setRequest] = useState(current);
  // What comes meanwhile is counted after that: a busy shop would else never see the end.
  const isFree = !areRecordsReady || read?.request === request;
  if (isFree && request !== current) setRequest(current);
  useEffect(() => {
    if (!areRecordsReady) return undefined;
    return workInSlices(reader.read(request), (result) => startTransition(() => setRead(result)));
  }, [reader, request, areRecordsReady]);
  const figures = useMemo(() => read ?? readSummaryFigures(shell), [read, shell]);
  return { ...figures, profitPeriod };
}

function useFinanceRequest({ data, settings }: FinanceShell): FinanceRequest {
  const { storeSales, storeOrders, storeFinances, activeInventory } = data;
  const {
    countryCode,
    cashOnDeliveryAutoDiscount99Envios: autoDiscount99Envios,
    financesClosedAt: closedAt,
  } = settings;
  return useMemo(
    () => ({
      storeSales,
      storeOrders,
      storeFinances,
      activeInventory,
      countryCode,
      autoDiscount99Envios,
      closedAt,
    }),
    [storeSales, storeOrders, storeFinances, activeInventory, countryCode, autoDiscount99Envios, closedAt],
  );
}

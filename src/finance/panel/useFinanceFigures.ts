import { startTransition, useEffect, useMemo, useState } from "react";
import { workInSlices } from "../../core/runtime/slices";
import type { FinanceFigures, FinanceShell } from "./financePanel";
import type { FinanceReader, FinanceRequest } from "./financeReader";
import type { FinancePeriod } from "./periods";
import { readSummaryFigures } from "./summaryFigures";

/**
 * Starts with the reader's last result, or with the saved totals, and calculates the current figures whenever the page
 * is idle.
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
  // A change that arrives during a calculation waits for its end. Starting over each time would never finish in a busy
  // shop.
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

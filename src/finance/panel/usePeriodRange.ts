import { useMemo } from "react";
import { type FinancePeriod, type FinancePeriodRange, getFinancePeriodRange } from "./periods";

/** A period's range. It is another one once a new day has begun: a bar's page stays open past midnight. */
export function usePeriodRange(period: FinancePeriod): FinancePeriodRange {
  const { start, end } = getFinancePeriodRange(period);
  const [from, until] = [start.getTime(), end.getTime()];
  // Whatever hangs on the range is only calculated again when that has changed.
  return useMemo(() => ({ start: new Date(from), end: new Date(until) }), [from, until]);
}

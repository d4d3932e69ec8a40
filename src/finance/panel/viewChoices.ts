import { useEffect, useState } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { FINANCE_PERIOD_KINDS, type FinancePeriod, type FinancePeriodKind } from "./periods";

/** How somebody last looked at the finances, kept on the device. */
function readFinanceViewPreference<Choice extends string>(
  key: string,
  allowed: readonly Choice[],
  fallback: Choice,
): Choice {
  const stored = readStored(key)?.trim();
  return allowed.find((choice) => choice === stored) ?? fallback;
}

function saveFinanceViewPreference<Choice extends string>(
  key: string,
  value: Choice,
  allowed: readonly Choice[],
): void {
  if (allowed.includes(value)) writeStored(key, value);
}

function useViewPreference<Choice extends string>(key: string, allowed: readonly Choice[], fallback: Choice) {
  const [choice, setChoice] = useState(() => readFinanceViewPreference(key, allowed, fallback));
  useEffect(() => saveFinanceViewPreference(key, choice, allowed), [key, choice, allowed]);
  return [choice, setChoice] as const;
}

const AVAILABLE_BALANCES = ["profit", "capital"] as const;

/** Which of the two the page's first card shows. */
export const useAvailableBalanceView = () =>
  useViewPreference("quorvi-finance-available-balance-view", AVAILABLE_BALANCES, "profit");

export interface FinancePeriodChoice extends FinancePeriod {
  /** Each kind stays at the period that was last looked at. */
  choose: (kind: FinancePeriodKind) => void;
  /** 1 leads to the next period, -1 to the one before. The running one is the last. */
  shift: (step: 1 | -1) => void;
}

const RUNNING: Record<FinancePeriodKind, number> = { day: 0, week: 0, month: 0, year: 0 };

/** The device remembers the kind; every visit begins with the running period. */
export function useFinancePeriodChoice(subject: "profit" | "sales" | "cash-on-delivery"): FinancePeriodChoice {
  const [kind, choose] = useViewPreference(`quorvi-finance-${subject}-period-view`, FINANCE_PERIOD_KINDS, "month");
  const [offsets, setOffsets] = useState(RUNNING);
  const shift = (step: 1 | -1) => setOffsets((before) => ({ ...before, [kind]: Math.min(0, before[kind] + step) }));
  return { kind, offset: offsets[kind], choose, shift };
}

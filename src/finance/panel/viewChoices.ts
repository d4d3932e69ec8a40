import { useEffect, useState } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { FINANCE_PERIOD_KINDS, type FinancePeriod, type FinancePeriodKind } from "./periods";

/** Reads how the person last looked at the finances, as this device remembers it. */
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

/** Whether the first card shows profit or capital. */
export const useAvailableBalanceView = () =>
  useViewPreference("quorvi-finance-available-balance-view", AVAILABLE_BALANCES, "profit");

export interface FinancePeriodChoice extends FinancePeriod {
  /** Changes the kind of period. Each kind returns to the period that was last looked at. */
  choose: (kind: FinancePeriodKind) => void;
  /** Moves to the next (1) or the previous (-1) period, but not beyond the current one. */
  shift: (step: 1 | -1) => void;
}

const RUNNING: Record<FinancePeriodKind, number> = { day: 0, week: 0, month: 0, year: 0 };

/** The kind of period is remembered on the device. Every visit begins with the current period. */
export function useFinancePeriodChoice(subject: "profit" | "sales" | "cash-on-delivery"): FinancePeriodChoice {
  const [kind, choose] = useViewPreference(`quorvi-finance-${subject}-period-view`, FINANCE_PERIOD_KINDS, "month");
  const [offsets, setOffsets] = useState(RUNNING);
  const shift = (step: 1 | -1) => setOffsets((before) => ({ ...before, [kind]: Math.min(0, before[kind] + step) }));
  return { kind, offset: offsets[kind], choose, shift };
}

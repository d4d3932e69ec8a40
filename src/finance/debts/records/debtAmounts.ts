import { parseDecimalInput } from "../../../core/rules/money";
import { withoutDust } from "../../../core/rules/recordAmounts";
import type { FinanceDebtRecord } from "./debtRecord";

/** A record, or a form that becomes one: its numbers may still be texts, and any of them may be missing. */
export type DebtValues = { readonly [Field in keyof FinanceDebtRecord]?: unknown };

export function toDebtAmount(value: unknown): number {
  const amount = typeof value === "number" ? value : parseDecimalInput(value);
  return Number.isFinite(amount) ? Math.max(0, amount) : 0;
}

export const toDebtCount = (value: unknown): number => Math.round(toDebtAmount(value));

export function sumAmounts<Item>(items: readonly Item[], getAmount: (item: Item) => number): number {
  return withoutDust(items.reduce((sum, item) => sum + getAmount(item), 0));
}

export const getDebtCurrentBalance = (record: DebtValues): number => toDebtAmount(record.currentBalance);

/** The original amount and everything added since. */
export const getDebtPrincipal = ({ principal, initialBalance, currentBalance }: DebtValues): number =>
  toDebtAmount(principal ?? initialBalance ?? currentBalance);

export const getDebtInitialBalance = ({ principal, initialBalance, currentBalance }: DebtValues): number =>
  toDebtAmount(initialBalance ?? principal ?? currentBalance);

import { formatMoney } from "../../../core/rules/money";

/** Shows the available balance above the field for a withdrawal. */
export function BalanceBox({ label, amount }: { label: string; amount: number }) {
  return (
    <div className="flex flex-wrap items-baseline justify-between gap-x-3 rounded-card bg-surface-2 px-4 py-3">
      <span className="text-muted">{label}</span>
      <span className="whitespace-nowrap font-bold text-title tabular-nums">{formatMoney(amount)}</span>
    </div>
  );
}

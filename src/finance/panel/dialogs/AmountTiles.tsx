import { formatMoney } from "../../../core/rules/money";

/** What a history adds up to, side by side above it. */
export function AmountTiles({ amounts }: { amounts: Readonly<Record<string, number>> }) {
  return (
    <dl className="flex flex-wrap gap-2">
      {Object.entries(amounts).map(([label, amount]) => (
        <div key={label} className="min-w-0 flex-1 rounded-control bg-surface-2 p-3">
          <dt className="text-muted text-small">{label}</dt>
          <dd className="whitespace-nowrap font-semibold text-input tabular-nums">{formatMoney(amount)}</dd>
        </div>
      ))}
    </dl>
  );
}

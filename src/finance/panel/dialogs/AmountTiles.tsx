import { formatMoney } from "../../../core/rules/money";

interface AmountTilesProps {
  /** Amounts by their label. A text is shown as it is. */
  amounts: Readonly<Record<string, number | string>>;
}

/** The totals above a history, side by side. */
export function AmountTiles({ amounts }: AmountTilesProps) {
  return (
    <dl className="flex flex-wrap gap-2">
      {Object.entries(amounts).map(([label, amount]) => (
        <div key={label} className="flex-auto rounded-control bg-surface-2 px-3 py-2">
          <dt className="text-muted text-small">{label}</dt>
          <dd className="whitespace-nowrap font-semibold text-input tabular-nums">
            {typeof amount === "number" ? formatMoney(amount) : amount}
          </dd>
        </div>
      ))}
    </dl>
  );
}

import { Fragment, type ReactNode } from "react";

interface MovementRowProps {
  title: string;
  /** The date and other details, as lines of phrases. A phrase isn't broken where it fits on a line. */
  details: readonly (readonly string[])[];
  amount: string;
  isUnfolded: boolean;
  onToggle: () => void;
  /** Shown beside the amount. */
  menu?: ReactNode;
  /** Shown when the row is unfolded. */
  children: ReactNode;
}

/** A payment, an increase or an installment in a debt's detail. A tap unfolds it. */
export function MovementRow({ title, details, amount, isUnfolded, onToggle, menu, children }: MovementRowProps) {
  return (
    <li className="min-w-0 rounded-card border border-line">
      <div className="flex items-center">
        <button
          type="button"
          aria-expanded={isUnfolded}
          onClick={onToggle}
          className="flex min-h-11 min-w-0 flex-1 items-start justify-between gap-3 rounded-card px-3 py-2 text-left hover:bg-surface-2"
        >
          <span className="min-w-0">
            <span className="wrap-anywhere block font-medium">{title}</span>
            {details.map((phrases) => (
              <span key={phrases[0]} className="block text-muted text-small tabular-nums">
                {phrases.map((phrase, position) => (
                  <Fragment key={phrase}>
                    {position > 0 && " · "}
                    <span className="inline-block">{phrase}</span>
                  </Fragment>
                ))}
              </span>
            ))}
          </span>
          <span className="whitespace-nowrap font-semibold tabular-nums">{amount}</span>
        </button>
        {menu}
      </div>
      {isUnfolded && <div className="flex flex-col gap-2 border-line border-t px-3 py-2">{children}</div>}
    </li>
  );
}

/** What an amount consists of. */
export function AmountParts({ parts }: { parts: readonly (readonly [label: string, value: string])[] }) {
  return (
    <dl className="flex flex-wrap gap-x-4 gap-y-1 text-small tabular-nums">
      {parts.map(([label, value]) => (
        <div key={label} className="flex gap-1">
          <dt className="text-muted">{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

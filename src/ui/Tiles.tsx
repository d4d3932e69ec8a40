import type { ReactNode } from "react";
import { WholeText } from "./feedback/WholeText";

interface TilesProps {
  tiles: readonly (readonly [label: string, value: ReactNode])[];
  /** Three of them fit beside each other on a phone too. */
  areShort?: boolean;
}

/** Figures beside each other, each under what it counts. */
export function Tiles({ tiles, areShort = false }: TilesProps) {
  // As many columns as leave no hole in a row, if possible.
  const columns = tiles.length % 4 === 0 ? "sm:grid-cols-4" : tiles.length === 2 ? "" : "sm:grid-cols-3";
  return (
    <dl className={`grid gap-2 ${areShort ? "grid-cols-3" : `grid-cols-2 ${columns}`}`}>
      {tiles.map(([label, value]) => (
        <div key={label} className="min-w-0 rounded-control bg-surface-2 px-3 py-2">
          <dt className="text-muted text-small">{label}</dt>
          <dd className="@container wrap-anywhere font-medium tabular-nums">
            {isFigure(value) ? <WholeText text={value} /> : value}
          </dd>
        </div>
      ))}
    </dl>
  );
}

/** Words may go on in the next line, an amount may not. */
const isFigure = (value: ReactNode): value is string =>
  typeof value === "string" && /^[^\p{L}]*\d[^\p{L}]*$/u.test(value);

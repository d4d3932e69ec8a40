import type { ReactNode } from "react";
import { useDrawnCards } from "./useDrawnCards";

interface LongTableProps<Row> {
  rows: readonly Row[];
  readKey: (row: Row) => string;
  headings: readonly string[];
  /** Lays out the headings and each row, which is laid out by itself: `grid grid-cols-…`. */
  columns: string;
  /** The cells of a row. One more, in the next line, can hold what a person opens in it. */
  children: (row: Row) => ReactNode;
}

const ONE_COLUMN = () => 1;

/** Thousands of rows of different heights, of which only those in sight are in the page. It scrolls with its dialog. */
export function LongTable<Row>({ rows, readKey, headings, columns, children }: LongTableProps<Row>) {
  const { list, drawn, start, cards } = useDrawnCards<Row, HTMLTableSectionElement>({
    items: rows,
    readKey,
    countColumns: ONE_COLUMN,
    gapPx: 0,
  });
  return (
    <table aria-rowcount={rows.length + 1} className="block">
      {/* It stays in sight, also over the dialog's own edge. */}
      <thead className="sticky -top-4 z-10 block border-line border-b bg-surface-2">
        <tr className={`${columns} py-2 text-caption text-muted`}>
          {headings.map((heading) => (
            <th key={heading} scope="col" className="text-left font-medium last:text-right nth-last-2:text-right">
              {heading}
            </th>
          ))}
        </tr>
      </thead>
      <tbody aria-hidden className="block" style={{ height: drawn.spaceAbove }} />
      <tbody ref={list} className="block">
        {cards.map((row, index) => (
          <tr
            key={readKey(row)}
            aria-rowindex={start + index + 2}
            className={`relative border-line border-b hover:bg-surface-2 ${columns}`}
          >
            {children(row)}
          </tr>
        ))}
      </tbody>
      <tbody aria-hidden className="block" style={{ height: drawn.spaceBelow }} />
    </table>
  );
}

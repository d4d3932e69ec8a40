/*
 * Lays out a long count as a table with a number field in each row, and draws only a window of its
 * rows. The body has the height of all rows, and each drawn row is placed in it by its index, so
 * the scrollbar behaves as if all were there. Typed numbers live in the shared state, which keeps
 * them when a row leaves the window. Leaving a field saves its number, whether by Tab, Enter or a
 * press elsewhere.
 */
import { useLayoutEffect, useRef, useState } from "react";
import { isKeptInWholeUnits } from "../../../goods/stock/productWeightPricing";
import { FieldFrame } from "../../../ui/controls/FieldFrame";
import { QuorviNumberInput } from "../../../ui/controls/QuorviNumberInput";
import { listDrawnPlaces, useRowWindow } from "../../../ui/longList/useRowWindow";
import type { InventoryVerificationRow } from "../countRows";
import { formatDay, formatStock } from "../countTexts";
import { CountStatusBadge, CountThumbnail, getKindLabel, SignedDifference } from "./CountPieces";
import type { CountViewProps } from "./countView";

interface CountTableProps extends Pick<CountViewProps, "state" | "actions" | "texts"> {
  found: readonly InventoryVerificationRow[];
}

/** The columns of the headings and of each row, since every row is laid out by itself. */
const COLUMNS = "grid grid-cols-[minmax(16rem,3fr)_minmax(0,1fr)_7rem_9rem_6rem_7rem] items-center gap-4 px-4";

/**
 * The list for a counter with a keyboard: type a number, press Tab, type the next number. Only rows in view are
 * rendered.
 */
export function CountTable({ found, state, actions, texts }: CountTableProps) {
  const scroller = useRef<HTMLDivElement>(null);
  // Holds the id and not the place, because a search or another status can move the row. It isn't
  // cleared on blur, so the last focused row stays known.
  const [focusedId, setFocusedId] = useState("");
  const { firstRow, lastRow, rowHeight, followScroll, scrollToTop } = useRowWindow(scroller, {
    listId: "stock-count",
    hasRows: found.length > 0,
    itemSelector: "tbody tr",
    gapPx: 0,
  });
  const { searchTerm, status } = state.session.filters;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another choice begins at the top
  useLayoutEffect(scrollToTop, [searchTerm, status]);
  // Is -1 if no row had the focus yet, or if the filters have removed that row.
  const focused = focusedId ? found.findIndex(({ productId }) => productId === focusedId) : -1;
  // The end is exclusive while lastRow is inclusive, hence the 1, and it is capped at the number
  // of rows: with 30 rows and a lastRow of 29 or more it is 30. The focused row is passed along so
  // that it can stay drawn out of view. Removing its field from the page would lose the focus, and
  // with it the starting point for Tab.
  const places = listDrawnPlaces({ from: firstRow, until: Math.min(found.length, lastRow + 1), focused });
  // Six headings in the order of the cells in CountCells and of the six widths in COLUMNS. A new
  // column has to be added in all three.
  const headings = [
    ...[texts.tableItemLabel, texts.categoryLabel, texts.registeredCountLabel, texts.physicalTableLabel],
    ...["Diferencia", "Estado"],
  ];
  // Since only some rows exist in the page, the row count and indexes are told to screen readers
  // explicitly. The heading is row 1, so the item at place 0 has index 2. With a row height of 72,
  // the item at place 10 sits at 720 pixels.
  return (
    <div
      ref={scroller}
      onScroll={followScroll}
      className="min-h-0 flex-1 overflow-y-auto overscroll-contain rounded-card border border-line bg-surface"
    >
      <table aria-rowcount={found.length + 1} className="block">
        <thead className="sticky top-0 z-10 block border-line border-b bg-surface-2">
          <tr className={`${COLUMNS} py-2 text-caption text-muted`}>
            {headings.map((heading) => (
              <th key={heading} scope="col" className="text-left font-medium">
                {heading}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="relative block" style={{ height: found.length * rowHeight }}>
          {places.map((place) => {
            const row = found[place];
            // A place can lack a row, for instance when no row is focused and -1 is drawn as a
            // place.
            if (!row) return null;
            return (
              <tr
                key={row.productId}
                aria-rowindex={place + 2}
                onFocus={() => setFocusedId(row.productId)}
                style={{ top: place * rowHeight }}
                className={`${COLUMNS} absolute inset-x-0 h-[max(4.5rem,4lh)] border-line border-b`}
              >
                <CountCells row={row} state={state} actions={actions} texts={texts} />
              </tr>
            );
          })}
        </tbody>
      </table>
    </div>
  );
}

/**
 * Fills one row. The number shown is the typed one if there is any, but the difference and the
 * status come from the row, so they change only once the number is saved.
 */
function CountCells({
  row,
  state,
  actions,
  texts,
}: Omit<CountTableProps, "found"> & { row: InventoryVerificationRow }) {
  const { productId, productName, categoryName, lastVerificationAt, virtualStock, physicalStock } = row;
  const field = useRef<HTMLTableCellElement>(null);
  const isScanned = state.scannedItemId === productId;
  useLayoutEffect(() => {
    // Happens also when the row is first drawn, so a scanned item gets the focus as soon as its
    // row comes into the window.
    if (isScanned) field.current?.querySelector("input")?.focus();
  }, [isScanned]);
  // On blur, leaveCount saves a typed number, forgets an emptied field and does nothing if nothing
  // was typed. Tabbing through the list therefore counts no items by accident. An uncounted item
  // has an empty text as its number, so the placeholder shows.
  return (
    <>
      <th scope="row" className="flex min-w-0 items-center gap-3 text-left font-normal">
        <CountThumbnail row={row} />
        <div className="min-w-0">
          <p className="truncate font-medium">{productName}</p>
          <p className="truncate text-caption text-muted">{getKindLabel(row, texts)}</p>
          <p className="truncate text-caption text-muted">
            {lastVerificationAt ? texts.tableLastCount(formatDay(lastVerificationAt)) : texts.tableNoPreviousCount}
          </p>
        </div>
      </th>
      <td className="truncate">{categoryName || texts.categoryFallback}</td>
      <td className="tabular-nums">{formatStock(virtualStock)}</td>
      <td ref={field}>
        <FieldFrame isGroup>
          <QuorviNumberInput
            aria-label={`${texts.physicalTableLabel}: ${productName}`}
            allowDecimal
            isCount={isKeptInWholeUnits(row.product, virtualStock)}
            placeholder="0"
            autoComplete="off"
            value={state.typed.get(productId)?.physicalStock ?? String(physicalStock)}
            onChange={({ target }) => actions.type(productId, { physicalStock: target.value })}
            onFocus={({ target }) => target.select()}
            onBlur={() => actions.leaveCount(row)}
            onKeyDown={({ key, currentTarget }) => key === "Enter" && goToNextField(currentTarget)}
          />
        </FieldFrame>
      </td>
      <td>
        <SignedDifference difference={row.difference} />
      </td>
      <td>
        <CountStatusBadge status={row.status} texts={texts} />
      </td>
    </>
  );
}

/** Moves to the next field, as Tab does. People who type on the number pad press Enter, which is next to the digits. */
function goToNextField(field: HTMLInputElement): void {
  // Only drawn rows have fields in the page, so the next one is looked up there at each key press,
  // in document order.
  const fields = [...(field.closest("tbody")?.querySelectorAll("input") ?? [])];
  const next = fields[fields.indexOf(field) + 1];
  // Moving the focus blurs the current field, which saves it. The last field has no successor and
  // is blurred directly, so Enter saves there too.
  if (next) next.focus();
  else field.blur();
}

/*
 * Draws a miniature page for each catalog style out of plain colored boxes, with no real products
 * or photos. The style picks one of three drawings from a table, and a shared frame gives them the
 * same height and cuts off what doesn't fit.
 */
import type { CatalogDisplayStyle } from "../displayStyle";

/**
 * A small drawing of the products in a style. It is hidden from screen readers, because the option's name says the
 * same.
 */
export function CatalogStylePreview({ style }: { style: CatalogDisplayStyle }) {
  // The capital letter matters: JSX would treat a lowercase name as an HTML tag.
  const Drawing = DRAWINGS[style];
  return (
    <span
      aria-hidden
      className="flex h-24 w-full flex-col gap-1.5 overflow-hidden rounded-control border border-line bg-app p-2"
    >
      <Drawing />
    </span>
  );
}

/**
 * A new style without a drawing fails the type check here. The table can name the functions below
 * it because function declarations are hoisted.
 */
const DRAWINGS = { classic: Cards, editorial: Magazine, list: Rows } satisfies Record<CatalogDisplayStyle, unknown>;

/**
 * A thick bar above two wide tiles.
 */
function Cards() {
  return (
    <>
      <span className="h-5 shrink-0 bg-ink" />
      <Tiles count={2} />
    </>
  );
}

/**
 * A thin bar, two pills of which the first looks selected, and three narrower tiles.
 */
function Magazine() {
  return (
    <>
      <span className="h-2 shrink-0 bg-ink" />
      <span className="flex gap-1">
        <span className="h-2.5 w-7 rounded-full bg-ink" />
        <span className="h-2.5 w-7 rounded-full bg-line" />
      </span>
      <Tiles count={3} />
    </>
  );
}

/**
 * The tiles share the width equally and fill the height left by the parts above, so the count
 * alone sets their shape.
 */
function Tiles({ count }: { count: number }) {
  return (
    <span className="flex min-h-0 flex-1 gap-1.5">
      {Array.from({ length: count }, (_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike
        <span key={place} className="flex-1 bg-line" />
      ))}
    </span>
  );
}

/**
 * Uses no tiles: a heading with a small square at each end, then three lines with a picture, a
 * text and a dark mark.
 */
function Rows() {
  return (
    <>
      <span className="flex items-center gap-1.5">
        <span className="size-4 bg-ink" />
        <span className="flex flex-1 flex-col gap-1">
          <span className="h-1 w-1/2 rounded-full bg-ink" />
          <span className="h-1 w-1/3 rounded-full bg-muted/50" />
        </span>
        <span className="size-4 border border-muted" />
      </span>
      <span className="h-1 w-1/2 self-center rounded-full bg-line" />
      {["first", "second", "third"].map((row) => (
        <span key={row} className="flex items-center gap-1.5">
          <span className="size-3 bg-muted/50" />
          <span className="h-1 flex-1 rounded-full bg-line" />
          <span className="size-2 bg-ink" />
        </span>
      ))}
    </>
  );
}

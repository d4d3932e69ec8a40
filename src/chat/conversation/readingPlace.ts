/** Longer than browsers need for smooth scrolling. */
const TRAVEL_MS = 900;
/** Closer than this counts as being at the end. */
const AT_END_PX = 4;

export const isScrolledToEnd = ({ scrollTop }: Pick<Element, "scrollTop">): boolean => scrollTop > -AT_END_PX;

/**
 * Keeps the message that somebody is reading at its position while messages and photos appear or disappear below it. At
 * the end this isn't needed, because the box stays there by itself. Not every browser does the same.
 */
export function createReadingPlace() {
  let reading: { row: Element; top: number } | undefined;
  let travel = 0;

  /** Remembers the uppermost visible message, which is taken for the one being read. */
  function note(box: Element, list: Element): void {
    if (travel) return;
    const edge = box.getBoundingClientRect().top;
    const row = isScrolledToEnd(box) ? null : findUppermost(list.children, edge);
    reading = row ? { row, top: row.getBoundingClientRect().top - edge } : undefined;
  }

  return {
    note,
    keep(box: Element): void {
      if (!reading?.row.isConnected) return;
      const { row, top } = reading;
      const shift = row.getBoundingClientRect().top - box.getBoundingClientRect().top - top;
      // Differences of less than half a pixel come from rounding.
      if (Math.abs(shift) > 0.5) box.scrollTop += shift;
    },
    /** Forgets the position while the browser scrolls smoothly, since correcting it would stop that. */
    leave(onArrival: () => void): void {
      reading = undefined;
      clearTimeout(travel);
      travel = window.setTimeout(() => {
        travel = 0;
        onArrival();
      }, TRAVEL_MS);
    },
    isLeft: () => travel > 0,
  };
}

/** Finds the first row that ends below the edge, by binary search. */
function findUppermost(rows: HTMLCollection, edge: number): Element | null {
  let [first, end] = [0, rows.length];
  while (first < end) {
    const middle = (first + end) >> 1;
    if ((rows[middle]?.getBoundingClientRect().bottom ?? 0) > edge) end = middle;
    else first = middle + 1;
  }
  return rows.item(first);
}

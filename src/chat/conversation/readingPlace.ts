/** Longer than a browser takes for a smooth way. */
const TRAVEL_MS = 900;
/** Closer to the end than that one is there. */
const AT_END_PX = 4;

export const isScrolledToEnd = ({ scrollTop }: Pick<Element, "scrollTop">): boolean => scrollTop > -AT_END_PX;

/**
 * Keeps what somebody reads in its place in the box while messages and photos come and go below it. At the end there is nothing to
 * keep: the box itself stays there. Not every browser does this by itself.
 */
export function createReadingPlace() {
  let reading: { row: Element; top: number } | undefined;
  let travel = 0;

  /** The uppermost message in sight is the one that is read. */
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
      // Half a pixel is a matter of rounding.
      if (Math.abs(shift) > 0.5) box.scrollTop += shift;
    },
    /** The box scrolls by itself: to put it anywhere would end that. */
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

/** The first row that ends below the edge. They stand in their order, so each look leaves out half of them. */
function findUppermost(rows: HTMLCollection, edge: number): Element | null {
  let [first, end] = [0, rows.length];
  while (first < end) {
    const middle = (first + end) >> 1;
    if ((rows[middle]?.getBoundingClientRect().bottom ?? 0) > edge) end = middle;
    else first = middle + 1;
  }
  return rows.item(first);
}

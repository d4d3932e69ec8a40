/** Until one is measured. */
const LIKELY_HEIGHT_PX = 320;

/** Where rows of different heights lie. Only those are measured that were in sight; the others count as the first one. */
export class RowPlaces {
  #likelyHeight = LIKELY_HEIGHT_PX;
  readonly #heights = new Map<number, number>();

  measure(row: number, height: number): void {
    if (this.#heights.size === 0) this.#likelyHeight = height;
    this.#heights.set(row, height);
  }

  /** Other rows are listed from here on. */
  forget(firstRow = 0): void {
    for (const row of this.#heights.keys()) if (row >= firstRow) this.#heights.delete(row);
  }

  getTop(row: number): number {
    let top = row * this.#likelyHeight;
    for (const [measured, height] of this.#heights) if (measured < row) top += height - this.#likelyHeight;
    return top;
  }

  /** The one that covers a place, by halves; the first above the list, the last below it. */
  findRow(place: number, rowCount: number): number {
    let [first, last] = [0, Math.max(0, rowCount - 1)];
    while (first < last) {
      const middle = Math.ceil((first + last) / 2);
      if (this.getTop(middle) <= place) first = middle;
      else last = middle - 1;
    }
    return first;
  }
}

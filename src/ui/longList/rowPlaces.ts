/** The assumed height until a row is measured. */
const LIKELY_HEIGHT_PX = 320;

/**
 * The positions of rows with different heights. Only rows that were visible are measured; the others count as high as
 * the first one. Rows that are added above get numbers below zero, so that all others keep theirs: places are counted
 * from `firstRow` on.
 */
export class RowPlaces {
  #likelyHeight = LIKELY_HEIGHT_PX;
  readonly #heights = new Map<number, number>();

  measure(row: number, height: number): void {
    if (this.#heights.size === 0) this.#likelyHeight = height;
    this.#heights.set(row, height);
  }

  /** Other rows are listed from here on. */
  forget(fromRow = Number.NEGATIVE_INFINITY): void {
    for (const row of this.#heights.keys()) if (row >= fromRow) this.#heights.delete(row);
  }

  getTop(row: number, firstRow: number): number {
    let top = (row - firstRow) * this.#likelyHeight;
    for (const [measured, height] of this.#heights) {
      if (measured >= firstRow && measured < row) top += height - this.#likelyHeight;
    }
    return top;
  }

  /** The one that covers a place, by halves; the first above the list, the last below it. */
  findRow(place: number, firstRow: number, lastRow: number): number {
    let [first, last] = [firstRow, lastRow];
    while (first < last) {
      const middle = Math.ceil((first + last) / 2);
      if (this.getTop(middle, firstRow) <= place) first = middle;
      else last = middle - 1;
    }
    return first;
  }
}

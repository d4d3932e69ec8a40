import type { SlicedWork } from "./slices";

/**
 * For what is worked out of long lists that are replaced when they change: of 50,000 rows only those are looked at that came,
 * changed or went since the last time. A row that changes is another object. Work that is left halfway has changed nothing.
 */

/** More at once are read from the beginning, while the page goes on answering. */
const MOST_CHANGES_AT_ONCE = 200;
const STEP = 50;

interface Counting<Row, Sums> {
  begin: () => Sums;
  /** Adds what a row gives, or takes it out again. */
  count: (sums: Sums, row: Row, sign: 1 | -1) => void;
}

/** Adds up a list and keeps up with it. The sums are changed in place. */
export function createTally<Row, Sums>({ begin, count }: Counting<Row, Sums>) {
  let counted = { rows: [] as readonly Row[], sums: begin() };
  return function* follow(rows: readonly Row[]): SlicedWork<Sums> {
    const { removed, added } = withoutMoved(findListChange(counted.rows, rows));
    if (removed.length + added.length <= MOST_CHANGES_AT_ONCE) {
      for (const row of removed) count(counted.sums, row, -1);
      for (const row of added) count(counted.sums, row, 1);
      counted.rows = rows;
      return counted.sums;
    }
    const sums = begin();
    for (const [place, row] of rows.entries()) {
      count(sums, row, 1);
      if (place % STEP === 0) yield;
    }
    counted = { rows, sums };
    return sums;
  };
}

/** The wanted rows of a list, in its order. While they stay the same, so does the array. */
export function createFilter<Row>(isWanted: (row: Row) => boolean) {
  let last = { rows: [] as readonly Row[], wanted: [] as readonly Row[] };
  /** Where each wanted row stands in the list. */
  let places: number[] = [];
  return function* follow(rows: readonly Row[]): SlicedWork<readonly Row[]> {
    const { start, removed, added } = findListChange(last.rows, rows);
    const found: number[] = [];
    for (const [place, row] of added.entries()) {
      if (isWanted(row)) found.push(start + place);
      if (place % STEP === STEP - 1) yield;
    }
    const range = { from: countBelow(places, start), to: countBelow(places, start + removed.length) };
    const shift = added.length - removed.length;
    if (shift && range.to < places.length) {
      places = places.map((place, index) => (index < range.to ? place : place + shift));
    }
    places = replaceRange(places, range, found);
    last = { rows, wanted: isUntouched(range, found) ? last.wanted : listWanted(rows, range, found) };
    return last.wanted;
  };

  function listWanted(rows: readonly Row[], range: Range, found: readonly number[]): readonly Row[] {
    // Mostly all of them are wanted: a copy of the list would say the same.
    if (places.length === rows.length) return rows;
    const added = found.map((place) => rows[place] as Row);
    return replaceRange([...last.wanted], range, added);
  }
}

interface Range {
  from: number;
  to: number;
}

const isUntouched = ({ from, to }: Range, found: readonly unknown[]) => from === to && found.length === 0;

/** Changes the list in place while few rows are added: a call takes only a limited number of arguments. */
function replaceRange<Item>(list: Item[], { from, to }: Range, added: readonly Item[]): Item[] {
  if (added.length > MOST_CHANGES_AT_ONCE) return list.slice(0, from).concat(added, list.slice(to));
  list.splice(from, to - from, ...added);
  return list;
}

interface ListChange<Row> {
  /** Where the two versions of the list begin to differ. */
  start: number;
  removed: readonly Row[];
  added: readonly Row[];
}

/** Finds the rows that changed. What both versions begin and end with isn't looked at. */
function findListChange<Row>(before: readonly Row[], after: readonly Row[]): ListChange<Row> {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let end = 0;
  while (end < shorter - start && before[before.length - 1 - end] === after[after.length - 1 - end]) end++;
  return { start, removed: before.slice(start, before.length - end), added: after.slice(start, after.length - end) };
}

/** Leaves out the rows that stand unchanged between two changes far apart. */
function withoutMoved<Row>({ removed, added }: ListChange<Row>) {
  if (!removed.length || !added.length) return { removed, added };
  const [known, present] = [new Set(removed), new Set(added)];
  return { removed: removed.filter((row) => !present.has(row)), added: added.filter((row) => !known.has(row)) };
}

/** How many of the ascending numbers are below the limit. */
function countBelow(numbers: readonly number[], limit: number): number {
  let [low, high] = [0, numbers.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((numbers[middle] as number) < limit) low = middle + 1;
    else high = middle;
  }
  return low;
}

import type { SlicedWork } from "./slices";

/** More at once are counted from the beginning, while the page goes on answering. */
const MOST_CHANGES_AT_ONCE = 200;
const STEP = 50;

interface Counting<Row, Sums> {
  begin: () => Sums;
  /** Adds what a row gives, or takes it out again. */
  count: (sums: Sums, row: Row, sign: 1 | -1) => void;
}

/**
 * Adds up a long list and keeps up with it: of 50,000 rows only those are counted that came, changed or went since the last
 * time. A row that changes is another object. The sums are changed in place; work that is left halfway has changed nothing.
 */
export function createTally<Row, Sums>({ begin, count }: Counting<Row, Sums>) {
  let counted = { rows: [] as readonly Row[], sums: begin() };
  return function* follow(rows: readonly Row[]): SlicedWork<Sums> {
    const { added, removed } = findListChanges(counted.rows, rows);
    if (added.length + removed.length <= MOST_CHANGES_AT_ONCE) {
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

/** What both lists begin and end with isn't looked at. */
function findListChanges<Row>(before: readonly Row[], after: readonly Row[]) {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let end = 0;
  while (end < shorter - start && before[before.length - 1 - end] === after[after.length - 1 - end]) end++;
  const [old, current] = [before.slice(start, before.length - end), after.slice(start, after.length - end)];
  const [known, present] = [new Set(old), new Set(current)];
  return { added: current.filter((row) => !known.has(row)), removed: old.filter((row) => !present.has(row)) };
}

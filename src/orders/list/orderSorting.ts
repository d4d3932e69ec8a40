import { countSameEnds } from "../../core/rules/sameEnds";
import { type SlicedWork, sortInSlices } from "../../core/runtime/slices";
import type { OrderRow } from "./orderRow";

export type OrderSortMode = "recent" | "oldest" | "modifiedRecent";

/** The choices in the order of the menu; the first is the default. */
export const orderSortModes: readonly { id: OrderSortMode; label: string }[] = [
  { id: "recent", label: "Más recientes" },
  { id: "oldest", label: "Más antiguos" },
  { id: "modifiedRecent", label: "Modificados recientemente" },
];

export function normalizeOrderSortMode(mode: unknown): OrderSortMode {
  return orderSortModes.find(({ id }) => id === mode)?.id ?? "recent";
}

export function getNextOrderSortMode(mode: OrderSortMode): OrderSortMode {
  const place = orderSortModes.findIndex(({ id }) => id === mode);
  return normalizeOrderSortMode(orderSortModes[place + 1]?.id);
}

const getTime: Record<OrderSortMode, (row: OrderRow) => string> = {
  recent: ({ soldAt }) => soldAt,
  oldest: ({ soldAt }) => soldAt,
  modifiedRecent: ({ modifiedAt }) => modifiedAt,
};

type Compare = (first: OrderRow, second: OrderRow) => number;

function createCompare(mode: OrderSortMode): Compare {
  const read = getTime[mode];
  const later = mode === "oldest" ? 1 : -1;
  return (first, second) => {
    const [time, other] = [read(first), read(second)];
    return time === other ? 0 : time > other ? later : -later;
  };
}

/** Rows of one time stay in the list's order. What has no date is the oldest. */
export function sortOrders(rows: readonly OrderRow[], mode: OrderSortMode): OrderRow[] {
  return rows.toSorted(createCompare(mode));
}

/** Sorts a list that goes on growing: a new sale is put in its place among the others, which are sorted already. */
export function createOrderSorting() {
  let last: { rows: readonly OrderRow[]; mode?: OrderSortMode; sorted: readonly OrderRow[] } = { rows: [], sorted: [] };
  return function* sort(rows: readonly OrderRow[], mode: OrderSortMode): SlicedWork<readonly OrderRow[]> {
    if (rows === last.rows && mode === last.mode) return last.sorted;
    const placed = mode === last.mode && placeChanged(last, rows, createCompare(mode));
    const sorted = placed || (yield* sortInSlices(rows, createCompare(mode)));
    last = { rows, mode, sorted };
    return sorted;
  };
}

const MAX_PLACED = 20;

/** Undefined if too much has changed, or if only the list's own order decides between rows of the same time. */
function placeChanged(
  before: { rows: readonly OrderRow[]; sorted: readonly OrderRow[] },
  rows: readonly OrderRow[],
  compare: Compare,
): OrderRow[] | undefined {
  const [start, end] = countSameEnds(before.rows, rows);
  const gone = before.rows.slice(start, before.rows.length - end);
  const added = rows.slice(start, rows.length - end);
  if (gone.length + added.length > MAX_PLACED) return undefined;
  const sorted = [...before.sorted];
  for (const row of gone) sorted.splice(sorted.indexOf(row), 1);
  for (const row of added) {
    const place = findPlace(sorted, (other) => compare(other, row) >= 0);
    const next = sorted[place];
    if (next && compare(next, row) === 0) return undefined;
    sorted.splice(place, 0, row);
  }
  return sorted;
}

/** Finds the first row that comes later, by bisection. */
function findPlace(sorted: readonly OrderRow[], isBehind: (row: OrderRow) => boolean): number {
  let [first, last] = [0, sorted.length];
  while (first < last) {
    const middle = (first + last) >> 1;
    if (isBehind(sorted[middle] as OrderRow)) last = middle;
    else first = middle + 1;
  }
  return first;
}

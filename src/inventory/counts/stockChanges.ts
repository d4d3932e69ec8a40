import { parseNonNegative } from "../../core/rules/cloudValues";
import { toTimestampMs } from "../../core/rules/timestamps";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import type { InventoryProduct, ProductPatch, StockChanges, StockCountMark } from "../../goods/model/productRecord";
import { roundStock } from "../../goods/stock/availableStock";
import { getComponentItemKey, readComponentStock } from "../../goods/stock/componentStock";
import type { InventoryDelta } from "../../goods/stock/inventoryDeltas";
import { getCountedComponentId, getStockCountKey, isDirectAdjustmentAllowed } from "./countedItems";

/*
 * The stock is what was counted last, plus what has moved since. Tills without a network report their sales later. If
 * such a sale is older than the count, it doesn't reduce the stock any more, since its units were already gone when the
 * shelf was counted:
 *
 *     sold on a till ──── counted ──── sold on another ──── the first sale arrives
 *                            9                8                       8
 *
 * A count can be closed hours after the shelf was counted, so each product keeps its latest changes with their times.
 */

/**
 * About as many changes as a busy product has in a day. A count from before the oldest of them is applied by what its
 * own device knew.
 */
const MOST_CHANGES = 40;

const DAY_MS = 24 * 60 * 60_000;
/**
 * A till can be switched off before it has sent its last sales, and lie there over the holidays that shops take at the end of
 * the year. In January they count. A clock that has lost the date is years behind.
 */
const LONGEST_WITHOUT_NETWORK_MS = 45 * DAY_MS;

/**
 * Returns when something moved the stock, as its device reported. Older versions don't report it, and a clock that has
 * lost the date can report anything: then the current time is taken.
 */
export function readMoveTime(said: string, now: string): string {
  const ageMs = Date.parse(now) - Date.parse(said);
  return ageMs >= 0 && ageMs <= LONGEST_WITHOUT_NETWORK_MS ? new Date(said).toISOString() : now;
}

type Shelves = ReadonlyMap<string, number>;

/**
 * Lists the stocks that a count can correct, by the keys of `stockCounts`. If two old components share a name, the
 * first is taken.
 */
export function readShelves(product: InventoryProduct): Shelves {
  if (isComponentGroupItem(product)) {
    const shelves = (product.componentItems ?? []).map(
      (item, place) => [getCountedComponentId(item, place), readComponentStock(item)] as const,
    );
    return new Map(shelves.reverse());
  }
  return new Map(isDirectAdjustmentAllowed(product) ? [[getStockCountKey(), parseNonNegative(product.stock)]] : []);
}

export function fillShelf(product: InventoryProduct, key: string, stock: number): ProductPatch {
  if (!isComponentGroupItem(product)) return { stock };
  const components = product.componentItems ?? [];
  const counted = components.find((item, place) => getCountedComponentId(item, place) === key);
  const componentItems = components.map((item) => (item === counted ? { ...item, stock } : item));
  return { componentItems, stock: roundStock(componentItems.reduce((sum, item) => sum + readComponentStock(item), 0)) };
}

/**
 * Reads the noted changes. If something has moved the stock without a note, changes are only known from the record's
 * last update on.
 */
export function readStockChanges({ stockChanges, updatedAt }: InventoryProduct, key: string, stock: number) {
  const noted = stockChanges?.[key];
  return noted?.stock === stock ? noted : { stock, since: toTimestampMs(updatedAt) ?? Date.now(), units: {} };
}

/** Adds up what has moved since the given time. Undefined if the notes don't reach back that far. */
export function sumChangesSince({ since, units }: StockChanges, time: string): number | undefined {
  const start = Date.parse(time);
  if (!(since <= start)) return undefined;
  const later = Object.entries(units).filter(([happenedAt]) => Number(happenedAt) > start);
  return later.reduce((sum, [, moved]) => sum + moved, 0);
}

/**
 * Returns the time of a count. It is never before the changes that the device knew of, even if two clocks differ by
 * some seconds.
 */
export function getCountTime({ stockChanges }: InventoryProduct, key: string, now: string): string {
  const known = Object.keys(stockChanges?.[key]?.units ?? {}).map(Number);
  return new Date(Math.max(Date.parse(now), ...known)).toISOString();
}

/** Notes how an operation has moved the stock, including units that a count had already accounted for. */
export function noteStockChanges(
  before: InventoryProduct,
  after: InventoryProduct,
  happenedAt: string,
): Pick<InventoryProduct, "stockChanges"> {
  const shelves = readShelves(before);
  const moved = [...readShelves(after)].flatMap(([key, stock]) => {
    const earlier = shelves.get(key);
    // The last unit under a code has gone, for example. Nothing was noted until now, and the rest hasn't just come in.
    if (earlier === undefined) return [[key, { stock, since: Date.now(), units: {} }]];
    const units = roundStock(getUncountedStock(after, key, stock) - getUncountedStock(before, key, earlier));
    if (units === 0) return [];
    const change = { happenedAt: Date.parse(happenedAt), units, stock };
    return [[key, addChange(readStockChanges(before, key, earlier), change)]];
  });
  return moved.length > 0 ? { stockChanges: { ...before.stockChanges, ...Object.fromEntries(moved) } } : {};
}

function addChange(
  { since, units }: StockChanges,
  change: { happenedAt: number; units: number; stock: number },
): StockChanges {
  const { happenedAt, stock } = change;
  const all: StockChanges["units"] = { ...units, [happenedAt]: roundStock((units[happenedAt] ?? 0) + change.units) };
  const latest = Object.entries(all)
    .filter(([time]) => Number(time) > since)
    .sort(([one], [other]) => Number(other) - Number(one));
  const [oldest] = latest.slice(MOST_CHANGES);
  return { stock, since: oldest ? Number(oldest[0]) : since, units: Object.fromEntries(latest.slice(0, MOST_CHANGES)) };
}

/** Returns the stock without the corrections of counts. */
const getUncountedStock = ({ stockCounts }: InventoryProduct, key: string, stock: number) =>
  stock - (stockCounts?.[key]?.correction ?? 0);

const isCountedSince = ({ stockCounts }: InventoryProduct, key: string, happenedAt: string) =>
  (stockCounts?.[key]?.countedAt ?? "") >= happenedAt;

/** More units than any sale has. */
const PLENTY = 1_000_000;

/**
 * Prepares the stock check of a sale that took place before a count. The sale must not fail because of units that the
 * count found missing afterwards.
 */
export function refillCountedShelves(product: InventoryProduct, happenedAt: string): InventoryProduct {
  let refilled = product;
  for (const [key, stock] of readShelves(product)) {
    if (isCountedSince(product, key, happenedAt))
      refilled = { ...refilled, ...fillShelf(refilled, key, stock + PLENTY) };
  }
  return refilled;
}

type LateUnits = Pick<StockCountMark, "soldLate" | "boughtLate">;

interface UncountedChange<Change> {
  /** The part of the change that is still to be applied. */
  change: Change;
  counted: Pick<InventoryProduct, "stockCounts">;
}

/**
 * Returns the units of a change that a count has already accounted for. The units sold before the count were missing
 * from the shelf when it was counted, and those that had come in were there. Units that came in before the count was
 * closed may also have been sold already, before anybody else knew of them.
 */
function findCountedUnits(
  product: InventoryProduct,
  key: string,
  units: number,
  happenedAt: string,
): number | undefined {
  if (isCountedSince(product, key, happenedAt)) return units;
  const soldUnheard = product.stockCounts?.[key]?.soldUnheard;
  return soldUnheard && units > 0 && happenedAt <= soldUnheard.until ? Math.min(units, soldUnheard.units) : undefined;
}

/**
 * Removes the units that a count has accounted for from a sale, or from another change of stock. `recordedAt` is when the
 * cloud heard of the goods that come back. If that was after the count, they can have lain on the shelf then only if they
 * had left before it, too: otherwise they would be missing now, and the count would seem to have found that.
 */
export function leaveOutCountedUnits<Delta extends Partial<InventoryDelta>>(
  product: InventoryProduct,
  delta: Delta,
  happenedAt: string,
  recordedAt = "",
): UncountedChange<Delta> {
  const { stockCounts } = product;
  if (!stockCounts) return { change: delta, counted: {} };
  const counted = new Map<string, number>();
  const late = new Map<string, LateUnits>();
  const change = changeShelves(product, delta, (key, units) => {
    const { countedAt = "", soldLate = 0, boughtLate = 0 } = { ...stockCounts[key], ...late.get(key) };
    const isLate = isCountedSince(product, key, happenedAt);
    const isReturnOfLate = isLate && units > 0 && recordedAt > countedAt;
    // A value that isn't a number stays as it is, so that it is refused later.
    const found = Number.isFinite(units) ? findCountedUnits(product, key, units, happenedAt) : undefined;
    const known = isReturnOfLate ? Math.min(found ?? 0, soldLate) : found;
    if (!known) return units;
    const isSale = units < 0 || isReturnOfLate;
    const noted = isSale ? { soldLate: roundStock(soldLate - known) } : { boughtLate: roundStock(boughtLate + known) };
    if (isLate) late.set(key, { ...late.get(key), ...noted });
    counted.set(key, (counted.get(key) ?? 0) + known);
    return roundStock(units - known);
  });
  return { change, counted: noteCountedUnits(product, counted, happenedAt, late) };
}

/**
 * Removes from a purchase that is taken back what has never been in the stock: units that were noted after a count, as
 * if they had come before it, and that the count hadn't found. Those that it had found leave the stock, since a purchase
 * is corrected by registering it again.
 */
export function leaveOutUnfoundUnits<Delta extends Partial<InventoryDelta>>(
  product: InventoryProduct,
  delta: Delta,
): UncountedChange<Delta> {
  const counted = new Map<string, number>();
  const late = new Map<string, LateUnits>();
  const change = changeShelves(product, delta, (key, units) => {
    const unfound = findUnfoundUnits(product, key, units, late);
    if (!unfound) return units;
    counted.set(key, unfound);
    return roundStock(units - unfound);
  });
  return { change, counted: noteCountedUnits(product, counted, "", late) };
}

/** Returns the units of returned goods that a count hadn't found, and notes that they are no longer expected. */
function findUnfoundUnits(
  product: InventoryProduct,
  key: string,
  units: number,
  late: Map<string, LateUnits>,
): number | undefined {
  const { correction = 0, earlierCorrection = 0, boughtLate = 0 } = product.stockCounts?.[key] ?? {};
  const unfound = Math.min(-units, boughtLate, roundStock(earlierCorrection - correction));
  if (!(unfound > 0)) return undefined;
  late.set(key, { boughtLate: roundStock(boughtLate - unfound) });
  return -unfound;
}

/** Changes the units of each shelf that a count can correct. */
function changeShelves<Delta extends Partial<InventoryDelta>>(
  product: InventoryProduct,
  delta: Delta,
  leaveOut: (key: string, units: number) => number,
): Delta {
  const change = { ...delta };
  if (isComponentGroupItem(product)) {
    const keys = new Map(
      product.componentItems?.map((item, place) => [getComponentItemKey(item), getCountedComponentId(item, place)]),
    );
    if (Array.isArray(delta.componentItemDeltas)) {
      change.componentItemDeltas = delta.componentItemDeltas.map(({ componentId, delta: units }) => {
        return { componentId, delta: leaveOut(keys.get(componentId) ?? "", units) };
      });
    }
  } else if (isDirectAdjustmentAllowed(product)) {
    const units = delta.stockDelta ?? 0;
    change.stockDelta = leaveOut(getStockCountKey(), units);
    if (change.stockDelta !== units) change.stockLotDeltas = [];
  }
  return change;
}

/** Goods of an import: they come in, or their entry is taken back. */
export type ImportMove = "entry" | "reversal";

/**
 * Does the same for an edit, which gives the new stock instead of a difference. Goods of an import are left out, and noted,
 * like those of a purchase.
 */
export function leaveOutCountedEdit(
  product: InventoryProduct,
  patch: ProductPatch,
  happenedAt: string,
  importMove?: ImportMove,
): UncountedChange<ProductPatch> {
  const counted = new Map<string, number>();
  const late = new Map<string, LateUnits>();
  let change = patch;
  const shelves = readShelves(product);
  for (const [key, stock] of readShelves({ ...product, ...patch })) {
    const earlier = shelves.get(key);
    if (earlier === undefined || earlier === stock) continue;
    const isLate = isCountedSince(product, key, happenedAt);
    const known =
      importMove === "reversal" && !isLate
        ? findUnfoundUnits(product, key, stock - earlier, late)
        : findCountedUnits(product, key, stock - earlier, happenedAt);
    if (known === undefined) continue;
    if (importMove === "entry" && isLate) {
      late.set(key, { boughtLate: roundStock((product.stockCounts?.[key]?.boughtLate ?? 0) + known) });
    }
    counted.set(key, known);
    change = { ...change, ...fillShelf({ ...product, ...change }, key, roundStock(stock - known)) };
  }
  return { change, counted: noteCountedUnits(product, counted, importMove === "reversal" ? "" : happenedAt, late) };
}

/** Reduces the noted corrections by these units, which were neither missing nor surplus. */
function noteCountedUnits(
  product: InventoryProduct,
  counted: Shelves,
  happenedAt: string,
  late: ReadonlyMap<string, LateUnits> = new Map(),
) {
  const { stockCounts = {} } = product;
  const marks = [...counted].flatMap(([key, units]) => {
    const mark = stockCounts[key];
    if (!mark) return [];
    const { soldUnheard, ...rest } = mark;
    const changed: StockCountMark = { ...rest, ...late.get(key), correction: roundStock(mark.correction - units) };
    const unheard = (soldUnheard?.units ?? 0) - (isCountedSince(product, key, happenedAt) ? 0 : units);
    if (soldUnheard && unheard > 0) changed.soldUnheard = { ...soldUnheard, units: roundStock(unheard) };
    return [[key, changed]];
  });
  return marks.length > 0 ? { stockCounts: { ...stockCounts, ...Object.fromEntries(marks) } } : {};
}

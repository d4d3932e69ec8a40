import { wasEnteredBy } from "../../../src/core/rules/closedBooks";
import { roundTo, sum } from "../../../src/core/rules/rounding";
import { firstText } from "../../../src/core/rules/text";
import { listSalePayments } from "../../../src/finance/drawer/payments";
import { addTime } from "../../chance";
import type { PlainRecord } from "../../firestore/values";
import type { FunctionCall, RunStep } from "../../functionCall";
import { readText } from "../../plainData";
import type { RowPlace } from "../../rowPages";
import type { Restaurant } from "../openRestaurant";
import { findLastShift, findOpenShift, getSaleKey, keepShift, SHIFT_TABLE, type StoredShift } from "./storedShift";

/** The number of sales in a page. Each of them can need two more reads. */
const PAGE_SALES = 150;
/**
 * How far the next count reads back. A device says when it sent a sale, but its clock can be slightly wrong, and the
 * sale takes a moment to arrive.
 */
const OVERLAP_MS = 10 * 60_000;
/** How long sales can arrive late, from tills that had no network. */
const LATE_SALES_MS = 7 * 86_400_000;

interface Count {
  shiftId: string;
  /** Everything that changed before this time has been counted. */
  from: string;
  startedAt: string;
}

interface Taken {
  cash: number;
  /** By any method. Missing where an older version has counted. */
  revenue?: number;
}

/** What a shift has counted for a sale. */
interface CountedSale extends Taken {
  shiftId: string;
  saleId: string;
  createdAt: string;
}

type Open = (call: FunctionCall) => Restaurant;

/**
 * Counts what the store's tills have taken without an account: the cash lies in the drawer, and all of it is part of what the
 * shift has brought in. They write their sales themselves, some of them hours later. Only what has changed since the last
 * count is read, and a sale that arrives twice counts once.
 */
export async function countCounterCash(step: RunStep, open: Open): Promise<void> {
  const count = await step((call): Count | undefined => {
    const shift = findLastShift(open(call));
    if (!shift || (shift.closed && addTime(shift.closed.at, LATE_SALES_MS) < call.now)) return undefined;
    const { readTo } = getCounter(shift);
    return { shiftId: shift.id, from: addTime(readTo, -OVERLAP_MS), startedAt: call.now };
  });
  if (count) await goThroughPages(step, (call, after) => countPage(open(call), count, after));
}

/**
 * Counts again at the end of a shift. Sales that an administrator has deleted aren't among the changed ones, so each
 * counted sale is looked up.
 */
export async function recountCounterCash(step: RunStep, open: Open): Promise<void> {
  await countCounterCash(step, open);
  await goThroughPages(step, (call, after) => leaveOutDeleted(open(call), after));
}

/** Reads page after page. Each page is a change of its own and returns where the next one begins. */
async function goThroughPages(
  step: RunStep,
  readPage: (call: FunctionCall, after: RowPlace | undefined) => RowPlace | undefined,
): Promise<void> {
  let last: RowPlace | undefined;
  do {
    const after = last;
    last = await step((call) => readPage(call, after));
  } while (last);
}

const getCounter = ({ counter, opened }: StoredShift) => counter ?? { cash: 0, readTo: opened.at };

function addTaken(restaurant: Restaurant, shift: StoredShift, added: readonly Taken[], readTo?: string): void {
  const counter = getCounter(shift);
  const { cash, revenue } = sumTaken([counter, ...added]);
  const revision = cash === counter.cash ? shift.revision : shift.revision + 1;
  keepShift(restaurant, { ...shift, counter: { cash, revenue, readTo: readTo ?? counter.readTo }, revision });
}

const sumTaken = (taken: readonly Taken[]): Required<Taken> => ({
  cash: roundTo(sum(taken.map(({ cash }) => cash)), 2),
  revenue: roundTo(sum(taken.map(({ revenue = 0 }) => revenue)), 2),
});

const takeBack = ({ cash, revenue = 0 }: Taken): Taken => ({ cash: -cash, revenue: -revenue });

/** Counts a page of sales, newest first. */
function countPage(restaurant: Restaurant, { shiftId, from, startedAt }: Count, after?: RowPlace) {
  const { storeId } = restaurant.place;
  const shift = findLastShift(restaurant);
  // Somebody has opened the next shift in the meantime.
  if (shift?.id !== shiftId) return undefined;
  const newest = { newestBy: "updatedAt", after, limit: PAGE_SALES };
  const page = restaurant.account.findPage("sales", { storeId }, newest);
  const changed = page.filter(([, sale]) => readText(sale, "updatedAt") >= from);
  const added = changed.flatMap(([id, sale]) => countSale(restaurant, shift, { ...sale, id }));
  const [key, sale] = page.at(-1) ?? ["", {}];
  const isLast = changed.length < PAGE_SALES;
  if (added.length > 0 || isLast) addTaken(restaurant, shift, added, isLast ? startedAt : undefined);
  return isLast ? undefined : { key, time: readText(sale, "updatedAt") };
}

function leaveOutDeleted(restaurant: Restaurant, after?: RowPlace): RowPlace | undefined {
  const { draft, account, store } = restaurant;
  const shift = findOpenShift(restaurant);
  if (!shift) return undefined;
  const page = draft.findPage<CountedSale>(SHIFT_TABLE, { shiftId: shift.id }, { after, limit: PAGE_SALES });
  const deleted = page.filter(
    // A sale that was deleted with its closed year still counts.
    ([, { cash, revenue = 0, saleId, createdAt }]) =>
      Math.max(cash, revenue) > 0 &&
      !account.get("sales", saleId) &&
      !wasEnteredBy({ createdAt }, store.financesClosedAt),
  );
  for (const [key, sale] of deleted) draft.set(SHIFT_TABLE, key, { ...sale, cash: 0, revenue: 0 });
  const lost = deleted.map(([, sale]) => takeBack(sale));
  if (lost.length > 0) addTaken(restaurant, shift, lost);
  const [key] = page.at(-1) ?? [""];
  return page.length < PAGE_SALES ? undefined : { key };
}

/** Counts a sale, and returns what that changes. */
function countSale(restaurant: Restaurant, shift: StoredShift, sale: PlainRecord & { id: string }): Taken[] {
  const { draft } = restaurant;
  // Counted as a payment of the guests' account. An order alone doesn't make it one: any till can name it in a sale.
  if (sale.restaurantAccountId) return [];
  const key = getSaleKey(restaurant, shift, sale.id);
  const known: Taken = draft.get<CountedSale>(SHIFT_TABLE, key) ?? { cash: 0 };
  const taken = getTakenForSale(shift, sale);
  if (taken.cash === known.cash && taken.revenue === (known.revenue ?? 0)) return [];
  const counted: CountedSale = { shiftId: shift.id, saleId: sale.id, createdAt: readText(sale, "createdAt"), ...taken };
  draft.set(SHIFT_TABLE, key, counted);
  return [taken, takeBack(known)];
}

/**
 * Returns what a sale brought in during the shift. When a sale is changed or voided, the difference goes into the drawer of
 * that moment or leaves it, whenever it was sold.
 */
function getTakenForSale({ opened, closed }: StoredShift, sale: PlainRecord): Required<Taken> {
  const isInShift = (time: string) => time >= opened.at && (!closed || time <= closed.at);
  // A till's own clock can be off by more than the time since the shift began.
  const soldAt = firstText(sale.soldAt, sale.createdAt);
  const payments = listSalePayments({ ...sale, canceledAt: firstText(sale.canceledAt, sale.updatedAt) });
  const own = payments.filter(({ change }) => isInShift(change?.changedAt ?? soldAt));
  return sumTaken(own.map(({ amount, isCash }) => ({ cash: isCash ? amount : 0, revenue: amount })));
}

import { isVoid } from "../../../src/core/rules/orderState";
import { roundTo, sum } from "../../../src/core/rules/rounding";
import { firstText } from "../../../src/core/rules/text";
import { getPaymentMethodAmount } from "../../../src/sales/records/mixedPayment";
import { addTime } from "../../chance";
import type { PlainRecord } from "../../firestore/values";
import type { FunctionCall, RunStep } from "../../functionCall";
import { readText } from "../../plainData";
import type { RowPlace } from "../../rowPages";
import type { Restaurant } from "../openRestaurant";
import { findLastShift, getSaleKey, keepShift, SHIFT_TABLE, type StoredShift } from "./storedShift";

/** Each can take two reads more. */
const PAGE_SALES = 150;
/** A device says when it sent a sale. Its clock can be wrong by a little, and the sale takes a moment to arrive. */
const OVERLAP_MS = 10 * 60_000;

interface Count {
  shiftId: string;
  /** Whatever changed before is counted. */
  from: string;
  startedAt: string;
}

/**
 * Counts what the store's tills have taken in cash without an account: they write their sales by themselves, some of them hours
 * later. Only what changed since the last time is read, and a sale that comes twice counts once.
 */
export async function countCounterCash(step: RunStep, open: (call: FunctionCall) => Restaurant): Promise<void> {
  const count = await step((call): Count | undefined => {
    const shift = findLastShift(open(call));
    if (!shift) return undefined;
    const { readTo } = getCounter(shift);
    return { shiftId: shift.id, from: addTime(readTo, -OVERLAP_MS), startedAt: call.now };
  });
  let last: RowPlace | undefined;
  do {
    const after = last;
    last = count && (await step((call) => countPage(open(call), count, after)));
  } while (last);
}

const getCounter = ({ counter, opened }: StoredShift) => counter ?? { cash: 0, readTo: opened.at };

/** The newest come first. Answers where to go on. */
function countPage(restaurant: Restaurant, { shiftId, from, startedAt }: Count, after?: RowPlace) {
  const { account, place } = restaurant;
  const shift = findLastShift(restaurant);
  // Somebody has opened the next one.
  if (shift?.id !== shiftId) return undefined;
  const page = account.findPage(
    "sales",
    { storeId: place.storeId },
    { newestBy: "updatedAt", after, limit: PAGE_SALES },
  );
  const changed = page.filter(([, sale]) => readText(sale, "updatedAt") >= from);
  const added = roundTo(sum(changed.map(([id, sale]) => countSale(restaurant, shift, { ...sale, id }))), 2);
  const isLast = changed.length < PAGE_SALES;
  const { cash, readTo } = getCounter(shift);
  if (added || isLast) {
    const counter = { cash: roundTo(cash + added, 2), readTo: isLast ? startedAt : readTo };
    keepShift(restaurant, { ...shift, counter, revision: added ? shift.revision + 1 : shift.revision });
  }
  const [key, sale] = page.at(-1) ?? ["", {}];
  return isLast ? undefined : { key, time: readText(sale, "updatedAt") };
}

/** By how much it changes what was known of the drawer. */
function countSale(restaurant: Restaurant, shift: StoredShift, sale: PlainRecord & { id: string }): number {
  const { draft } = restaurant;
  if (sale.restaurantAccountId) return 0;
  const key = getSaleKey(restaurant, shift, sale.id);
  const known = draft.get<{ cash: number }>(SHIFT_TABLE, key)?.cash ?? 0;
  const cash = getCashOfSale(restaurant, shift, sale);
  if (cash !== known) draft.set(SHIFT_TABLE, key, { cash });
  return cash - known;
}

/** What is voided leaves the drawer of that moment, whenever it was sold. */
function getCashOfSale({ account }: Restaurant, { opened, closed }: StoredShift, sale: PlainRecord): number {
  const isInShift = (time: string) => time >= opened.at && (!closed || time <= closed.at);
  const voidedAt = isVoid(sale) ? firstText(sale.canceledAt, sale.updatedAt) : "";
  const taken = Number(isInShift(readText(sale, "createdAt"))) - Number(voidedAt !== "" && isInShift(voidedAt));
  const cash = taken && taken * getPaymentMethodAmount(sale, "Efectivo");
  const orderId = cash ? readText(sale, "orderId") : "";
  // What guests paid ahead is a payment of their account.
  return orderId && account.get("orders", orderId)?.restaurantAccountId ? 0 : cash;
}

import { sum } from "../../core/rules/rounding";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { Payment } from "./payments";

/** One turn among those of the store. */
export interface Drawer {
  turn: StoreRow;
  shifts: readonly StoreRow[];
}

/** What payments brought to a turn. */
export interface TurnIncome {
  /** What it took itself, and what customers of earlier turns paid in addition. */
  cash: number;
  /** With cards, transfers and whatever else isn't in the drawer. */
  total: number;
  /** What it gave back for others. */
  refunds: number;
  /** The shop's own money that was put into it. */
  paidIn: number;
  /** What suppliers, couriers or the owner got out of it. */
  paidOut: number;
}

/** Each payment lies in one drawer, or in none. Undefined where none lies in this one. */
export function countPayments({ turn, shifts }: Drawer, payments: readonly Payment[]): TurnIncome | undefined {
  const here = payments.filter((payment) => findDrawer(payment, shifts) === turn.id);
  if (here.length === 0) return undefined;
  const sumOf = (isWanted: (payment: Payment) => boolean) => sum(here.filter(isWanted).map(({ amount }) => amount));
  const settled = sumOf(({ shiftId }) => shiftId !== turn.id);
  const paidIn = sumOf(({ isOfShop, amount }) => isOfShop === true && amount > 0);
  const paidOut = sumOf(({ isOfShop, amount }) => isOfShop === true && amount < 0);
  const taken = sumOf(({ isCash, isOfShop, shiftId }) => isCash && !isOfShop && shiftId === turn.id);
  const cash = taken + Math.max(0, settled);
  const total = cash + sumOf(({ isCash }) => !isCash);
  return { cash, total, refunds: Math.max(0, -settled), paidIn, paidOut: Math.abs(paidOut) };
}

/**
 * What is changed or given back later is settled out of the drawer that the record names, or that of whoever gives it back. Where
 * it says neither, it is that of whoever had taken it, if they have one open by then, or else that of whoever voids the sale.
 * Without any, the money came out of no drawer.
 */
function findDrawer({ shiftId, change }: Payment, shifts: readonly StoreRow[]): string {
  if (!change) return shiftId;
  if (change.shiftId) return change.shiftId;
  const at = toTimestampMs(change.changedAt);
  if (at === undefined) return shiftId;
  const turns = readTurns(shifts);
  const findTurn = (person?: string) =>
    person
      ? turns.find(({ profileId, startMs, endMs }) => profileId === person && startMs <= at && at < endMs)?.id
      : undefined;
  const first = turns.find(({ id }) => id === shiftId);
  // Written down after the count and deleted again, it was a slip, and no money moved.
  const isSlip = first !== undefined && (toTimestampMs(change.notedAt) ?? 0) >= first.endMs;
  const turnOfTaker = !first || at < first.endMs || isSlip ? shiftId : findTurn(first.profileId);
  return findTurn(change.giverId) ?? turnOfTaker ?? findTurn(change.profileId) ?? "";
}

/** A turn without a beginning has settled nothing. */
const readTurns = rememberPerRecord((shifts: readonly StoreRow[]) =>
  shifts.map(({ id, profileId, startTime, endTime }) => {
    const startMs = toTimestampMs(startTime) ?? Number.POSITIVE_INFINITY;
    return { id, profileId: toText(profileId), startMs, endMs: toTimestampMs(endTime) ?? Number.POSITIVE_INFINITY };
  }),
);

import { toNumber } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import type { FinanceRecord } from "../records/financeRecord";
import { type DrawerPayout, listOpenPayouts } from "./payouts";

/** A drawer that somebody of the store has open, or has counted since: money can have left it, or gone into it. */
export interface ReachableDrawer {
  /** Its turn, as records of money name it. */
  shiftId: string;
  /** Whose it is. */
  name: string;
  isOwn: boolean;
  /** True once it was counted. Only what happened before belongs there. */
  isCounted?: boolean;
  /** By how much that count was off; below 0, money was missing. Where it is set, `offerDrawers` asks for money that explains it. */
  difference?: number;
  /** The cash that it should hold, where this device knows it. */
  cash?: number;
  /** Set for money that has left a restaurant's drawer already. `shiftId` is then the record of that. */
  paidOut?: DrawerPayout;
}

const DAY_MS = 24 * 60 * 60_000;
/** A week's purchases are entered after the weekend, if not before. An older payout of the same amount was for another one. */
const PROPOSED_MS = 10 * DAY_MS;
/** A month's are entered early in the next one. Nobody enters what was paid for before that. */
const OFFERED_MS = 45 * DAY_MS;

const getAgeMs = ({ date }: DrawerPayout) => Date.now() - (toTimestampMs(date) ?? 0);

/** A restaurant has one drawer, which notes what leaves it. Whoever enters a purchase later says which of that was for it. */
export const listPaidDrawers = (finances: readonly FinanceRecord[]): readonly ReachableDrawer[] =>
  listOpenPayouts(finances)
    .filter((paidOut) => getAgeMs(paidOut) < OFFERED_MS)
    .map((paidOut) => ({ shiftId: paidOut.id, name: paidOut.reason, isOwn: false, paidOut }));

/** Long enough for what is written down after a weekend. */
const COUNT_CURRENT_MS = 3 * DAY_MS;

/** The last count of each person, which an owner compares with the drawer when everybody has gone. */
export function listLastCounts<Turn extends StoreRow>(shifts: readonly Turn[]): Turn[] {
  const getEndMs = ({ endTime }: StoreRow) => toTimestampMs(endTime) ?? 0;
  const sinceMs = Date.now() - COUNT_CURRENT_MS;
  const counted = shifts.filter((turn) => turn.status === "closed" && getEndMs(turn) > sinceMs);
  const inOrder = counted.sort((one, other) => getEndMs(one) - getEndMs(other));
  return [...new Map(inOrder.map((turn) => [turn.profileId, turn])).values()];
}

/**
 * One's own drawer comes first, with the cash that it should hold. What was counted lately is listed too: an owner who comes in the
 * evening still has to note what it paid and took during the day. `offerDrawers` leaves out what that doesn't concern.
 */
export function listReachableDrawers(
  shifts: readonly StoreRow[],
  profileId: string | undefined,
  ownCash?: number,
): readonly ReachableDrawer[] {
  const open = shifts.filter(({ status }) => status === "open");
  const drawers = [...open, ...listLastCounts(shifts)].map((turn): ReachableDrawer => {
    const drawer = { shiftId: turn.id, name: toText(turn.profileName) };
    if (turn.status !== "open") {
      return { ...drawer, isOwn: false, isCounted: true, difference: toNumber(turn.difference) };
    }
    const isOwn = turn.profileId === profileId;
    return { ...drawer, isOwn, ...(isOwn && { cash: ownCash }) };
  });
  return drawers.sort((one, other) => Number(other.isOwn) - Number(one.isOwn) || one.name.localeCompare(other.name));
}

export interface CashMovement {
  /** Whether the money leaves a drawer or comes into one. */
  money: "leaves" | "arrives";
  amount: number;
}

/** Of the money that moved. The rest are the few coins by which most counts are off anyway. */
const EXPLAINED_SHARE = 0.9;

/**
 * The drawers that a window offers for an amount. What an owner takes home in the evening was still there at the count. So a
 * counted drawer is only among them if its count was off by about as much: then the money had moved before, and is noted late.
 */
export function offerDrawers(
  drawers: readonly ReachableDrawer[],
  { money, amount }: CashMovement,
): readonly ReachableDrawer[] {
  const explains = (difference: number) =>
    amount > 0 && (money === "leaves" ? -difference : difference) >= amount * EXPLAINED_SHARE;
  return drawers.filter(({ difference }) => difference === undefined || explains(difference));
}

interface DrawerWish {
  /** What it has to hold. */
  amount: number;
  /** The turn that somebody has chosen, or an empty text for none. */
  chosen?: string;
  /** The one that is proposed instead of one's own. */
  proposed?: string;
}

/**
 * The turn whose drawer the money leaves or comes into; empty for none. Unless somebody says otherwise, it is one's own if it holds
 * as much. Larger amounts lie elsewhere, and whoever answers for the drawer would seem to lack them. What was paid out lately is
 * proposed for the same amount.
 */
export function findDrawerFor(drawers: readonly ReachableDrawer[], { amount, chosen, proposed }: DrawerWish): string {
  const suits = ({ isOwn, cash = amount, paidOut }: ReachableDrawer) =>
    paidOut ? paidOut.amount === amount && getAgeMs(paidOut) < PROPOSED_MS : isOwn && cash >= amount;
  const own = drawers.find(suits)?.shiftId;
  const wanted = chosen ?? proposed ?? own;
  // Its turn may end while a window is open.
  return drawers.some(({ shiftId }) => shiftId === wanted) ? (wanted ?? "") : "";
}

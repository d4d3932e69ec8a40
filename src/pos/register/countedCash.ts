import { withoutDust } from "../../core/rules/recordAmounts";
import { clamp, sum } from "../../core/rules/rounding";
import type { StoreRow } from "../../core/rules/storeRow";
import { toTimestampMs } from "../../core/rules/timestamps";
import { buildFinanceWalletMovement } from "../../finance/wallets/financeMovements";
import { cashWallet } from "../../finance/wallets/paymentWallets";
import { getClosingMs, getSuggestedBase } from "./cashTurns";

/*
 * Whoever opens a drawer finds what was counted there last. Where people share one, that is a colleague's count, so each turn notes
 * with which one it began. What the owner notes later may have been in that drawer, or in a purse at home: anything between the count
 * and what those notes leave of it is right.
 */

/** Cash that was counted longer ago, and with which nobody has begun, isn't in a drawer any more. */
export const COUNT_KEPT_MS = 31 * 24 * 60 * 60_000;

export interface LeftCash {
  /** The count with which the turn begins. */
  count: StoreRow;
  /** What was taken out of the store's cash since (below 0), or brought. */
  moved: number;
  /** Of the amounts that may be there, the one nearest to what somebody has found. */
  expected: number;
}

/** All that tells of the cash in a store's drawers. */
interface CashTraces {
  /** Who opens a drawer. */
  profileId: string;
  turns: readonly StoreRow[];
  finances: readonly StoreRow[];
}

/** The turn that a profile has counted last. */
export const findLastClose = (turns: readonly StoreRow[], profileId: string): StoreRow | undefined =>
  sortByTime(turns.filter((turn) => turn.status === "closed" && turn.profileId === profileId)).at(-1);

/** The cash that explains what somebody has found, or else the likeliest. Nothing is known of it on their first day. */
export function findLeftCash({ profileId, turns, finances }: CashTraces, found?: number): LeftCash | undefined {
  const left = listLeftCounts(turns, profileId).map((count) => {
    const counted = getSuggestedBase(count);
    const notes = listMovedSince(count, finances);
    const moved = withoutDust(sum(notes));
    // What was brought may lie here, and what was taken may have come out of the purse.
    const most = withoutDust(counted + sum(notes.filter((amount) => amount > 0)));
    const expected = clamp(found ?? counted, withoutDust(counted + Math.min(0, moved)), most);
    return { count, moved, expected };
  });
  return left.find(({ expected }) => expected === found) ?? left[0];
}

/** Whether another count explains more than was expected: that cash was put there too, or this is that drawer. */
export function isOthersCash(found: number, { count, moved, expected }: LeftCash, turns: readonly StoreRow[]): boolean {
  const begunAtMs = toTimestampMs(count.startTime) ?? 0;
  const more = withoutDust(found - expected);
  return turns.some((turn) => {
    const counted = getSuggestedBase(turn);
    const isLeftOfIt = (amount: number) => amount <= counted && amount >= counted + Math.min(0, moved);
    return turn.id !== count.id && getClosingMs(turn) > begunAtMs && (isLeftOfIt(found) || isLeftOfIt(more));
  });
}

/** The counts with which nobody has begun. First comes what colleagues have left of the profile's own, then the latest. */
function listLeftCounts(turns: readonly StoreRow[], profileId: string): StoreRow[] {
  const sorted = sortByTime(listTurnsAtDrawers(turns));
  const own = findLastClose(sorted, profileId);
  if (!own) return [];
  const last = sorted.reduce((count, turn) => (hasBegunWith(turn, count) ? turn : count), own);
  const recent = sorted.filter((turn) => getClosingMs(turn) > getClosingMs(last) - COUNT_KEPT_MS);
  // Whoever began with nothing may have sold elsewhere. Then the cash that was counted before is still there.
  const begun = recent.filter((turn) => turn.id !== last.id || hasBegunWithCash(turn));
  const isLeft = (count: StoreRow) => getSuggestedBase(count) > 0 && !begun.some((turn) => hasBegunWith(turn, count));
  const others = recent.filter((count) => count.id !== last.id && isLeft(count)).reverse();
  // While a colleague sells from that drawer, they open another one.
  return last.status === "closed" ? [last, ...others] : others;
}

/**
 * An owner can begin with nothing although cash was counted. If the cashier begins with that cash, the owner only charges on the
 * phone beside the drawer. If nobody does, they have taken it home, and what they count in the evening is in the drawer.
 */
function listTurnsAtDrawers(turns: readonly StoreRow[]): StoreRow[] {
  const begunWith = new Set(turns.filter(hasBegunWithCash).map(({ previousTurnId }) => previousTurnId));
  return turns.filter(
    (turn) => hasBegunWithCash(turn) || (Number(turn.actualCash) > 0 && !begunWith.has(turn.previousTurnId)),
  );
}

/** Or with nothing where the drawer was empty, or with an approval. */
const hasBegunWithCash = ({ baseAmount, baseDifference, authorizationLogId }: StoreRow): boolean =>
  Number(baseAmount) > 0 || !Number(baseDifference) || Boolean(authorizationLogId);

/** Older versions note amounts only, and so does whoever begins for the first time. */
function hasBegunWith({ previousTurnId, baseAmount, startTime }: StoreRow, count: StoreRow): boolean {
  if (previousTurnId) return previousTurnId === count.id;
  const isSameAmount = Number(baseAmount) > 0 && Number(baseAmount) === getSuggestedBase(count);
  return isSameAmount && (toTimestampMs(startTime) ?? 0) > getClosingMs(count);
}

/** What the finances say about the store's cash since the count. What an approval has noted goes with that approval. */
function listMovedSince(count: StoreRow, finances: readonly StoreRow[]): number[] {
  const countedAtMs = getClosingMs(count);
  return finances.map((finance) => {
    const isLater = (toTimestampMs(finance.createdAt || finance.date) ?? 0) > countedAtMs;
    if (!isLater || finance.shiftId || finance.authorizationLogId) return 0;
    const movement = buildFinanceWalletMovement(finance);
    if (movement?.walletId !== cashWallet.id) return 0;
    return movement.direction === "credit" ? movement.amount : -movement.amount;
  });
}

const sortByTime = (turns: readonly StoreRow[]) =>
  turns.toSorted((one, other) => getClosingMs(one) - getClosingMs(other));

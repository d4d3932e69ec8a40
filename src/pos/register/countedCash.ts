import type { StoreRow } from "../../core/rules/storeRow";
import { toTimestampMs } from "../../core/rules/timestamps";
import { getClosingMs, getSuggestedBase } from "./cashTurns";

/*
 * Whoever opens a drawer finds what was counted there last. Where two people share one, that is the other's count, and
 * somebody has begun with their own since. So each turn notes with which count it began.
 */

/** Cash that was counted longer ago, and with which nobody has begun, isn't in a drawer any more. */
export const COUNT_KEPT_MS = 31 * 24 * 60 * 60_000;

/** The turn that a profile has counted last. */
export const findLastClose = (turns: readonly StoreRow[], profileId: string): StoreRow | undefined =>
  sortByTime(turns.filter((turn) => turn.status === "closed" && turn.profileId === profileId)).at(-1);

/** The turn in which a profile has had a drawer last. */
export const findLastCount = (turns: readonly StoreRow[], profileId: string): StoreRow | undefined =>
  findLastClose(turns.filter(hasDrawer), profileId);

/**
 * An owner who only charges transfers, beside the cashier's drawer, opens a turn with nothing although cash was counted, and closes
 * it with nothing. A cashier does that where the drawer is empty, or with an approval.
 */
const hasDrawer = (turn: StoreRow): boolean =>
  hasHeldCash(turn) || !Number(turn.baseDifference) || Boolean(turn.authorizationLogId);

const hasHeldCash = (turn: StoreRow): boolean => Number(turn.baseAmount) > 0 || Number(turn.actualCash) > 0;

/**
 * The counts that may be in the drawer which somebody opens, the likeliest first. It takes the store's turns since
 * `COUNT_KEPT_MS` before their own last count.
 */
export function listLeftCounts(ownClose: StoreRow, turns: readonly StoreRow[]): StoreRow[] {
  const closedAtMs = getClosingMs(ownClose);
  const later = turns.filter((turn) => getClosingMs(turn) > closedAtMs && hasDrawer(turn));
  const followers: StoreRow[] = [];
  for (const turn of sortByTime(later)) if (hasBegunWith(turn, followers.at(-1) ?? ownClose)) followers.push(turn);
  const [first] = followers;
  if (!first) return [ownClose];
  // What became of their own cash comes first. While a colleague sells from that drawer, they open another one.
  const sameDrawer = followers.slice(-1).filter(({ status }) => status === "closed");
  // Somebody who had left another amount, and found this one, has most likely taken over the drawer. But two drawers can
  // hold the same.
  const isGuess = Number(first.baseDifference) !== 0;
  return [...sameDrawer, ...listUntouchedCounts(turns), ...(isGuess ? [ownClose] : [])];
}

/** The counts with which nobody has begun since, the latest first. */
export function listUntouchedCounts(turns: readonly StoreRow[]): StoreRow[] {
  const latestMs = turns.reduce((latest, turn) => Math.max(latest, getClosingMs(turn)), 0);
  const recent = turns.filter((turn) => getClosingMs(turn) > latestMs - COUNT_KEPT_MS);
  const isUntouched = (count: StoreRow) => !recent.some((turn) => hasDrawer(turn) && hasBegunWith(turn, count));
  return sortByTime(recent.filter((turn) => getSuggestedBase(turn) > 0 && isUntouched(turn))).reverse();
}

/** The counts of the last evening with which nobody has begun, the latest first. Each was made after the latest one's turn began. */
export function listCountsOfEvening(turns: readonly StoreRow[]): StoreRow[] {
  const counts = listUntouchedCounts(turns);
  const begunAtMs = toTimestampMs(counts[0]?.startTime) ?? 0;
  return counts.filter((count) => getClosingMs(count) > begunAtMs);
}

/** Whether no other cash was counted since the turn began. Of several drawers, nobody knows from which one money has gone home. */
export function isOnlyDrawer(count: StoreRow, turns: readonly StoreRow[]): boolean {
  const begunAtMs = toTimestampMs(count.startTime) ?? 0;
  const others = turns.filter((turn) => turn !== count && turn.status === "closed" && hasHeldCash(turn));
  return others.every((turn) => getClosingMs(turn) <= begunAtMs);
}

function hasBegunWith(turn: StoreRow, count: StoreRow): boolean {
  const { previousTurnId, baseAmount, expectedOpeningBase, startTime } = turn;
  if (previousTurnId !== undefined) return previousTurnId === count.id;
  // Older versions note amounts only. Whoever began with what they had left themselves has stayed at their drawer.
  const isSameAmount = Number(baseAmount) > 0 && Number(baseAmount) === getSuggestedBase(count);
  if (!isSameAmount || (baseAmount === expectedOpeningBase && turn.profileId !== count.profileId)) return false;
  return (toTimestampMs(startTime) ?? 0) > getClosingMs(count);
}

const sortByTime = (turns: readonly StoreRow[]) =>
  turns.toSorted((one, other) => getClosingMs(one) - getClosingMs(other));

import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";

/** A drawer that somebody of the store has open: money can be paid out of it, or go into it. */
export interface ReachableDrawer {
  /** Its turn, as records of money name it. */
  shiftId: string;
  /** Whose it is. */
  name: string;
  isOwn: boolean;
  /** The cash that it should hold, where this device knows it. */
  cash?: number;
}

/** One's own drawer comes first. `countCash` tells what it should hold, and is asked for no other. */
export function listReachableDrawers(
  shifts: readonly StoreRow[],
  profileId: string | undefined,
  countCash: (turn: StoreRow) => number | undefined,
): readonly ReachableDrawer[] {
  const drawers = shifts
    .filter(({ status }) => status === "open")
    .map((turn): ReachableDrawer => {
      const isOwn = turn.profileId === profileId;
      return { shiftId: turn.id, name: toText(turn.profileName), isOwn, ...(isOwn && { cash: countCash(turn) }) };
    });
  return drawers.sort((one, other) => Number(other.isOwn) - Number(one.isOwn) || one.name.localeCompare(other.name));
}

/**
 * The drawer that money leaves or comes into unless somebody says otherwise: one's own, if it holds as much. Larger amounts
 * lie elsewhere, and whoever answers for the drawer would seem to lack them. Empty without one.
 */
export const findLikelyDrawer = (drawers: readonly ReachableDrawer[], amount: number): string =>
  drawers.find(({ isOwn, cash = amount }) => isOwn && cash >= amount)?.shiftId ?? "";

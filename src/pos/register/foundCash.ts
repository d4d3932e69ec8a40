import { withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import type { StoreRow } from "../../core/rules/storeRow";
import { toTimestampMs } from "../../core/rules/timestamps";
import { buildFinanceWalletMovement } from "../../finance/wallets/financeMovements";
import { cashWallet } from "../../finance/wallets/paymentWallets";
import { getClosingMs, getSuggestedBase } from "./cashTurns";
import { isOnlyDrawer, listCountsOfEvening, listLeftCounts, listUntouchedCounts } from "./countedCash";

/*
 * In the morning, a drawer seldom holds what was counted in the evening: the owner has taken money home, or brought change.
 * The finances know of it, but not always from which drawer, and some of it is noted late. So the screen suggests the likeliest
 * amount, and whoever finds another one is asked only where nothing explains it.
 */

export interface FoundCash {
  /** The count with which the turn begins; none for somebody's first turn. */
  count: StoreRow | undefined;
  /** What should be in the drawer. */
  expected: number;
}

/** All that tells of the cash in a store's drawers. */
interface CashTraces {
  /** The last count of whoever opens the drawer; none on their first day. */
  ownCount: StoreRow | undefined;
  turns: readonly StoreRow[];
  finances: readonly StoreRow[];
}

/** What the drawer should hold, before anybody has looked. */
export function suggestCash({ ownCount, turns, finances }: CashTraces): FoundCash {
  const [count] = ownCount ? listLeftCounts(ownCount, turns) : [];
  if (!count) return { count, expected: 0 };
  const counted = getSuggestedBase(count);
  const left = withoutDust(counted + sum(listMovedSince(count, finances)));
  return { count, expected: left >= 0 && isOnlyDrawer(count, turns) ? left : counted };
}

/** Finds where the cash comes from that somebody says is there. If nothing explains it, the likeliest count is expected. */
export function explainCash(found: number, { ownCount, turns, finances }: CashTraces): FoundCash {
  const isFound = (count: StoreRow) => getSuggestedBase(count) === found;
  const leftCounts = ownCount ? listLeftCounts(ownCount, turns) : [];
  const [likeliest] = leftCounts;
  const source =
    likeliest && isLeftOf(likeliest, found, finances)
      ? likeliest
      : (leftCounts.find(isFound) ?? findPutTogether(found, turns, finances));
  return {
    // Whoever's own cash is in another drawer has still taken over this one.
    count: source ?? listUntouchedCounts(turns).find(isFound) ?? likeliest,
    expected: source && ownCount ? found : getSuggestedBase(likeliest),
  };
}

/**
 * Some of what was taken may have been in another drawer, or gone before the count. What was brought is there in any case: else
 * somebody could keep it, and begin with what was there without it.
 */
function isLeftOf(count: StoreRow, found: number, finances: readonly StoreRow[]): boolean {
  const moved = listMovedSince(count, finances);
  const taken = moved.filter((amount) => amount < 0);
  const full = getSuggestedBase(count) + sum(moved.filter((amount) => amount > 0));
  return [0, ...taken, sum(taken)].some((amount) => withoutDust(full + amount - found) === 0);
}

/** Cash that the owner took in at a phone goes into the one drawer in the evening. That is the one with the most cash. */
function findPutTogether(found: number, turns: readonly StoreRow[], finances: readonly StoreRow[]) {
  const counts = listCountsOfEvening(turns);
  const [last, other] = counts;
  if (!last || !other) return undefined;
  const left = sum([...counts.map(getSuggestedBase), ...listMovedSince(last, finances)]);
  const [largest] = counts.toSorted((one, next) => getSuggestedBase(next) - getSuggestedBase(one));
  return withoutDust(left - found) === 0 ? largest : undefined;
}

/** What was taken out of the store's cash since the count (below 0), or brought. What an approval has noted goes with that approval. */
function listMovedSince(count: StoreRow, finances: readonly StoreRow[]): number[] {
  const countedAtMs = getClosingMs(count);
  return finances.flatMap((finance) => {
    const isLater = (toTimestampMs(finance.createdAt || finance.date) ?? 0) > countedAtMs;
    if (!isLater || finance.shiftId || finance.authorizationLogId) return [];
    const movement = buildFinanceWalletMovement(finance);
    if (movement?.walletId !== cashWallet.id) return [];
    return [movement.direction === "credit" ? movement.amount : -movement.amount];
  });
}

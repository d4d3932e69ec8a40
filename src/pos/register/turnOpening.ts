import { getCloudTime } from "../../core/backend/cloudTime";
import { parseAmount } from "../../core/rules/money";
import { withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import type { StoreRow } from "../../core/rules/storeRow";
import { toTimestampMs } from "../../core/rules/timestamps";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { buildFinanceWalletMovement } from "../../finance/wallets/financeMovements";
import { cashWallet } from "../../finance/wallets/paymentWallets";
import { mayApproveDiscounts } from "../sale/posDerived";
import type { PosShell } from "../sale/posShell";
import { getClosingMs, getSuggestedBase, type ShiftRecord } from "./cashTurns";
import { findLastClose, findLastCount, isOnlyDrawer, listLeftCounts, listUntouchedCounts } from "./countedCash";
import { getTimeAfter } from "./registerCloud";

/** What is needed to open the till with this base. Another amount than was left there needs an approval. */
export interface TurnOpening {
  /** The profile's own last count. */
  ownClose: StoreRow | undefined;
  /** The last count in the drawer, which may be a colleague's. */
  lastClose: StoreRow | undefined;
  suggestedBase: number;
  base: number;
  /** The next turn's. */
  turnId: string;
  /** All requests about this base, whatever the answers. */
  requests: AuthorizationLog[];
  approval: AuthorizationLog | undefined;
  isApprovalPending: boolean;
  needsApproval: boolean;
}

type OpeningShell = Pick<PosShell, "data" | "settings">;

export function planTurnOpening(shell: OpeningShell, typedBase: string): TurnOpening {
  const { data, settings } = shell;
  const profileId = settings.selectedProfile?.id ?? "";
  const turns = listTurns(shell);
  const base = parseAmount(typedBase);
  const ownClose = findLastClose(turns, profileId);
  const ownCount = findLastCount(turns, profileId);
  const leftCounts = ownCount ? listLeftCounts(ownCount, turns) : [];
  const lastClose = leftCounts.find((count) => getSuggestedBase(count) === base) ?? leftCounts[0];
  const counted = getSuggestedBase(lastClose);
  const moved = lastClose ? listMovedSince(lastClose, data.storeFinances) : [];
  const isNoted = [...moved, sum(moved)].some((amount) => withoutDust(counted + amount - base) === 0);
  const expected = isNoted ? base : counted;
  const suggestedBase = typedBase.trim() ? expected : suggestBase(lastClose, moved, turns);
  const turnId = getNextTurnId({ storeId: settings.activeStoreId, profileId }, ownClose);
  const asked = data.authorizationLogs.filter(
    (log) =>
      log.type === "cash_base_difference" &&
      log.storeId === settings.activeStoreId &&
      log.profileId === profileId &&
      Number(log.expectedBase) === getSuggestedBase(ownClose),
  );
  const requests = asked.filter((log) => Number(log.requestedBase) === base);
  const approval = requests.find(isUsable);
  // The finances say by now that the rest was taken out of the drawer. Whoever has found it there after all asks once more,
  // and that answer puts it back.
  const isTakenOut = asked.some(
    (log) => log.turnId === turnId && isUsable(log) && Number(log.requestedBase) < suggestedBase,
  );
  const isOther = base !== suggestedBase || isTakenOut;
  return {
    ownClose,
    lastClose,
    suggestedBase,
    base,
    turnId,
    requests,
    approval,
    isApprovalPending: requests.some(({ status }) => status === "pending"),
    needsApproval: !mayApproveDiscounts(settings) && ownClose === ownCount && suggestedBase > 0 && isOther && !approval,
  };
}

/** What the drawer should hold: the count, and what has gone out or come in since. */
function suggestBase(count: StoreRow | undefined, moved: readonly number[], turns: readonly StoreRow[]): number {
  const counted = getSuggestedBase(count);
  const left = withoutDust(counted + sum(moved));
  return count && left >= 0 && isOnlyDrawer(count, turns) ? left : counted;
}

/**
 * What the finances say about the drawer's cash since the count: the owner has taken money home, or brought change. That may be
 * noted as one movement, or as several. What an approval has noted goes with that approval.
 */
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

/** Named after the profile's close before it: of two devices that open the same turn, only the first one does. */
export const getNextTurnId = (
  { storeId, profileId }: { storeId: string; profileId: string },
  ownClose: StoreRow | undefined,
): string => [storeId, profileId, ownClose ? getClosingMs(ownClose).toString(36) : "first"].join("-");

const isUsable = ({ status, consumedAt }: AuthorizationLog): boolean => status === "approved" && !consumedAt;

export function buildTurn({ data, settings }: OpeningShell, opening: TurnOpening): ShiftRecord {
  const { activeStoreId, selectedProfile } = settings;
  const { turnId, base, suggestedBase, approval, ownClose, lastClose } = opening;
  const closings = [ownClose, lastClose].map((turn) => (turn ? getClosingMs(turn) : 0));
  return {
    id: turnId,
    storeId: activeStoreId,
    profileId: selectedProfile?.id ?? "",
    profileName: selectedProfile?.name ?? "",
    startTime: getTimeAfter(Math.max(...closings)),
    baseAmount: base,
    expectedOpeningBase: suggestedBase,
    previousTurnId: (findTakenOver({ data, settings }, opening) ?? lastClose)?.id ?? "",
    baseDifference: withoutDust(base - suggestedBase),
    authorizationLogId: approval?.id ?? "",
    status: "open",
    updatedAt: getCloudTime(),
  };
}

/**
 * Whoever finds another amount than they had left has taken over a colleague's drawer, if it is just what was counted there. Or it
 * is what the owner left of all that was counted on that evening: cash that came in at a phone lies in the one drawer, too.
 */
function findTakenOver({ data, settings }: OpeningShell, { base, suggestedBase }: TurnOpening): StoreRow | undefined {
  if (base === suggestedBase) return undefined;
  const counts = listUntouchedCounts(listTurns({ data, settings }));
  const [last] = counts;
  const same = counts.find((count) => getSuggestedBase(count) === base);
  if (same || !last) return same;
  const begunAtMs = toTimestampMs(last.startTime) ?? 0;
  const ofEvening = counts.filter((count) => getClosingMs(count) > begunAtMs);
  const left = sum([...ofEvening.map(getSuggestedBase), ...listMovedSince(last, data.storeFinances)]);
  const isColleague = ({ profileId }: StoreRow) => profileId !== settings.selectedProfile?.id;
  return withoutDust(left - base) === 0 ? ofEvening.find(isColleague) : undefined;
}

const listTurns = ({ data, settings }: OpeningShell): StoreRow[] =>
  data.shifts.filter(({ storeId }) => storeId === settings.activeStoreId);

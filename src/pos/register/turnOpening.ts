import { getCloudTime } from "../../core/backend/cloudTime";
import { parseAmount } from "../../core/rules/money";
import { withoutDust } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { mayApproveDiscounts } from "../sale/posDerived";
import type { PosShell } from "../sale/posShell";
import { getClosingMs, getSuggestedBase, type ShiftRecord } from "./cashTurns";
import { findLastClose, findLeftCash, isOthersCash } from "./countedCash";
import { getTimeAfter } from "./registerCloud";

/** What is needed to open the till with this base. Another amount than was left there needs an approval. */
export interface TurnOpening {
  /** The profile's own last count. */
  ownClose: StoreRow | undefined;
  /** The last count in the drawer, with which the turn begins. It may be a colleague's. */
  lastClose: StoreRow | undefined;
  /** What was taken out of the store's cash since (below 0), or brought. */
  moved: number;
  /** What was counted, until somebody types what there is: then the nearest amount that needs no approval. */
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
  const turns = data.shifts.filter(({ storeId }) => storeId === settings.activeStoreId);
  const base = parseAmount(typedBase);
  const ownClose = findLastClose(turns, profileId);
  const found = typedBase.trim() ? base : undefined;
  const left = findLeftCash({ profileId, turns, finances: data.storeFinances }, found);
  const { count: lastClose, moved = 0, expected: suggestedBase = 0 } = left ?? {};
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
  const isTooMuch = left !== undefined && base > suggestedBase && !isOthersCash(base, left, turns);
  const isOther = base < suggestedBase || isTooMuch || isTakenOut;
  return {
    ownClose,
    lastClose,
    moved,
    suggestedBase,
    base,
    turnId,
    requests,
    approval,
    isApprovalPending: requests.some(({ status }) => status === "pending"),
    needsApproval: !mayApproveDiscounts(settings) && suggestedBase > 0 && isOther && !approval,
  };
}

/** Named after the profile's close before it: of two devices that open the same turn, only the first one does. */
export const getNextTurnId = (
  { storeId, profileId }: { storeId: string; profileId: string },
  ownClose: StoreRow | undefined,
): string => [storeId, profileId, ownClose ? getClosingMs(ownClose).toString(36) : "first"].join("-");

const isUsable = ({ status, consumedAt }: AuthorizationLog): boolean => status === "approved" && !consumedAt;

export function buildTurn({ settings }: Pick<PosShell, "settings">, opening: TurnOpening): ShiftRecord {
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
    previousTurnId: lastClose?.id ?? "",
    baseDifference: withoutDust(base - suggestedBase),
    authorizationLogId: approval?.id ?? "",
    status: "open",
    updatedAt: getCloudTime(),
  };
}

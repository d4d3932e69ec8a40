import { parseAmount } from "../../core/rules/money";
import type { StoreRow } from "../../core/rules/storeRow";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { mayApproveDiscounts } from "../sale/posDerived";
import type { PosShell } from "../sale/posShell";
import { findLastClose, getClosingMs, getSuggestedBase } from "./cashTurns";

/** What is needed to open the till with this base. Another amount than was left there needs an approval. */
export interface TurnOpening {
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

export function planTurnOpening(shell: Pick<PosShell, "data" | "settings">, typedBase: string): TurnOpening {
  const { data, settings } = shell;
  const profileId = settings.selectedProfile?.id ?? "";
  const lastClose = findLastClose(shell);
  const suggestedBase = getSuggestedBase(lastClose);
  const base = parseAmount(typedBase);
  // Named after the close before it: of two devices that open the same turn, only the first one does.
  const turnId = [settings.activeStoreId, profileId, lastClose ? getClosingMs(lastClose).toString(36) : "first"].join(
    "-",
  );
  const asked = data.authorizationLogs.filter(
    (log) =>
      log.type === "cash_base_difference" &&
      log.storeId === settings.activeStoreId &&
      log.profileId === profileId &&
      Number(log.expectedBase) === suggestedBase,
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
    lastClose,
    suggestedBase,
    base,
    turnId,
    requests,
    approval,
    isApprovalPending: requests.some(({ status }) => status === "pending"),
    needsApproval: !mayApproveDiscounts(settings) && suggestedBase > 0 && isOther && !approval,
  };
}

const isUsable = ({ status, consumedAt }: AuthorizationLog): boolean => status === "approved" && !consumedAt;

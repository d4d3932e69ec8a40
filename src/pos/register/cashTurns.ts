import type { StoreRow } from "../../core/rules/storeRow";
import { toTimestampMs } from "../../core/rules/timestamps";
import type { ClosedTurnSales } from "../../finance/yearClose/turnSales";
import type { PosSettings, PosShell } from "../sale/posShell";

/** One turn of a profile at the till: from the cash that it begins with to the cash that is counted at its end. */
export interface ShiftRecord {
  id: string;
  storeId: string;
  profileId: string;
  profileName: string;
  startTime: string;
  baseAmount: number;
  /** What should have been in the drawer: of the amounts that may be left of its last count, the nearest to the base. */
  expectedOpeningBase: number;
  /** The shift of that count, which may be a colleague's; empty without one. Older versions don't note it. */
  previousTurnId?: string;
  baseDifference: number;
  /** The approval of another base; empty without one. */
  authorizationLogId: string;
  status: "open" | "closed";
  /** What the shift had sold when the year's books were closed. */
  closedYearSales?: ClosedTurnSales;
  updatedAt: string;
  endTime?: string;
  expectedCash?: number;
  actualCash?: number;
  difference?: number;
  cashSales?: number;
  /** Paid in cash for goods that were still to be made, or on store credit. */
  cashAdvances?: number;
  /** Given back for what earlier turns of the drawer had sold. */
  cashRefunds?: number;
  /** Everything that wasn't paid in cash. */
  cardSales?: number;
}

/** What is sold without a turn names this one, and so does money that comes out of no open drawer. */
export const NO_TURN = "general";

/** What a turn's count adds to it, and all that its cashier ever changes. */
export const CLOSING_FIELDS: readonly string[] = [
  "status",
  "endTime",
  "expectedCash",
  "actualCash",
  "difference",
  "cashSales",
  "cashAdvances",
  "cashRefunds",
  "cardSales",
] satisfies (keyof ShiftRecord)[];

export interface RegisterShell {
  data: Pick<PosShell["data"], "shifts">;
  settings: Pick<PosSettings, "cashierMode" | "sellerMode" | "activeStoreId" | "selectedProfile">;
}

/** Whether the profile needs a shift. Somebody who sells for a cashier takes no money. */
export const needsCashTurn = ({ cashierMode, sellerMode }: Pick<PosSettings, "cashierMode" | "sellerMode">) =>
  cashierMode && !sellerMode;

/** The turn in which the profile sells; none where it needs none. */
export function findOpenTurn(shell: RegisterShell): StoreRow | undefined {
  if (!needsCashTurn(shell.settings)) return undefined;
  return shell.data.shifts.find((turn) => turn.status === "open" && isOwnTurn(turn, shell.settings));
}

/** The cash at the last count, as a suggestion. */
export const getSuggestedBase = (lastClose: StoreRow | undefined): number =>
  Number(lastClose?.actualCash ?? lastClose?.expectedCash) || 0;

/** When it was counted, or began while it is open. A turn whose time can't be read is the oldest. */
export const getClosingMs = ({ endTime, startTime }: StoreRow): number => toTimestampMs(endTime || startTime) ?? 0;

const isOwnTurn = ({ storeId, profileId }: StoreRow, { activeStoreId, selectedProfile }: RegisterShell["settings"]) =>
  storeId === activeStoreId && profileId === selectedProfile?.id;

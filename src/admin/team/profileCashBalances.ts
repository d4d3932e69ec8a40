import { getTurnCash, type TurnRecords } from "../../pos/register/turnCash";

interface ShiftRecord {
  id: string;
  profileId?: unknown;
  status?: unknown;
  baseAmount?: unknown;
}

/** What each open till should hold, by its profile. */
export function getProfileCashBalances(shifts: readonly ShiftRecord[], records: TurnRecords): Map<string, number> {
  const open = shifts.filter(({ status }) => status === "open");
  return new Map(open.map((shift) => [String(shift.profileId), getTurnCash(shift, records).expectedCash]));
}

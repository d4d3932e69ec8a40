import { toText } from "../../core/rules/text";
import { getTurnCash, type TurnRecords } from "../../pos/register/turnCash";

interface ShiftRecord {
  id: string;
  profileId?: unknown;
  status?: unknown;
  baseAmount?: unknown;
}

/** Returns the cash that the drawer of each open shift should contain, by the profile's id. */
export function getProfileCashBalances(
  shifts: readonly ShiftRecord[],
  sold: Omit<TurnRecords, "shifts">,
): Map<string, number> {
  const records = { ...sold, shifts: shifts as TurnRecords["shifts"] };
  const open = shifts.filter(({ status }) => status === "open");
  return new Map(open.map((shift) => [toText(shift.profileId), getTurnCash(shift, records).expectedCash]));
}

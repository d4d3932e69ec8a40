import { withoutDust } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { getTurnCash, type TurnRecords } from "../../pos/register/turnCash";

interface ShiftRecord {
  id: string;
  profileId?: unknown;
  status?: unknown;
  baseAmount?: unknown;
}

/**
 * Returns the cash that the drawers of each profile's open shifts should contain, by the profile's id. A second shift, which
 * no screen opens, doesn't hide the first.
 */
export function getProfileCashBalances(
  shifts: readonly ShiftRecord[],
  sold: Omit<TurnRecords, "shifts">,
): Map<string, number> {
  const records = { ...sold, shifts: shifts as TurnRecords["shifts"] };
  const balances = new Map<string, number>();
  for (const shift of shifts) {
    if (shift.status !== "open") continue;
    const profileId = toText(shift.profileId);
    balances.set(profileId, withoutDust((balances.get(profileId) ?? 0) + getTurnCash(shift, records).expectedCash));
  }
  return balances;
}

import { formatDateAndTime } from "../../core/rules/dateTexts";
import { formatMoney, isNothingShown } from "../../core/rules/money";
import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { listLastCounts } from "../../finance/drawer/reachableDrawers";
import { getTurnCash, type TurnRecords } from "../../finance/drawer/turnCash";
import { hadArrivedBy } from "../../finance/yearClose/turnSales";

interface ShiftRecord {
  id: string;
  profileId?: unknown;
  profileName?: unknown;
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
  for (const shift of records.shifts) {
    if (shift.status !== "open") continue;
    const profileId = toText(shift.profileId);
    balances.set(profileId, withoutDust((balances.get(profileId) ?? 0) + getTurnCash(shift, records).expectedCash));
  }
  return balances;
}

/**
 * Says what each person has counted last, by their id, and by how much it was off. That is worked out anew: somebody may have
 * noted since what the drawer had paid or taken. Of counts from before the year's books were closed, the sales are gone.
 */
export function describeLastCounts(
  shifts: readonly ShiftRecord[],
  sold: Omit<TurnRecords, "shifts">,
  booksClosedAt?: unknown,
): Map<string, string> {
  const records = { ...sold, shifts: shifts as TurnRecords["shifts"] };
  const current = listLastCounts(records.shifts).filter((turn) => !hadArrivedBy(turn, booksClosedAt));
  const counts = current.map((turn): [string, string] => {
    const counted = toAmount(turn.actualCash);
    const difference = withoutDust(counted - getTurnCash(turn, records).expectedCash);
    const amount = Math.abs(difference);
    const result = isNothingShown(amount)
      ? "cuadró"
      : `${difference < 0 ? "faltaron" : "sobraron"} ${formatMoney(amount)}`;
    const when = formatDateAndTime(turn.endTime);
    return [toText(turn.profileId), `Último cierre, ${when}: contó ${formatMoney(counted)}, ${result}`];
  });
  return new Map(counts);
}

/** Somebody with an open shift here whose profile isn't on the list: it belongs to another store, or was deleted. */
export interface DrawerGuest {
  id: string;
  name: string;
  job: string;
}

/**
 * Lists them by the name that the shift has: nobody else can tell whose drawer it is. Only the owner's devices know the whole
 * team: on others it may well be somebody who works here.
 */
export function listDrawerGuests(
  shifts: readonly ShiftRecord[],
  profiles: readonly { id: string }[],
  isTeamKnown: boolean,
): DrawerGuest[] {
  const job = isTeamKnown ? "Caja abierta, sin perfil en esta tienda" : "Caja abierta";
  const guests = shifts
    .filter(({ status, profileId }) => status === "open" && !profiles.some(({ id }) => id === profileId))
    .map(({ profileId, profileName }) => ({ id: toText(profileId), name: toText(profileName) || "Sin nombre", job }));
  return [...new Map(guests.map((guest) => [guest.id, guest])).values()];
}

import type { StoreRow } from "../../core/rules/storeRow";
import type { Payment } from "../../finance/drawer/payments";
import { mayApproveDiscounts } from "../sale/posDerived";
import { findOpenTurn, needsCashTurn, type RegisterShell } from "./cashTurns";

/** Whose drawer settles what is voided or changed. */
export interface GivingDrawer {
  /** The turn that the record names; empty where whoever does it has no drawer open. */
  giverId: string;
  /** The open turns among which somebody has to choose; none where it is clear. */
  choices: readonly StoreRow[];
}

/**
 * Whoever voids or changes something hands the money over, out of the drawer that they have open. Administrators mostly correct
 * what a colleague got wrong, whose drawer follows if it is open.
 */
export function findGivingDrawer(shell: RegisterShell, payments: readonly Payment[]): GivingDrawer {
  const own = findOpenTurn(shell);
  if (!own) return { giverId: "", choices: listDrawersOfOthers(shell, payments) };
  const takers = findOpenTakers(payments, shell.data.shifts).filter(({ storeId }) => storeId === own.storeId);
  const [colleague, ...others] = takers.filter(({ id }) => id !== own.id);
  if (!colleague) return { giverId: own.id, choices: [] };
  const isCorrection = mayApproveDiscounts(shell.settings) && !takers.includes(own);
  return { giverId: isCorrection ? colleague.id : own.id, choices: [own, colleague, ...others] };
}

/**
 * The open turns out of which an administrator without a drawer can give back cash. Where whoever took it is at the till again, it
 * comes out of that one, and nobody is asked.
 */
function listDrawersOfOthers({ data, settings }: RegisterShell, payments: readonly Payment[]): readonly StoreRow[] {
  if (!needsCashTurn(settings) || !mayApproveDiscounts(settings)) return [];
  const open = data.shifts.filter(({ status, storeId }) => status === "open" && storeId === settings.activeStoreId);
  const people = listTakers(payments, data.shifts);
  return people.length === 0 || open.some(({ profileId }) => people.includes(profileId)) ? [] : open;
}

/** The open turns of those who took the cash, in whatever turn. */
function findOpenTakers(payments: readonly Payment[], shifts: readonly StoreRow[]): StoreRow[] {
  const people = listTakers(payments, shifts);
  return shifts.filter(({ status, profileId }) => status === "open" && people.includes(profileId));
}

function listTakers(payments: readonly Payment[], shifts: readonly StoreRow[]) {
  const taken = payments.filter(({ amount, isCash, change }) => isCash && !change && amount > 0);
  return shifts.filter(({ id }) => taken.some(({ shiftId }) => shiftId === id)).map(({ profileId }) => profileId);
}

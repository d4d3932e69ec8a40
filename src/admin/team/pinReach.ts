import type { StoreRecord } from "../../core/rules/accountRecords";
import { isAdministratorProfile } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { joinNames } from "../../core/rules/text";

/**
 * What an administrator reads after giving themselves a new PIN, where the account has other stores; otherwise nothing.
 * Each store has profiles of its own: a lost device asks for the new PIN in this one, and stays open in the others.
 */
export function describePinReach(profile: TeamProfile, accountStores: readonly StoreRecord[]): string {
  const store = accountStores.find(({ id }) => id === profile.storeId);
  const others = accountStores.filter((other) => other !== store && isStoreInUse(other));
  if (!store || others.length === 0 || !isAdministratorProfile(profile)) return "";
  const names = joinNames(others.map(nameOf));
  return `PIN actualizado. Vale solo en ${nameOf(store)}: si perdiste un dispositivo, cámbialo también en ${names}.`;
}

const nameOf = ({ name }: StoreRecord) => name || "Tienda Quorvi";

import type { StoreRecord } from "../../core/rules/accountRecords";
import { isAdministratorProfile } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { joinNames } from "../../core/rules/text";
import { type ShowNotification, UNTIL_READ } from "../../ui/feedback/notification";

/**
 * Tells somebody who has given an administrator a new PIN where it doesn't hold; false where the account has no other store.
 * Each store has profiles of its own: a lost device asks for the new PIN in this one, and stays open in the others.
 */
export function tellPinReach(
  profile: TeamProfile,
  accountStores: readonly StoreRecord[],
  showNotification: ShowNotification,
): boolean {
  const store = accountStores.find(({ id }) => id === profile.storeId);
  const others = accountStores.filter((other) => other !== store && isStoreInUse(other));
  if (!store || others.length === 0 || !isAdministratorProfile(profile)) return false;
  const reach = `Vale solo en ${nameOf(store)}: si perdiste un dispositivo, cámbialo también en ${joinNames(others.map(nameOf))}.`;
  showNotification(`PIN actualizado. ${reach}`, "success", UNTIL_READ);
  return true;
}

const nameOf = ({ name }: StoreRecord) => name || "Tienda Quorvi";

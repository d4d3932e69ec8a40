import type { StoreRecord } from "../../core/rules/accountRecords";
import { isAdministratorProfile } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { isOwnerPinResetPending } from "../profiles/ownerPinReset";
import type { Collections } from "./collections";
import type { Session } from "./session";

/** What follows from the session, for whoever needs it: nothing of it is stored. */
export function getActiveStoreId({ activeStoreId, currentUserData }: Session): string {
  return activeStoreId || currentUserData?.storeId || "";
}

export function getActiveStore(session: Session, { stores }: Pick<Collections, "stores">): StoreRecord | null {
  const storeId = getActiveStoreId(session);
  return (storeId && stores.find(({ id }) => id === storeId)) || null;
}

/**
 * Whether somebody acts as the store's administrator: by the chosen profile, or by the account while none is chosen.
 */
export function isMatrixAdmin({ selectedProfile, currentUserData }: Session): boolean {
  return selectedProfile ? isAdministratorProfile(selectedProfile) : currentUserData?.role === "master";
}

/**
 * The profile that sales are recorded under. An owner who works alone doesn't have to choose one: it is their own, else that
 * of the store's administrator, or a stand-in where the store has none who may do everything that an owner may.
 */
export function getEffectiveProfile(
  session: Session,
  { stores, profiles }: Pick<Collections, "stores" | "profiles">,
): TeamProfile | null {
  const { selectedProfile, profileLockActive, authUser, currentUserData } = session;
  if (selectedProfile) return selectedProfile;
  const store = getActiveStore(session, { stores });
  const mustChoose = store?.cashierMode || store?.requireProfileSelection || profileLockActive;
  if (!store || mustChoose || !isMatrixAdmin(session) || isOwnerPinResetPending(store.id)) return null;
  const administrators = profiles.filter((profile) => profile.storeId === store.id && isAdministratorProfile(profile));
  return (
    administrators.find(({ isOwner }) => isOwner) ??
    administrators[0] ?? {
      id: `admin-${authUser?.uid || "local"}`,
      name: currentUserData?.name || authUser?.displayName || "Admin",
      role: "master",
      storeId: store.id,
    }
  );
}

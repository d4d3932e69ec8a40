import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { withTimeout } from "../../core/runtime/timeLimits";
import { clearPendingNotificationNavigation } from "../../core/startup/notificationIntent";
import { isProfileSelectorLocked } from "../account/profileLock";
import { loadProfiles } from "../loading/teamProfiles";
import { showNotification } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { isAccountOwner } from "../state/openStore";
import { type Session, useSession } from "../state/session";
import { getActiveStoreId, getEffectiveProfile, isMatrixAdmin } from "../state/storeViews";
import { isMultiStoreProfile, switchMemberStore } from "./multiStoreAccess";
import { moveToStore } from "./store";

/** Opens another store of the account. False when the open one stays: the person has been told why. */
export function switchActiveStore({ id }: Pick<StoreRecord, "id">): boolean {
  const session = useSession.getState();
  if (id === getActiveStoreId(session)) return true;
  const target = useCollections.getState().stores.find((store) => store.id === id);
  if (target && isMultiStoreProfile(session, useInvite.getState().session)) {
    void switchMemberStore(target);
    return true;
  }
  if (!isAccountOwner(session)) {
    const refusal = "Este perfil no tiene autorizacion para administrar todas las tiendas.";
    showNotification(`${refusal} Pídeselo a un administrador.`, "error");
    return false;
  }
  if (!isShut(id)) {
    moveToStore(id);
    return true;
  }
  if (!canReachCloud()) {
    tellShut(id);
    return false;
  }
  void openOnceProfilesAreKnown(id);
  return true;
}

/**
 * Whether somebody would have to say there who they are, and could not: this device knows no profile of that store. Without
 * a network they would stand before an empty choice until it is back.
 */
function isShut(storeId: string): boolean {
  const session = useSession.getState();
  const collections = useCollections.getState();
  if (hasProfiles(storeId)) return false;
  const profileLockActive =
    session.profileLockActive || !isMatrixAdmin(session) || isProfileSelectorLocked(getAccountDataOwner(), storeId);
  const there = { ...session, activeStoreId: storeId, selectedProfile: null, profileLockActive };
  return getEffectiveProfile(there, collections) === null;
}

const hasProfiles = (storeId: string) =>
  useCollections.getState().profiles.some((profile) => profile.storeId === storeId);

const READ_LIMIT_MS = 6_000;

/** A device can believe that it is online and reach nobody, so the cloud is asked before the open store is left. */
async function openOnceProfilesAreKnown(storeId: string): Promise<void> {
  const before = useSession.getState();
  const areKnown = await runWithBusyIndicator("Abriendo tienda...", () =>
    withTimeout(loadProfiles(storeId), READ_LIMIT_MS).catch(() => false),
  );
  // A device that was locked meanwhile, or taken elsewhere, stays so.
  if (describePlace(useSession.getState()) !== describePlace(before)) return;
  const isOpenToAnybody = before.profileLockActive && !hasProfiles(storeId);
  if (areKnown && !isOpenToAnybody) return moveToStore(storeId);
  clearPendingNotificationNavigation();
  // Whoever comes first to a store without profiles becomes its administrator.
  if (areKnown) showNotification("Esa tienda aún no tiene perfiles. Entra primero con el tuyo.", "error");
  else tellShut(storeId);
}

const describePlace = (session: Session) =>
  [getActiveStoreId(session), session.selectedProfile?.id, session.profileLockActive].join();

function tellShut(storeId: string): void {
  const name = useCollections.getState().stores.find(({ id }) => id === storeId)?.name || "esa tienda";
  showNotification(`Sin conexión: este dispositivo aún no conoce los perfiles de ${name}.`, "error");
}

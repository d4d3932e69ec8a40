import { hasUnsentMessage } from "../../chat/sync/unsentChanges";
import { canExitCurrentProfile, type TeamProfile } from "../../core/rules/profiles";
import { setProfileSelectorLocked } from "../account/profileLock";
import { setConfirmDialog, showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { isInviteMode, useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { getActiveStoreId, isMatrixAdmin } from "../state/storeViews";
import { disconnectDevice } from "./disconnectDevice";

/**
 * Locks the open profile. This device then asks for the PIN, also after a restart and without a network. The store
 * stays on it.
 */
export function lockCurrentProfile(): void {
  const { selectedProfile } = useSession.getState();
  lockProfile();
  void tellLocked(selectedProfile);
}

/** A profile that was deleted elsewhere: nobody opens it again. */
export function lockDeletedProfile(): void {
  lockProfile();
  void tellLocked(null);
}

async function tellLocked(author: TeamProfile | null): Promise<void> {
  const locked = "Perfil bloqueado.";
  const isTold = author !== null && isInvited() && (await tellWaitingMessage(author, locked));
  if (!isTold) showNotification(`${locked} Selecciona un perfil e ingresa su PIN para continuar.`);
}

const isInvited = () => Boolean(useInvite.getState().session?.ownerUid);

/**
 * On a device that was let in, messages only go up while their author's profile is open. Returns whether one waits, which whoever leaves
 * is told.
 */
async function tellWaitingMessage({ id, storeId }: TeamProfile, before = ""): Promise<boolean> {
  const isWaiting = await hasUnsentMessage(storeId, id).catch(() => false);
  if (isWaiting) showNotification(`${before} Tu mensaje sale cuando vuelvas a abrir tu perfil aquí.`.trim());
  return isWaiting;
}

/** Asks who works here from now on. */
export function chooseProfileAgain(profile: TeamProfile): void {
  useSession.setState({ trustedProfileId: profile.id, selectedProfile: null, profileLockActive: true });
  if (isInvited()) void tellWaitingMessage(profile);
}

/** Asks for the new PIN of a profile whose PIN was changed elsewhere, perhaps because this device was lost. */
export function askForNewPin({ name }: TeamProfile): void {
  lockProfile();
  showNotification(`La clave de ${name.trim() || "este perfil"} cambió. Ingresa la nueva para continuar.`, "warning");
}

function lockProfile(): void {
  const session = useSession.getState();
  const uid = useInvite.getState().session?.ownerUid ?? session.authUser?.uid ?? "";
  setProfileSelectorLocked(uid, getActiveStoreId(session));
  useSession.setState({ selectedProfile: null, trustedProfileId: "", profileLockActive: true });
}

/**
 * Closes the profile when another store opens than the one it belongs to. Without a profile, somebody counts as the
 * store's administrator, so anybody else has to say who they are.
 */
export function leaveProfile(): void {
  if (isMatrixAdmin(useSession.getState())) useSession.setState({ selectedProfile: null, trustedProfileId: "" });
  else lockCurrentProfile();
}

/** Makes room for another profile. Where there is no other, the device itself signs out. */
export function exitCurrentProfile(): void {
  const { selectedProfile: currentProfile, isOnline } = useSession.getState();
  if (!canExitCurrentProfile({ currentProfile, profiles: useCollections.getState().profiles })) {
    void disconnectDevice();
    return;
  }
  const name = currentProfile?.name.trim() || "actual";
  // A device of the staff can have a PIN checked only by the cloud.
  const isDoorShut = !isOnline && isInviteMode();
  setConfirmDialog({
    title: "Salir del perfil",
    msg: isDoorShut
      ? `Se bloqueará el perfil ${name}. No hay conexión: este dispositivo no podrá vender hasta que regrese internet.`
      : `Se bloqueará el perfil ${name}. Los demás perfiles de esta tienda seguirán disponibles.`,
    confirmText: "Salir del perfil",
    action: lockCurrentProfile,
  });
}

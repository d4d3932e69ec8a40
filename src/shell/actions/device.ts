import { signOut } from "firebase/auth";
import { backendAuth } from "../../core/backend/backendAuth";
import { readLanguagePreference } from "../../core/preferences/language";
import { canExitCurrentProfile } from "../../core/rules/profiles";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { clearLocalBootState } from "../../local-first/localBootState";
import { clearProfileInviteSession } from "../access/profileInviteSession";
import { setProfileSelectorLocked } from "../account/profileLock";
import { setConfirmDialog, showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { isInviteMode, useInvite } from "../state/invite";
import { resetAccount } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStoreId, isMatrixAdmin } from "../state/storeViews";

/** Signs the device out and forgets what would open the store by itself. What isn't synchronised yet stays on it. */
export function disconnectDevice(): void {
  const isEnglish = readLanguagePreference() === "en";
  const question = isEnglish
    ? "Are you sure you want to disconnect this device completely?"
    : "¿Estás seguro que deseas desconectar este dispositivo completamente?";
  const warning = isEnglish
    ? "You are offline: the store can’t be opened here again until the internet is back."
    : "No hay conexión: aquí no podrás volver a abrir la tienda hasta que regrese internet.";
  setConfirmDialog({
    title: isEnglish ? "Sign out of this device" : "Cerrar Sesión General",
    msg: useSession.getState().isOnline ? question : `${question} ${warning}`,
    action: () =>
      runWithBusyIndicator("Saliendo", async () => {
        const uid = useSession.getState().authUser?.uid ?? "";
        clearProfileInviteSession();
        useInvite.setState({ inviteId: "", session: null });
        await signOut(backendAuth);
        resetAccount();
        // Last, so that nothing saves it again.
        await clearLocalBootState(uid).catch(() => {});
      }),
  });
}

/** From here on this device asks for the PIN, also after a restart and without a network: the store itself stays on it. */
export function lockCurrentProfile(): void {
  const session = useSession.getState();
  const uid = useInvite.getState().session?.ownerUid ?? session.authUser?.uid ?? "";
  setProfileSelectorLocked(uid, getActiveStoreId(session));
  useSession.setState({ selectedProfile: null, trustedProfileId: "", profileLockActive: true });
  showNotification("Perfil bloqueado. Selecciona un perfil e ingresa su PIN para continuar.");
}

/**
 * For when the open store isn't the chosen profile's any more. Without one the store is its administrator's: anybody else
 * would become one by that, and has to say who is there.
 */
export function leaveProfile(): void {
  if (isMatrixAdmin(useSession.getState())) useSession.setState({ selectedProfile: null, trustedProfileId: "" });
  else lockCurrentProfile();
}

/** Makes room for another profile. Where there is no other, the device itself signs out. */
export function exitCurrentProfile(): void {
  const { selectedProfile: currentProfile, isOnline } = useSession.getState();
  if (!canExitCurrentProfile({ currentProfile, profiles: useCollections.getState().profiles })) {
    disconnectDevice();
    return;
  }
  const name = currentProfile?.name.trim() || "actual";
  // Only the cloud can check a PIN for a device of the staff.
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

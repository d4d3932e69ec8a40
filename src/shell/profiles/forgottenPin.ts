import { signOut } from "firebase/auth";
import { isIndispensable } from "../../admin/team/profilePermissions";
import { backendAuth } from "../../core/backend/backendAuth";
import type { CredentialMode } from "../../core/rules/credentials";
import type { TeamProfile } from "../../core/rules/profiles";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { setConfirmDialog, showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { requestOwnerPinReset } from "./ownerPinReset";
import { requestPinReset } from "./profileRecords";

/** Whether only the owner can give a new PIN, because the branch's only administrator forgot theirs. */
export function dependsOnOwner(profile: TeamProfile): boolean {
  const { profiles } = useCollections.getState();
  return isIndispensable(
    profile,
    profiles.filter(({ storeId }) => storeId === profile.storeId),
  );
}

/** The owner proves who they are with Google; anybody else asks the administrator. True when that was sent. */
export async function forgetPin(profile: TeamProfile, mode: CredentialMode): Promise<boolean> {
  const { authUser, currentUserData, isOnline } = useSession.getState();
  if (dependsOnOwner(profile)) {
    // Signed out without a network, nobody could open the store again.
    if (isOnline) askOwner(profile, authUser?.uid ?? "");
    else showNotification("Para restablecer el PIN matriz necesitas conexión a internet.", "error");
    return false;
  }
  try {
    const requesterName = currentUserData?.name || authUser?.displayName || "Usuario";
    await runWithBusyIndicator("Enviando solicitud", () => requestPinReset(profile, mode, requesterName));
    showNotification("Solicitud enviada al administrador");
    return true;
  } catch {
    showNotification("No se pudo enviar la solicitud", "error");
    return false;
  }
}

function askOwner({ id, storeId }: TeamProfile, ownerUid: string): void {
  setConfirmDialog({
    title: "Restablecer PIN matriz",
    msg: "Este es el administrador matriz. Si olvido la clave, solo podrá ingresar de nuevo autenticandose con Google usando la cuenta con la que se creo la tienda. Al volver a entrar se pedira una clave nueva.",
    action: () =>
      runWithBusyIndicator("Saliendo", async () => {
        requestOwnerPinReset(storeId, { profileId: id, ownerUid });
        await signOut(backendAuth);
      }),
  });
}

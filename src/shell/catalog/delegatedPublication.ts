/*
 * Checks in order of cost whether an invited device may publish for a store: first what the device
 * remembers, then a renewed sign-in, then the invite as the service knows it now. Each check
 * throws and so ends the sequence before the next one starts. The calls to the services run
 * through the steps that the caller hands in, and nothing is returned on success.
 */
import type { PublicationSteps } from "../../catalog/publish/publicationSteps";
import { backendAuth } from "../../core/backend/backendAuth";
import { accountDataClient } from "../../core/backend/backendClients";
import { getDeviceIdentity } from "../access/deviceIdentity";
import { profileInviteClient } from "../access/profileInviteClient";
import { readProfileInviteSession } from "../access/profileInviteSession";
import { isMultiStoreProfile } from "../actions/multiStoreAccess";
import { mayPublishCatalog } from "../state/catalogRight";
import { isCloudSessionReady } from "../state/cloudSession";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";

/**
 * An invited device asks the store anew before it changes what buyers see: the access that it remembers can be gone, and
 * a publication that is refused halfway helps nobody. Rejects with what to tell the person.
 */
export async function confirmDelegatedAccess(storeId: string, steps: PublicationSteps): Promise<void> {
  const session = useSession.getState();
  const { selectedProfile: profile } = session;
  const invited = useInvite.getState().session;
  if (!invited || !profile || !isCloudSessionReady(session, invited)) {
    throw new Error(
      "La autorización QR no está lista para publicar. Cierra y abre Quorvi para renovar el acceso de este dispositivo.",
    );
  }
  if (!mayPublishCatalog()) {
    throw new Error("Este perfil no tiene permiso para publicar o actualizar el catálogo.");
  }
  // Passing true forces a new token even if the old one is still valid. Without a signed-in user
  // the step does nothing.
  await steps.run("auth-refresh", async () => backendAuth.currentUser?.getIdToken(true));

  const { inviteId } = readProfileInviteSession() ?? {};
  if (!inviteId) throw new Error("No se encontró la autorización QR guardada para este dispositivo.");
  const requesterName = profile.name || "Dispositivo autorizado";
  const restored = await steps.run("delegated-session", () =>
    profileInviteClient.restoreSession({ inviteId, requesterName, ...getDeviceIdentity() }),
  );
  const isMember = isMultiStoreProfile(session, invited);
  // A profile with several stores is restored in its home store, not in the one being published:
  // with home s1 and target s2 the answer has to name s1.
  const homeStoreId = isMember ? invited.homeStoreId || storeId : storeId;
  const { ownerUid } = invited;
  // An answer without a profile fails here too, as undefined never equals the id.
  if (restored.ownerUid !== ownerUid || restored.profile?.id !== profile.id || restored.storeId !== homeStoreId) {
    throw new Error("La autorización QR ya no coincide con esta tienda o perfil.");
  }
  // For a profile with one store, the comparison above has already covered the target.
  if (!isMember) return;
  const place = { ownerUid, profileId: profile.id, homeStoreId, targetStoreId: storeId };
  await steps.run("delegated-store", () => accountDataClient.accountStoreAuthorizeSwitch(place));
}

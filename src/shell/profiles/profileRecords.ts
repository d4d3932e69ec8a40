/*
 * Writes profile changes to the account's cloud documents, and hands the result to onProfileSaved
 * once the write has succeeded. When a write is rejected, that call is not reached and the caller
 * gets the error. A request for a new PIN goes another way: it is filed as an authorization, with
 * callbacks for what follows, and changes no profile here.
 */
import { deleteField } from "firebase/firestore";
import { uploadProfilePhoto } from "../../admin/team/profilePhoto";
import { accountDoc } from "../../core/backend/accountPaths";
import { setNow, updateNow } from "../../core/backend/writeNow";
import { generateShortId } from "../../core/rules/codes";
import type { CredentialMode } from "../../core/rules/credentials";
import type { TeamProfile } from "../../core/rules/profiles";
import { requestAuthorization } from "../../customers/authorizations/authorizationLog";
import { onCloudRecordsWritten } from "../actions/cloudRecords";
import { onProfileSaved } from "../actions/team";
import { notifyAuthorizationEvent } from "../notifications/teamNotices";
import { useSession } from "../state/session";

/** Profiles go straight to the cloud: a PIN that is new on one device only would lock people out on the others. */
export async function createProfile(profile: TeamProfile): Promise<void> {
  // The id names the document, so it is left out of the fields.
  const { id, ...record } = profile;
  await setNow(accountDoc("profiles", id), record);
  onProfileSaved(profile);
}

export async function saveProfilePhoto(profile: TeamProfile, picture: string): Promise<TeamProfile> {
  // The upload comes first: if it fails, the record stays untouched.
  const change = { ...(await uploadProfilePhoto(picture, profile)), updatedAt: new Date().toISOString() };
  await updateNow(accountDoc("profiles", profile.id), change);
  const updated = { ...profile, ...change };
  onProfileSaved(updated);
  return updated;
}

/** Saves the hash, and removes what older versions stored instead. */
export async function saveCredentialHash(
  profile: TeamProfile,
  pinHash: string,
  change: Partial<TeamProfile> = {},
): Promise<TeamProfile> {
  // pinHash stands after the spread, so a hash inside change can't replace the new one.
  // deleteField() is a marker that makes Firestore drop the field.
  await updateNow(accountDoc("profiles", profile.id), { ...change, pinHash, pin: deleteField() });
  // The marker is meant for the write alone, so the local copy is built without it.
  const { pin: _, ...updated } = { ...profile, ...change, pinHash };
  // Merging this object over an older copy blanks its pin; with the key missing, the old value
  // would stay.
  onProfileSaved({ ...updated, pin: undefined });
  return updated;
}

/** Asks the store's administrator to give this profile a new PIN. */
export const requestPinReset = (profile: TeamProfile, securityMode: CredentialMode, requestedByName: string) =>
  requestAuthorization(
    {
      id: generateShortId(),
      storeId: profile.storeId,
      type: "pin_reset",
      profile,
      description: `Solicitud para crear nuevo PIN del perfil ${profile.name}.`,
      fields: {
        profileRole: profile.role,
        securityMode,
        requestedBy: useSession.getState().authUser?.uid ?? "",
        requestedByName,
      },
    },
    { onCloudRecordsWritten, onAuthorizationRequested: notifyAuthorizationEvent },
  );

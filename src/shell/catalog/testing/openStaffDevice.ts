import { signOut } from "firebase/auth";
import { findRequest, refuseRequest } from "../../../../backend/deviceAccess/deviceRequests";
import type { Backend } from "../../../../backend/startBackend";
import { withStore } from "../../../../backend/testing/storeData";
import { hashCredential } from "../../../admin/team/profileCredential";
import { backendAuth } from "../../../core/backend/backendAuth";
import type { TeamProfile } from "../../../core/rules/profiles";
import { getDeviceIdentity } from "../../access/deviceIdentity";
import { submitInviteCredential } from "../../access/invitedSession";
import { profileInviteClient } from "../../access/profileInviteClient";
import { openTechnicalSession } from "../../access/technicalSession";
import { emptyCredentialStep, useInvite } from "../../state/invite";
import { resetAccount } from "../../state/resetAccount";
import { useSession } from "../../state/session";

/** The owner's device becomes one of the staff, with this profile open on it. Gives how the owner puts it out. */
export async function openStaffDevice(backend: Backend, profile: TeamProfile & { storeId: string }) {
  const { storeId } = profile;
  const ownerUid = backendAuth.currentUser?.uid ?? "";
  const credential = { pinHash: await hashCredential("1234"), credentialUpdatedAt: new Date().toISOString() };
  await withStore(backend, ownerUid, (cloud) => {
    cloud.set("profiles", "owner", { storeId, name: "Ana", role: "master", isOwner: true });
    cloud.set("profiles", profile.id, { ...profile, ...credential });
  });
  const { qrPayload = "" } = await profileInviteClient.createQrSession({ storeId, adminProfileId: "owner" });

  await signOut(backendAuth);
  resetAccount();
  await openTechnicalSession();
  const uid = backendAuth.currentUser?.uid ?? "";
  useSession.setState({ authUser: { uid, email: null, displayName: null, isAnonymous: true } });
  const request = { requesterName: profile.name, ...getDeviceIdentity() };
  const token = qrPayload.replace("quorvi-profile-qr:", "");
  const { inviteId = "", requestId } = await profileInviteClient.redeemQrSession({ token, ...request });
  useInvite.setState({ inviteId, credentialStep: { ...emptyCredentialStep, profile, credential: "1234" } });
  await submitInviteCredential();
  return () =>
    backend.database.change((draft) => {
      const accepted = findRequest(draft, { requestId });
      if (accepted) refuseRequest(draft, accepted);
    });
}

import { getDoc } from "firebase/firestore";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { ownerDoc } from "../../core/backend/accountPaths";
import { backendAuth } from "../../core/backend/backendAuth";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { resumeProfile, setProfileSelectorLocked } from "../account/profileLock";
import { rememberLastStore } from "../boot/lastStore";
import { useCollections } from "../state/collections";
import { emptyCredentialStep, useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";
import { getDeviceId } from "./deviceIdentity";
import { type ApprovedProfileSession, profileInviteClient } from "./profileInviteClient";
import {
  buildProfileInviteShellState,
  findOtherOpenStore,
  findWindowStore,
  keepWindowStore,
  type ProfileInviteSession,
  type ProfileInviteShellState,
  readProfileInviteSession,
  saveProfileInviteSession,
} from "./profileInviteSession";
import { openTechnicalSession } from "./technicalSession";

/**
 * A device that a store let in:
 *
 *   asked ──> approved ──> profile chosen ──> PIN checked by the cloud ──> open ──> opens by itself from then on
 *
 * It works on the owner's data, under a nameless account of its own.
 */
const changeAccess = (change: object) => useInvite.setState(({ access }) => ({ access: { ...access, ...change } }));

const messageOf = (error: unknown, fallback: string) => (error instanceof Error && error.message) || fallback;

/**
 * Asks what became of the request for access, and which profiles may be chosen. With `silent`, what is shown outlasts a
 * failure.
 */
export async function resolveProfileInviteLink({ silent = false } = {}): Promise<void> {
  const { inviteId, access: before } = useInvite.getState();
  if (!inviteId) return;
  changeAccess({ loading: !silent, error: "" });
  try {
    await openTechnicalSession();
    const invite = await profileInviteClient.resolve({ inviteId, deviceId: getDeviceId() });
    const { profiles = [] } = invite.approved ? await profileInviteClient.listProfiles({ inviteId }) : {};
    const wasAsked =
      invite.approvalAlreadyRequested ||
      invite.deviceStatus === "pending" ||
      ["code", "qr"].includes(invite.accessMethod ?? "") ||
      before.invite?.approvalAlreadyRequested;
    changeAccess({ loading: false, invite: { ...invite, approvalAlreadyRequested: Boolean(wasAsked) }, profiles });
  } catch (error) {
    if (silent) return;
    const message = messageOf(error, "No se pudo abrir el enlace de perfiles.");
    const { store } = before.invite ?? {};
    changeAccess({ loading: false, invite: { ok: false, message, store }, profiles: [], error: message });
  }
}

export function closeInviteCredentialDialog(): void {
  useInvite.setState({ credentialStep: emptyCredentialStep });
}

/** The typed PIN goes to the cloud alone, which knows its hash: this device never does. */
export async function submitInviteCredential(): Promise<void> {
  const { inviteId, credentialStep } = useInvite.getState();
  const { profile, credential, newCredential, newCredentialConfirm, isExpired } = credentialStep;
  if (!profile || !inviteId) return;
  const changeStep = (change: object) =>
    useInvite.setState((invite) => ({ credentialStep: { ...invite.credentialStep, ...change } }));
  const choice = { inviteId, profileId: profile.id };
  changeStep({ error: "" });
  changeAccess({ verifying: true });
  try {
    if (isExpired) {
      if (!newCredential || newCredential !== newCredentialConfirm) {
        changeStep({ error: "La nueva clave debe coincidir." });
        return;
      }
      const change = { ...choice, currentCredential: credential, nextCredential: newCredential };
      await applyApprovedInviteProfile(await profileInviteClient.updateExpiredCredential(change));
      return;
    }
    const answer = await profileInviteClient.verifyCredential({ ...choice, credential });
    if (answer.credentialExpired) {
      changeStep({ isExpired: true, error: answer.message || "Debes cambiar esta clave antes de entrar." });
    } else {
      await applyApprovedInviteProfile(answer);
    }
  } catch (error) {
    changeStep({ error: messageOf(error, "No se pudo validar la clave.") });
  } finally {
    changeAccess({ verifying: false });
  }
}

/** The one place where a profile of an invited device is unlocked: the cloud has just checked its credential. */
async function applyApprovedInviteProfile(answer: ApprovedProfileSession): Promise<void> {
  const { ownerUid, storeId: homeStoreId } = answer;
  const uid = backendAuth.currentUser?.uid ?? "";
  if (!ownerUid || !homeStoreId || !answer.profile?.id) return;
  setAccountDataOwner(ownerUid);
  const last = readOpenSession();
  const otherStore = findOtherOpenStore(answer, last);
  const storeId = otherStore?.id ?? homeStoreId;
  const store = { ...(otherStore ?? answer.store), ...(await readStore(ownerUid, storeId)), id: storeId };
  const state = buildProfileInviteShellState({
    ...answer,
    inviteId: useInvite.getState().inviteId || answer.inviteId,
    storeId,
    store,
    homeStoreId,
    anonymousUid: uid,
  });
  if (!state) return;
  saveProfileInviteSession({
    ...state.session,
    ...state,
    profile: state.selectedProfile,
    accessMethod: answer.accessMethod,
  });
  // The lock may stand in another store, which would ask again and again for the PIN that opens this one.
  for (const id of [storeId, last?.storeId ?? ""]) setProfileSelectorLocked(ownerUid, id, false);
  useSession.setState({ profileLockActive: false, isStarting: false });
  showInvitedStore(state);
  useInvite.setState({ session: { ...state.session, cloudValidatedUid: uid }, credentialStep: emptyCredentialStep });
}

/**
 * The stored session, in the store that this window shows: the same person may have gone to another one in another window
 * of the device.
 */
export function readOpenSession(): ProfileInviteSession | null {
  const stored = readProfileInviteSession();
  const isSamePerson = stored?.profileId === useInvite.getState().session?.profileId;
  if (!stored || !isSamePerson) return stored;
  const store = getActiveStore(useSession.getState(), useCollections.getState()) ?? findWindowStore(stored);
  return store ? { ...stored, storeId: store.id, store } : stored;
}

async function readStore(ownerUid: string, storeId: string): Promise<Partial<StoreRecord>> {
  const snapshot = await getDoc(ownerDoc(ownerUid, "stores", storeId)).catch(() => undefined);
  return snapshot?.data() ?? {};
}

/**
 * Opens the store from what the device remembers. A profile that was locked stays so, however often the device starts:
 * only a checked credential opens it again.
 */
export function showInvitedStore({
  store,
  profiles,
  selectedProfile,
  userRecord,
  ownerUid,
  storeId,
  technicalUid,
}: ProfileInviteShellState): void {
  setAccountDataOwner(ownerUid);
  useCollections.setState(({ stores }) => ({
    stores: [store, ...stores.filter(({ id }) => id !== store.id)],
    users: [userRecord],
    profiles,
  }));
  useSession.setState({
    currentUserData: userRecord,
    activeStoreId: storeId,
    ...resumeProfile(ownerUid, storeId, selectedProfile),
    needsBusinessSetup: false,
    bootCacheMissing: false,
  });
  rememberLastStore(technicalUid, storeId);
  keepWindowStore(ownerUid, store);
}

import { signOut } from "firebase/auth";
import { type DocumentSnapshot, onSnapshot } from "firebase/firestore";
import { useEffect } from "react";
import { ownerDoc } from "../../core/backend/accountPaths";
import { backendAuth } from "../../core/backend/backendAuth";
import { countFirestoreListener } from "../../core/diagnostics/firestoreDebug/listenerTrackers";
import { isStoreMember } from "../../core/rules/storeMembership";
import { toLowerText } from "../../core/rules/text";
import { normalizeLocalSyncMarkers } from "../../local-first/sync/moduleMarkers";
import { isProfileSelectorLocked } from "../account/profileLock";
import { askForNewPin, lockDeletedProfile } from "../actions/device";
import { showLastInvitedUser } from "../boot/lastSession";
import { showNotification } from "../services/notices";
import { mergeRowsIntoState } from "../state/collections";
import { emptyCredentialStep, isInviteMode, useInvite } from "../state/invite";
import { resetAccount } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getDeviceIdentity } from "./deviceIdentity";
import { readOpenSession, resolveProfileInviteLink, showInvitedStore } from "./invitedSession";
import { getInviteIdFromUrl, removeInviteFromAddress } from "./inviteLinks";
import {
  type ApprovedProfileSession,
  isInviteAccessRevokedError,
  profileInviteClient,
  readClosedProfile,
  STORE_UNREACHABLE,
} from "./profileInviteClient";
import {
  buildProfileInviteShellState,
  clearProfileInviteSession,
  emptyInviteAccess,
  findOtherOpenStore,
  type InviteAccessState,
  type ProfileInviteSession,
  readProfileInviteSession,
  saveProfileInviteSession,
} from "./profileInviteSession";
import { openTechnicalSession } from "./technicalSession";

const RETRY_MS = 1_500;
/**
 * How often to ask again. No event tells that the internet is back behind a router that stayed on, and Android reports
 * nothing about the network.
 */
const ASK_AGAIN_MS = 30_000;
/**
 * How long the store stays hidden while the cloud is asked. On a good line, that is enough to show nothing to a device
 * whose access was withdrawn. On a bad one, the queue at the counter needn't wait longer.
 */
const ANSWER_LIMIT_MS = 1_500;

/**
 * Keeps an invited device in its store for as long as the cloud agrees:
 *
 *   no network, or a locked profile ──> open from what the device remembers
 *   otherwise ──> the cloud is asked ──> open, put out, or no answer for a moment: open as well
 *
 * Until the cloud has answered it takes nothing from the device: it is asked again for as long as that takes.
 */
export function useInviteRestore(): void {
  const inviteId = useInvite((invite) => invite.inviteId);
  const { authLoading, isOnline } = useSession();
  const uid = useSession(({ authUser }) => authUser?.uid ?? "");
  const isSignedIn = useSession(({ authUser }) => authUser !== null && !authUser.quorviLocalBoot);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a connection that is back is a reason to try again
  useEffect(() => {
    if (!inviteId || authLoading || isSignedIn) return;
    void startTechnicalSession();
    const retries = setInterval(startTechnicalSession, ASK_AGAIN_MS);
    return () => clearInterval(retries);
  }, [inviteId, authLoading, isSignedIn, isOnline]);

  useEffect(() => {
    // A store may have let the device in since this was drawn.
    if (inviteId || isInviteMode()) return;
    removeInviteFromAddress();
    useInvite.setState({ access: emptyInviteAccess, credentialStep: emptyCredentialStep });
  }, [inviteId]);

  useEffect(() => {
    if (!inviteId || !uid) return;
    const stored = readOpenSession();
    if (stored?.inviteId !== inviteId || !stored.profileId) {
      if (!useInvite.getState().session) void resolveProfileInviteLink();
      return;
    }
    const canAsk = isOnline && isSignedIn;
    if (!canAsk || isStoreShown() || isProfileSelectorLocked(stored.ownerUid, stored.storeId))
      openStoredSession(stored);
    if (!canAsk) return;
    const run = { isCurrent: true };
    const open = () => {
      // A device whose access was withdrawn no longer has a session.
      const kept = readOpenSession();
      if (run.isCurrent && kept && !isStoreShown()) openStoredSession(kept);
    };
    const impatience = setTimeout(open, ANSWER_LIMIT_MS);
    void confirmStoredSession(stored, uid, run).finally(open);
    const retries = setInterval(() => {
      const kept = readProfileInviteSession();
      if (kept && useInvite.getState().session?.cloudValidatedUid !== uid) void confirmStoredSession(kept, uid, run);
    }, ASK_AGAIN_MS);
    return () => {
      run.isCurrent = false;
      clearTimeout(impatience);
      clearInterval(retries);
    };
  }, [inviteId, uid, isOnline, isSignedIn]);

  useAccessWatch(uid);
}

/**
 * The cloud stops reading the store's record to a device whose access was taken. Why it stopped, the device then asks: only
 * that answer puts it out. It asks too when the record tells that the team has changed, and gets its profile's new rights.
 */
function useAccessWatch(uid: string): void {
  const ownerUid = useInvite(({ session }) => (session?.cloudValidatedUid === uid ? session.ownerUid : ""));
  const storeId = useInvite(({ session }) => session?.homeStoreId ?? "");
  useEffect(() => {
    if (!uid || !ownerUid || !storeId) return;
    const run = { isCurrent: true };
    const askAgain = () => {
      const stored = readProfileInviteSession();
      if (stored) void confirmStoredSession(stored, uid, run);
    };
    const listener = countFirestoreListener({
      key: `device-access:${storeId}`,
      module: "device-access",
      collectionPath: `account/stores/${storeId}`,
    });
    let known: string | undefined;
    const followTeam = (snapshot: DocumentSnapshot) => {
      listener.countSnapshot(1);
      const told = normalizeLocalSyncMarkers(snapshot.get("localSync.modules")).settings?.version ?? "";
      if (known !== undefined && known !== told) askAgain();
      known = told;
    };
    const stopListening = onSnapshot(ownerDoc(ownerUid, "stores", storeId), followTeam, askAgain);
    return () => {
      run.isCurrent = false;
      stopListening();
      listener.close();
    };
  }, [uid, ownerUid, storeId]);
}

/** Signs the device in. Without an answer it goes on working in its store. If it has none yet, the person is told. */
async function startTechnicalSession(): Promise<void> {
  const hasStore = useInvite.getState().session !== null;
  const changeAccess = (change: Partial<InviteAccessState>) =>
    hasStore || useInvite.setState(({ access }) => ({ access: { ...access, ...change } }));
  changeAccess({ loading: true });
  try {
    await openTechnicalSession();
  } catch {
    changeAccess({ loading: false, invite: { ok: false, message: STORE_UNREACHABLE } });
    showLastInvitedUser();
  }
}

const isStoreShown = () => useSession.getState().currentUserData !== null;

function openStoredSession(stored: ProfileInviteSession): void {
  const state = buildProfileInviteShellState(stored);
  if (!state) return;
  showInvitedStore(state);
  useInvite.setState(({ session }) => ({
    session: { ...state.session, cloudValidatedUid: session?.cloudValidatedUid },
    access: state.inviteState,
  }));
}

/** Has the cloud confirm the session. Only a refusal ends it: without a network, the device goes on working. */
async function confirmStoredSession(
  stored: ProfileInviteSession,
  uid: string,
  run: { isCurrent: boolean },
): Promise<void> {
  const { inviteId, accessMethod, profile } = stored;
  const requesterName = profile?.name || accessMethod || "Dispositivo autorizado";
  const ask = () => profileInviteClient.restoreSession({ inviteId, requesterName, ...getDeviceIdentity() });
  try {
    const answer = await ask().catch(async (error: unknown) => {
      if (!isPassingFailure(error)) throw error;
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
      if (!run.isCurrent) throw error;
      return ask();
    });
    const kept = readOpenSession();
    if (!run.isCurrent || !kept || !answer.profile?.id) return;
    // Another window's answer, or a PIN that the cloud has checked, came first. This one may be older than that.
    if (kept.savedAt !== stored.savedAt) return confirmStoredSession(kept, uid, run);
    keepConfirmedSession(kept, answer, uid);
  } catch (error) {
    if (!run.isCurrent) return;
    const closed = readClosedProfile(error);
    if (closed) askForPin(stored, closed);
    else if (isInviteAccessRevokedError(error)) await leaveStore(error);
  }
}

/**
 * The store stays on the device, and asks for the new PIN once, however often the cloud says so, or for somebody else's where
 * the profile is deleted.
 */
function askForPin(stored: ProfileInviteSession, { isDeleted }: { isDeleted: boolean }): void {
  const { ownerUid, storeId, profile } = stored;
  if (!isStoreShown()) openStoredSession(stored);
  useInvite.setState(({ session }) => ({ session: session && { ...session, cloudValidatedUid: undefined } }));
  if (profile && !isProfileSelectorLocked(ownerUid, storeId)) {
    if (isDeleted) lockDeletedProfile();
    else askForNewPin(profile);
  }
  // The device's own list still offers the deleted one.
  const { access } = useInvite.getState();
  if (isDeleted && access.profiles.some(({ id }) => id === profile?.id))
    void resolveProfileInviteLink({ silent: true });
}

function isPassingFailure(error: unknown): boolean {
  const code = toLowerText((error as { code?: unknown }).code).replace("functions/", "");
  return ["unavailable", "deadline-exceeded", "network-request-failed"].includes(code);
}

function keepConfirmedSession(stored: ProfileInviteSession, answer: ApprovedProfileSession, uid: string): void {
  const confirmed = confirmSession(stored, answer, uid);
  saveProfileInviteSession(confirmed);
  const { isStarting } = useSession.getState();
  // A store that begins to ask who is there does so at the next start, and interrupts nobody's sale.
  if (isStoreShown()) useSession.setState({ isStarting: false });
  openStoredSession(confirmed);
  // Whoever loses the right to the other stores has to find the way home.
  if (answer.store && confirmed.storeId !== confirmed.homeStoreId) mergeRowsIntoState("stores", [answer.store]);
  if (confirmed.storeId !== stored.storeId && !isStoreMember(answer.profile)) {
    showNotification("El acceso a otras tiendas fue revocado.", "error");
  }
  useSession.setState({ isStarting: false });
  // If nobody has said yet who is there, they do so by their PIN, which can be checked now.
  if (isStarting && !useSession.getState().selectedProfile) useSession.setState({ trustedProfileId: "" });
  useInvite.setState(({ session }) => ({ session: session && { ...session, cloudValidatedUid: uid } }));
}

function confirmSession(stored: ProfileInviteSession, answer: ApprovedProfileSession, uid: string) {
  const { profiles } = answer;
  const homeStoreId = answer.storeId || stored.homeStoreId;
  const knownHome = stored.storeId === homeStoreId ? stored.store : null;
  const otherStore = findOtherOpenStore(answer, stored);
  return {
    ...stored,
    inviteId: answer.inviteId || stored.inviteId,
    ownerUid: answer.ownerUid || stored.ownerUid,
    storeId: otherStore?.id ?? homeStoreId,
    homeStoreId,
    profileId: answer.profile?.id ?? stored.profileId,
    anonymousUid: uid,
    accessMethod: answer.accessMethod || stored.accessMethod || "restore",
    store: otherStore ?? (answer.store ? { ...knownHome, ...answer.store } : knownHome),
    profile: answer.profile ? { ...stored.profile, ...answer.profile } : stored.profile,
    profiles: profiles?.length ? profiles : stored.profiles,
  };
}

/** The administrator took the access away: nothing of the store stays open. */
async function leaveStore(error: unknown): Promise<void> {
  const message = (error instanceof Error && error.message) || "La autorizacion guardada ya no esta vigente.";
  clearProfileInviteSession();
  resetAccount();
  useInvite.setState({
    inviteId: getInviteIdFromUrl(),
    session: null,
    access: { ...emptyInviteAccess, invite: { ok: false, message }, error: message },
  });
  showNotification(message, "error");
  await signOut(backendAuth).catch(() => {});
}

import { useEffect } from "react";
import type { ChatMember } from "../../chat/hosts/internalChat";
import { accountDataClient } from "../../core/backend/backendClients";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { isStoreMember, listPermissionsAsMember } from "../../core/rules/storeMembership";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { toLowerText } from "../../core/rules/text";
import { withTimeout } from "../../core/runtime/timeLimits";
import { clearPendingNotificationNavigation } from "../../core/startup/notificationIntent";
import { showInvitedStore } from "../access/invitedSession";
import { isInviteAccessRevokedError } from "../access/profileInviteClient";
import {
  buildProfileInviteShellState,
  clearProfileInviteSession,
  readProfileInviteSession,
  saveProfileInviteSession,
} from "../access/profileInviteSession";
import { showNotification } from "../services/notices";
import { isCloudSessionReady } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { type InviteSession, useInvite } from "../state/invite";
import { type Session, useSession } from "../state/session";
import { getActiveStore, getActiveStoreId } from "../state/storeViews";

/**
 * A profile that the owner lets work in all of the account's stores, on a device of the staff. The owner can take that
 * back at any time, so the cloud is asked again when the application starts and each time somebody returns to it.
 */
export function isMultiStoreProfile({ authUser, selectedProfile }: Session, invited: InviteSession | null): boolean {
  const isInvited = authUser?.isAnonymous === true && Boolean(invited?.ownerUid);
  return isInvited && selectedProfile?.profileInviteApproved === true && isStoreMember(selectedProfile);
}

export function useMultiStoreAccess(): void {
  const invited = useInvite(({ session }) => session);
  const isChecked = useSession((session) => findCheckedPlace(session, invited) !== null);
  useEffect(() => {
    if (!isChecked) return;
    const check = () => {
      if (document.visibilityState === "visible") void checkMultiStoreAccess();
    };
    check();
    document.addEventListener("visibilitychange", check);
    return () => document.removeEventListener("visibilitychange", check);
  }, [isChecked]);
}

const CONFIRMED_FOR_MS = 30_000;

let runningKey = "";
let confirmed = { key: "", at: 0 };

/**
 * Asks whether the profile may still work in the open store. False if it may not, or if the same question is already
 * being asked.
 */
export async function checkMultiStoreAccess(): Promise<boolean> {
  const place = findCheckedPlace();
  if (!place) return true;
  const key = Object.values(place).join(":");
  if (key === runningKey) return false;
  if (key === confirmed.key && Date.now() - confirmed.at < CONFIRMED_FOR_MS) return true;
  runningKey = key;
  try {
    const answer = await accountDataClient.accountStoreAuthorizeSwitch<Membership>(place);
    confirmed = { key, at: Date.now() };
    keepMembership(answer, place.targetStoreId);
    return true;
  } catch (error) {
    // Without a network, nobody has refused anything. A store that is gone is left by itself (`accountStores`).
    if (!isInviteAccessRevokedError(error) || isMissingStoreError(error)) return true;
    confirmed = { key: "", at: 0 };
    const now = findCheckedPlace();
    if (now && Object.values(now).join(":") === key) {
      returnHome({ isMember: false });
      const message = error instanceof Error && error.message;
      showNotification(message || "El acceso a otras tiendas fue revocado.", "error");
    }
    return false;
  } finally {
    if (runningKey === key) runningKey = "";
  }
}

/** The profile may go on working in all stores, but this one is gone. */
const isMissingStoreError = (error: unknown) =>
  toLowerText((error as { code?: unknown }).code).endsWith("failed-precondition");

/** The store and profile to ask about; null if there is nothing to ask, or nobody to ask for. */
function findCheckedPlace(session = useSession.getState(), invited = useInvite.getState().session) {
  const { selectedProfile: profile, isOnline } = session;
  if (!invited || !profile || !isOnline || !isMultiStoreProfile(session, invited)) return null;
  if (!isCloudSessionReady(session, invited)) return null;
  const { ownerUid, homeStoreId = profile.homeStoreId ?? profile.storeId } = invited;
  const place = { ownerUid, profileId: profile.id, homeStoreId, targetStoreId: getActiveStoreId(session) };
  return Object.values(place).every(Boolean) ? place : null;
}

/** On a dead line the question ends by itself after a minute only, and whoever sells there by then would lose sight of the cart. */
const ANSWER_LIMIT_MS = 10_000;
const NO_ANSWER = "No se pudo conectar con esa tienda. Revisa la conexión e intenta de nuevo.";

let lastSwitch = 0;

/** The last store that the cloud has agreed to, while it is asked about another. */
let agreed: { store: StoreRecord } | null = null;

/**
 * Whoever works in all of the account's stores goes to another one:
 *
 *   it opens at once ──> the cloud agrees ──> they work there
 *                   └──> it doesn't, or can't be asked ──> back to the last store that it agreed to
 *
 * Only what came of the last change counts.
 */
export async function switchMemberStore(target: StoreRecord): Promise<void> {
  const session = useSession.getState();
  const { selectedProfile: profile } = session;
  const invited = useInvite.getState().session;
  const left = getActiveStore(session, useCollections.getState());
  if (!profile || !invited || !left) return;
  const homeStoreId = invited.homeStoreId || profile.homeStoreId || invited.storeId || profile.storeId;
  openMemberStore(target, profile, homeStoreId);
  const thisSwitch = ++lastSwitch;
  agreed ??= { store: left };
  const wayBack = agreed;
  const place = { ownerUid: invited.ownerUid, profileId: profile.id, homeStoreId, targetStoreId: target.id };
  const isStillOpen = () => thisSwitch === lastSwitch && getActiveStoreId(useSession.getState()) === target.id;
  try {
    const asking = accountDataClient.accountStoreAuthorizeSwitch<Membership>(place);
    const answer = await withTimeout(asking, ANSWER_LIMIT_MS, NO_ANSWER);
    wayBack.store = target;
    if (isStillOpen()) keepMembership(answer, target.id);
  } catch (error) {
    if (!isStillOpen()) return;
    clearPendingNotificationNavigation();
    openMemberStore(wayBack.store, profile, homeStoreId);
    const message = error instanceof Error && error.message;
    showNotification(message || "La autorizacion para esa tienda ya no esta vigente.", "error");
  } finally {
    if (thisSwitch === lastSwitch) agreed = null;
  }
}

interface Membership {
  membershipRevision?: number;
  /** Who works in the store. Missing from earlier versions of the cloud. */
  team?: ChatMember[];
}

function keepMembership({ membershipRevision = 0, team }: Membership, storeId: string): void {
  const known = {
    ...(membershipRevision > 0 && { membershipRevision }),
    ...(team && { visitedTeam: { storeId, people: team } }),
  };
  useInvite.setState(({ session }) => ({ session: session && { ...session, ...known } }));
}

/**
 * Back into the store that let the device in; where that one is closed, nothing stays open. `isMember` says whether the
 * profile may still go to the others.
 */
export function returnHome({ isMember }: { isMember: boolean }): void {
  clearPendingNotificationNavigation();
  const { selectedProfile } = useSession.getState();
  const homeStoreId = useInvite.getState().session?.homeStoreId;
  const home = useCollections.getState().stores.find(({ id }) => id === homeStoreId);
  if (selectedProfile && home && isStoreInUse(home)) {
    const permissions = listPermissionsAsMember(selectedProfile, isMember);
    openMemberStore(home, { ...selectedProfile, permissions }, home.id);
    return;
  }
  clearProfileInviteSession();
  useInvite.setState({ session: null });
  useSession.setState({ selectedProfile: null, trustedProfileId: "", profileLockActive: true });
}

/** Opens a store of the account on a device of the staff, under the profile that was unlocked on it. */
function openMemberStore(store: StoreRecord, profile: TeamProfile, homeStoreId: string): void {
  const place = { storeId: store.id, homeStoreId };
  const here = { ...profile, ...place };
  const { profiles } = useCollections.getState();
  const session = {
    ...readProfileInviteSession(),
    ...useInvite.getState().session,
    ...place,
    store,
    profile: here,
    profiles: profiles.map((other) => (other.id === profile.id ? here : other)),
  };
  const state = buildProfileInviteShellState(session);
  if (!state) return;
  saveProfileInviteSession(session);
  useInvite.setState((invite) => ({ session: { ...invite.session, ...state.session, membershipRevision: 0 } }));
  showInvitedStore(state);
}

import { serverTimestamp, setDoc } from "firebase/firestore";
import { create } from "zustand";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { resolveStoreMediaOwner } from "../../core/backend/storeOwnership";
import { getDistributionPolicy } from "../../core/native/distributionPolicy";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { withTimeout } from "../../core/runtime/timeLimits";
import { readWebNotificationPermission } from "../../notifications/push/capabilities";
import {
  clearExplicitPushOptIn,
  forgetWrittenSignature,
  getPushRegistrationStatus,
  keepWrittenSignature,
  markExplicitPushOptIn,
  markLocalPushDisabled,
  markLocalPushRegistered,
  type PushRegistrationStatus,
  readWrittenSignature,
  USER_DISABLED_DEVICE,
} from "../../notifications/push/localRegistration";
import {
  dropPushSubscription,
  getNotificationToken,
  type NotificationTokenDetails,
} from "../../notifications/push/pushToken";
import {
  buildPushTokenRecord,
  shouldWritePushTokenRecord,
  signPushTokenRecord,
} from "../../notifications/push/tokenRecord";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { getAccountEpoch } from "../state/resetAccount";
import { type AuthUser, type Session, useSession } from "../state/session";
import { getActiveStore, getActiveStoreId, getEffectiveProfile } from "../state/storeViews";

/**
 * Whether this device hears of what happens in the store while nobody looks at it. The cloud keeps a record of each device,
 * which names the store and the profile that are open on it.
 *
 *   unknown ──register──> registered <──register── off
 *                             └──── switch off, sign out ────^
 */
export const usePushRegistration = create<{ status: PushRegistrationStatus | null }>(() => ({ status: null }));

/** Null while nobody is there, or no store is open. */
export function refreshPushRegistrationStatus(): PushRegistrationStatus | null {
  const scope = getOptInScope();
  const status = scope && getPushRegistrationStatus(scope);
  usePushRegistration.setState({ status });
  return status;
}

interface RegistrationRequest {
  /** Writes to the cloud also when it should know already. */
  force?: boolean;
  source?: string;
  /** Somebody asked for it here. */
  markExplicit?: boolean;
  /** One that the Android shell has just reported. */
  nativeToken?: string;
}

/** Rejects when the device gets no token, or the cloud doesn't take the record. */
export async function registerDeviceForPush({
  force = false,
  source = "notification_settings",
  markExplicit = true,
  nativeToken,
}: RegistrationRequest = {}): Promise<NotificationTokenDetails | undefined> {
  const session = useSession.getState();
  const invited = useInvite.getState().session;
  const store = getActiveStore(session, useCollections.getState());
  if (!session.authUser) {
    showNotification("Inicia sesion antes de activar notificaciones.", "error");
    return undefined;
  }
  if (!store) {
    showNotification("Selecciona una tienda antes de activar notificaciones.", "error");
    return undefined;
  }
  const { uid } = session.authUser;
  const ownerUid = getAccountDataOwner() || uid;
  if (markExplicit) markExplicitPushOptIn({ userId: uid, storeId: store.id });

  const isStillWanted = watchForSwitchOff();
  const tokenDetails = await getNotificationToken(nativeToken);
  const record = await buildPushTokenRecord({
    tokenDetails,
    ...describeUser(session, session.authUser),
    store,
    accountOwnerUid: ownerUid,
    profileInviteSessionId: resolveStoreMediaOwner(store.id, uid, invited).profileInviteSessionId,
    binaryUpdates: getDistributionPolicy().binaryUpdates,
    source,
    serverTime: serverTimestamp(),
  });
  if (!isStillWanted()) return undefined;

  const { docId } = tokenDetails;
  const signature = signPushTokenRecord(record);
  const written = readWrittenSignature(uid, docId);
  if (force || shouldWritePushTokenRecord(signature, written)) {
    const isNew = signature !== written.signature;
    const change = isNew ? { ...record, createdAt: serverTimestamp() } : record;
    await awaitCloudWrite(() => setDoc(ownerDoc(ownerUid, "notification_tokens", docId), change, { merge: true }));
    if (!isStillWanted()) return undefined;
    keepWrittenSignature(uid, docId, signature);
  }
  markLocalPushRegistered(uid, docId, record);
  refreshPushRegistrationStatus();
  return tokenDetails;
}

function describeUser(session: Session, { uid, email, displayName }: AuthUser) {
  const { currentUserData } = session;
  const profile = getEffectiveProfile(session, useCollections.getState());
  const role = profile?.role || (currentUserData?.role === "master" ? "master" : "user");
  return { user: { uid, email, name: displayName || currentUserData?.name }, profile, role };
}

let switchOffs = 0;

/** Somebody may switch it off, or leave, while a token is on its way. */
function watchForSwitchOff(): () => boolean {
  const [epoch, count] = [getAccountEpoch(), switchOffs];
  return () => epoch === getAccountEpoch() && count === switchOffs;
}

/** For somebody who wants no more notices on this device. Never fails. */
export const disableDevicePushNotifications = () => switchOff(USER_DISABLED_DEVICE);

/** Whoever signs in next gets none of this person's notices; they themselves get them again when they come back. */
export async function signDeviceOutOfPush(): Promise<void> {
  switchOffs++;
  if (refreshPushRegistrationStatus()?.enabled) await switchOff("signed_out");
}

/** Nobody waits longer to leave. */
const SWITCH_OFF_LIMIT_MS = 4_000;

async function switchOff(reason: string): Promise<void> {
  const scope = getOptInScope();
  const isAllowed = isQuorviNativeAndroid() || readWebNotificationPermission() === "granted";
  if (!scope || !isAllowed) return;
  switchOffs++;
  const { userId } = scope;
  const { tokenId } = getPushRegistrationStatus(scope);
  const place = ownerDoc(getAccountDataOwner() || userId, "notification_tokens", tokenId);
  markLocalPushDisabled(userId, tokenId, reason);
  clearExplicitPushOptIn(scope);
  forgetWrittenSignature(userId, tokenId);
  refreshPushRegistrationStatus();

  const now = serverTimestamp();
  const change = { enabled: false, disabledAt: now, disabledReason: reason, updatedAt: now, lastSeenAt: now };
  await Promise.allSettled([
    awaitCloudWrite(() => setDoc(place, change, { merge: true }), SWITCH_OFF_LIMIT_MS),
    withTimeout(dropPushSubscription(), SWITCH_OFF_LIMIT_MS),
  ]);
}

function getOptInScope() {
  const session = useSession.getState();
  const userId = session.authUser?.uid;
  const storeId = getActiveStoreId(session);
  return userId && storeId ? { userId, storeId } : null;
}

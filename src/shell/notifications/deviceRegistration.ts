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
  type OptInScope,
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
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId, getEffectiveProfile } from "../state/storeViews";

/**
 * Whether this device hears of what happens in the store while nobody looks at it. The cloud keeps a record of each device,
 * which names the store and the profile that are open on it.
 *
 *   unknown ──register──> registered <──register── off
 *                             └──── switch off, sign out ────^
 */
export const usePushRegistration = create<{ status: PushRegistrationStatus | null }>(() => ({ status: null }));

/** The device's registration; null if nobody is there, or no store is open. */
export function refreshPushRegistrationStatus(scope = getOptInScope()): PushRegistrationStatus | null {
  const status = scope.userId && scope.storeId ? getPushRegistrationStatus(scope) : null;
  usePushRegistration.setState({ status });
  return status;
}

interface RegistrationRequest {
  /** Writes to the cloud also when it should know already. */
  force?: boolean;
  source?: string;
  /** True if somebody asked for it here. */
  markExplicit?: boolean;
  /** A token that the Android shell has just reported. */
  nativeToken?: string;
}

/** Rejects when the device gets no token, or the cloud doesn't take the record. */
export async function registerDeviceForPush({
  force = false,
  source = "notification_settings",
  markExplicit = true,
  nativeToken,
}: RegistrationRequest = {}): Promise<NotificationTokenDetails | undefined> {
  const place = findPlaceToRegister();
  if (!place) return undefined;
  const { user, store, accountOwnerUid } = place;
  if (markExplicit) markExplicitPushOptIn({ userId: user.uid, storeId: store.id });

  const isStillWanted = watchForSwitchOff();
  const tokenDetails = await getNotificationToken(nativeToken);
  const record = await buildPushTokenRecord({ ...place, tokenDetails, source, serverTime: serverTimestamp() });
  if (!isStillWanted()) return undefined;

  const { docId } = tokenDetails;
  const signature = signPushTokenRecord(record);
  const written = readWrittenSignature(user.uid, docId);
  if (force || shouldWritePushTokenRecord(signature, written)) {
    const isNew = signature !== written.signature;
    await writeDevice(accountOwnerUid, docId, isNew ? { ...record, createdAt: serverTimestamp() } : record);
    if (!isStillWanted()) return undefined;
    keepWrittenSignature(user.uid, docId, signature);
  }
  markLocalPushRegistered(user.uid, docId, record);
  refreshPushRegistrationStatus();
  return tokenDetails;
}

/** Finds the person and the store to register for, and says what is missing. */
function findPlaceToRegister() {
  const session = useSession.getState();
  const collections = useCollections.getState();
  const { authUser, currentUserData } = session;
  const store = getActiveStore(session, collections);
  if (!authUser || !store) {
    const missing = authUser ? "Selecciona una tienda" : "Inicia sesion";
    showNotification(`${missing} antes de activar notificaciones.`, "error");
    return undefined;
  }
  const { uid, email, displayName } = authUser;
  const profile = getEffectiveProfile(session, collections);
  const { profileInviteSessionId } = resolveStoreMediaOwner(store.id, uid, useInvite.getState().session);
  return {
    user: { uid, email, name: displayName || currentUserData?.name },
    store,
    profile,
    role: profile?.role || (currentUserData?.role === "master" ? "master" : "user"),
    accountOwnerUid: getAccountDataOwner() || uid,
    profileInviteSessionId,
    binaryUpdates: getDistributionPolicy().binaryUpdates,
  };
}

function writeDevice(ownerUid: string, tokenId: string, change: object, limitMs?: number): Promise<void> {
  const place = ownerDoc(ownerUid, "notification_tokens", tokenId);
  return awaitCloudWrite(() => setDoc(place, change, { merge: true }), limitMs);
}

let switchOffs = 0;

/** Notices if somebody switches notices off, or leaves, while a token is being fetched. */
function watchForSwitchOff(): () => boolean {
  const [epoch, count] = [getAccountEpoch(), switchOffs];
  return () => epoch === getAccountEpoch() && count === switchOffs;
}

/** Switches notices off on this device for somebody who wants no more. Never fails. */
export const disableDevicePushNotifications = () => switchOff(USER_DISABLED_DEVICE);

/**
 * Signs the device out of notices. The next person gets none of the last one's, who get them again when they return.
 */
export async function signDeviceOutOfPush(): Promise<void> {
  switchOffs++;
  if (refreshPushRegistrationStatus()?.enabled) await switchOff("signed_out");
}

/** The longest time that somebody waits to leave. */
const SWITCH_OFF_LIMIT_MS = 4_000;

async function switchOff(reason: string): Promise<void> {
  const isAllowed = isQuorviNativeAndroid() || readWebNotificationPermission() === "granted";
  const scope = getOptInScope();
  const { tokenId } = refreshPushRegistrationStatus(scope) ?? {};
  if (!isAllowed || !tokenId) return;
  switchOffs++;
  const { userId } = scope;
  markLocalPushDisabled(userId, tokenId, reason);
  clearExplicitPushOptIn(scope);
  forgetWrittenSignature(userId, tokenId);
  refreshPushRegistrationStatus();

  const now = serverTimestamp();
  const change = { enabled: false, disabledAt: now, disabledReason: reason, updatedAt: now, lastSeenAt: now };
  const [telling] = await Promise.allSettled([
    writeDevice(getAccountDataOwner() || userId, tokenId, change, SWITCH_OFF_LIMIT_MS),
    withTimeout(dropPushSubscription(), SWITCH_OFF_LIMIT_MS),
  ]);
  if (telling.status === "fulfilled") keepWrittenSignature(userId, tokenId, SWITCHED_OFF);
}

/** Stands in place of a record's signature. */
const SWITCHED_OFF = "off";

/**
 * Repeats a switch-off that happened without a network: the cloud didn't hear of it and Android kept its token, so
 * notices would go on coming.
 */
export async function keepSwitchedOff(): Promise<void> {
  const scope = getOptInScope();
  const { tokenId = "" } = refreshPushRegistrationStatus(scope) ?? {};
  const isKnown = readWrittenSignature(scope.userId, tokenId).signature === SWITCHED_OFF;
  if (!isKnown) await disableDevicePushNotifications();
}

function getOptInScope(): OptInScope {
  const session = useSession.getState();
  return { userId: session.authUser?.uid ?? "", storeId: getActiveStoreId(session) };
}

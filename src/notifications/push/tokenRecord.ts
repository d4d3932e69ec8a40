/*
 * Builds the record that lets a device receive a store's notices, and decides whether it has to be
 * written again. The record combines the token's details, the account, the store and what the
 * device reports about itself. Its signature covers only some of those fields, and is compared
 * with the signature of the last write. Nothing here writes or remembers anything: the caller
 * passes in what was last written.
 */
import { stableStringify } from "../../core/rules/fingerprint";
import { APP_VERSION } from "../../core/settings/buildInfo";
import { redactPushText } from "../noticeText";
import { getNotificationCapabilities } from "./capabilities";
import { hashNotificationToken, type NotificationTokenDetails } from "./pushToken";

/** The record of a device that receives notices about a store. */
export interface PushTokenRecord {
  token: string;
  tokenHash: string;
  userId: string;
  accountOwnerUid: string;
  accessType: "profile_invite" | "account";
  profileInviteSessionId: string;
  userEmail: string;
  userName: string;
  storeId: string;
  storeName: string;
  profileId: string;
  profileName: string;
  role: string;
  origin: string;
  host: string;
  appMode: string;
  deviceId: string;
  platform: string;
  browser: string;
  pwaInstalled: boolean;
  permission: string;
  /**
   * Holds the same redacted text as userAgent, cut to 280 characters.
   */
  userAgentSanitized: string;
  userAgent: string;
  enabled: true;
  /** What caused the device to write the record. */
  source: string;
  appVersion: string;
  binaryUpdates: string;
  auditVersion: 3;
  updatedAt: unknown;
  lastSeenAt: unknown;
}

interface Registration {
  tokenDetails: NotificationTokenDetails;
  user: { uid: string; email?: string | null; name?: string | null };
  store: { id: string; name?: unknown };
  profile: { id: string; name?: unknown } | null;
  role: string;
  accountOwnerUid: string;
  /** The id of the invitation's session. Empty on the owner's own devices. */
  profileInviteSessionId: string;
  binaryUpdates: string;
  source: string;
  /** The SDK's placeholder for the cloud's time. */
  serverTime: unknown;
}

export async function buildPushTokenRecord({
  tokenDetails: { token, deviceId, ...device },
  user,
  store,
  profile,
  role,
  serverTime,
  ...registration
}: Registration): Promise<PushTokenRecord> {
  const { permission, pwaInstalled, browserFamily, nativeAndroid } = getNotificationCapabilities();
  const userId = sanitizeNotificationId(user.uid);
  // Without an owner's id the user counts as the owner, so the record never points to nobody on
  // that account.
  const accountOwnerUid = sanitizeNotificationId(registration.accountOwnerUid || user.uid);
  // Both conditions are needed: a session id on one of the owner's own devices doesn't make it an
  // invited one. The ids are compared after cleaning, in the form in which they are stored.
  const isInvited = registration.profileInviteSessionId !== "" && userId !== accountOwnerUid;
  const userAgent = redactPushText(device.userAgent, 280);
  return {
    token,
    tokenHash: await hashNotificationToken(token),
    userId,
    accountOwnerUid,
    accessType: isInvited ? "profile_invite" : "account",
    profileInviteSessionId: isInvited ? sanitizeNotificationId(registration.profileInviteSessionId, 380) : "",
    userEmail: user.email ?? "",
    userName: redactPushText(user.name, 120),
    storeId: store.id,
    storeName: redactPushText(store.name, 140),
    profileId: profile?.id ?? "",
    profileName: redactPushText(profile?.name, 120),
    role: redactPushText(role, 80),
    origin: redactPushText(device.origin, 180),
    host: redactPushText(device.host, 120),
    appMode: device.appMode,
    deviceId,
    platform: redactPushText(device.platform, 80),
    browser: nativeAndroid ? "android-apk" : browserFamily,
    pwaInstalled,
    permission: nativeAndroid ? "granted" : permission,
    userAgentSanitized: userAgent,
    userAgent,
    enabled: true,
    source: registration.source,
    appVersion: APP_VERSION,
    binaryUpdates: registration.binaryUpdates,
    auditVersion: 3,
    updatedAt: serverTime,
    lastSeenAt: serverTime,
  };
}

/**
 * Returns a text that identifies the content of the record. The device stores it, and writes to the cloud only when it
 * has changed.
 */
export function signPushTokenRecord(record: PushTokenRecord): string {
  // The times are left out: they belong to the moment of writing, not to the content. A change of
  // only a name, the permission or the app's version doesn't alter the signature either, and
  // reaches the cloud with the next write.
  const { tokenHash, userId, accountOwnerUid, storeId, role, origin, host, appMode, binaryUpdates, deviceId } = record;
  const { profileId, accessType, profileInviteSessionId } = record;
  return stableStringify({
    tokenHash,
    userId,
    accountOwnerUid,
    storeId,
    role,
    origin,
    host,
    appMode,
    binaryUpdates,
    deviceId,
    profileId,
    accessType,
    profileInviteSessionId,
  });
}

/** The signature that this device last wrote, and when. */
export interface WrittenSignature {
  signature: string;
  writtenAt: number;
}

/**
 * Six hours. An unchanged record is written again after this time, which renews lastSeenAt.
 */
const WRITE_AGAIN_MS = 6 * 60 * 60_000;

/**
 * With an unchanged signature written at 10:00, the answer is false at 15:59 and true at 16:00. A
 * different signature is written at once.
 */
export function shouldWritePushTokenRecord(signature: string, written: WrittenSignature, now = Date.now()): boolean {
  return signature !== written.signature || now - written.writtenAt >= WRITE_AGAIN_MS;
}

/**
 * Keeps ASCII letters, digits, underscores and hyphens, then cuts. For example, "ab/c.1" becomes
 * "abc1".
 */
function sanitizeNotificationId(id: string, maxLength = 128): string {
  return id.replace(/[^\w-]/g, "").slice(0, maxLength);
}

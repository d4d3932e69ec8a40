/*
 * Keeps the device's own account of its push registration in device storage, under three kinds of
 * keys. The registration record is changed by merging patches, so marking it registered, disabled
 * or failed leaves the other fields alone. The opt-in mark is separate and also depends on the
 * store. The signature of the last cloud write has its own entries, so forgetting it doesn't touch
 * the record. getPushRegistrationStatus joins the record and the opt-in mark with the current
 * capabilities.
 */
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { readStored, readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { redactPushText } from "../noticeText";
import { getNotificationCapabilities, type PushPermission } from "./capabilities";
import { describePushDevice, getNotificationDeviceId, toKeyPart } from "./pushDevice";
import type { PushTokenRecord, WrittenSignature } from "./tokenRecord";

/**
 * What the device remembers of its registration. The settings page shows it, and it prevents needless writes to the
 * cloud.
 */
interface LocalPushRegistration {
  enabled?: boolean;
  tokenId?: string;
  tokenHash?: string;
  /**
   * A shortened form for display. The whole token isn't part of this record.
   */
  tokenPreview?: string;
  platform?: string;
  browser?: string;
  permission?: string;
  pwaInstalled?: boolean;
  lastRegisteredAt?: string;
  lastSeenAt?: string;
  lastError?: string;
  disabledReason?: string;
  disabledAt?: string;
  updatedAt?: string;
}

const REGISTRATION_KEY = "quorvi-notification-token-registration";

function readLocalPushRegistration(userId: string, tokenId: string): LocalPushRegistration {
  return toFields(readStoredJson(registrationKey(userId, tokenId)));
}

/**
 * Merges the patch over the stored record and returns the result. A field that the patch leaves
 * out keeps its value, while one given as undefined is dropped, because JSON.stringify skips it.
 */
function writeLocalPushRegistration(
  userId: string,
  tokenId: string,
  patch: LocalPushRegistration,
): LocalPushRegistration {
  const updatedAt = patch.updatedAt ?? new Date().toISOString();
  const registration = { ...readLocalPushRegistration(userId, tokenId), ...patch, updatedAt };
  writeStored(registrationKey(userId, tokenId), JSON.stringify(registration));
  return registration;
}

type Registered = Pick<PushTokenRecord, "token" | "tokenHash" | "platform" | "browser" | "permission" | "pwaInstalled">;

/**
 * Stores the hash and a preview in place of the token. The empty lastError clears an earlier
 * failure. An old disabledReason stays in the record, but the status hides it while enabled is
 * true.
 */
export function markLocalPushRegistered(userId: string, tokenId: string, registered: Registered) {
  const { token, tokenHash, platform, browser, permission, pwaInstalled } = registered;
  const now = new Date().toISOString();
  return writeLocalPushRegistration(userId, tokenId, {
    enabled: true,
    tokenId,
    tokenHash,
    tokenPreview: formatPushTokenPreview(token),
    platform,
    browser,
    permission,
    pwaInstalled,
    lastError: "",
    lastRegisteredAt: now,
    lastSeenAt: now,
  });
}

/** The reason when somebody has switched notices off on this device. Then only they can switch them on again. */
export const USER_DISABLED_DEVICE = "user_disabled_device";

/**
 * Keeps the token fields, so the settings page can still show which registration was switched off.
 * Without a reason, the person's own choice is assumed.
 */
export function markLocalPushDisabled(userId: string, tokenId: string, reason = USER_DISABLED_DEVICE) {
  const disabledReason = redactPushText(reason, 120);
  const disabledAt = new Date().toISOString();
  return writeLocalPushRegistration(userId, tokenId, { enabled: false, disabledReason, disabledAt });
}

/**
 * Leaves enabled as it was: a failed attempt doesn't turn an existing registration off.
 */
export function recordLocalPushError(userId: string, tokenId: string, error: unknown) {
  return writeLocalPushRegistration(userId, tokenId, { lastError: redactPushText(error, 220) });
}

export function formatPushTokenPreview(token: string): string {
  // With 14 characters or fewer, the two ends of six would reveal nearly everything, so a fixed
  // text is shown. An empty token stays empty.
  if (token.length <= 14) return token && "[token registrado]";
  // From 15 characters on, "123456789012345" becomes "123456...012345".
  return `${token.slice(0, 6)}...${token.slice(-6)}`;
}

/** The person who asked for notices on this device, and the store. */
export interface OptInScope {
  userId: string;
  storeId: string;
}

/**
 * The time is stored as the value, but the check below looks only at whether the entry exists.
 */
export const markExplicitPushOptIn = (scope: OptInScope) => writeStored(optInKey(scope), new Date().toISOString());
const hasExplicitPushOptIn = (scope: OptInScope) => readStored(optInKey(scope)) !== null;
export const clearExplicitPushOptIn = (scope: OptInScope) => removeStored(optInKey(scope));

/**
 * Without a stored signature this gives an empty text. A missing or unreadable time becomes 0, the
 * start of the epoch, so it reads as very long ago.
 */
export function readWrittenSignature(userId: string, tokenId: string): WrittenSignature {
  const key = signatureKey(userId, tokenId);
  return { signature: readStored(key) ?? "", writtenAt: Number(readStored(`${key}:writeAt`)) || 0 };
}

/**
 * The time is in milliseconds since the epoch, written as text, which readWrittenSignature turns
 * back into a number.
 */
export function keepWrittenSignature(userId: string, tokenId: string, signature: string): void {
  const key = signatureKey(userId, tokenId);
  writeStored(key, signature);
  writeStored(`${key}:writeAt`, String(Date.now()));
}

/** Deletes the signature, so that the next registration is written in any case. */
export function forgetWrittenSignature(userId: string, tokenId: string): void {
  // Both entries go together, so that no time is left behind without its signature.
  const key = signatureKey(userId, tokenId);
  for (const name of [key, `${key}:writeAt`]) removeStored(name);
}

/** The state of the registration for the settings page. */
export interface PushRegistrationStatus {
  registered: boolean;
  enabled: boolean;
  tokenId: string;
  tokenHash: string;
  tokenPreview: string;
  deviceId: string;
  permission: PushPermission | (string & {});
  platform: string;
  browser: string;
  pwaInstalled: boolean;
  lastRegisteredAt: string;
  lastSeenAt: string;
  lastError: string;
  /** True when somebody has asked for notices on this device. */
  explicit: boolean;
  /** Why notices are off. Empty when they are on. */
  disabledReason: string;
}

/**
 * Stored values come first, and the current capabilities fill the gaps. On a device without an id,
 * this call also creates and stores one, through describePushDevice.
 */
export function getPushRegistrationStatus({ userId, storeId }: OptInScope): PushRegistrationStatus {
  const capabilities = getNotificationCapabilities();
  // The record is looked up under the id computed now. Another edition or host gives another id,
  // and so a separate registration.
  const { docId: tokenId, deviceId } = describePushDevice();
  const stored = readLocalPushRegistration(userId, tokenId);
  // A missing record, or a value other than true, counts as switched off.
  const enabled = stored.enabled === true;
  return {
    registered: enabled && Boolean(stored.tokenId),
    enabled,
    tokenId,
    tokenHash: toText(stored.tokenHash),
    tokenPreview: toText(stored.tokenPreview),
    deviceId,
    permission: stored.permission || capabilities.permission,
    platform: toText(stored.platform),
    browser: stored.browser || capabilities.browserFamily,
    pwaInstalled: stored.pwaInstalled ?? capabilities.pwaInstalled,
    lastRegisteredAt: toText(stored.lastRegisteredAt),
    lastSeenAt: toText(stored.lastSeenAt),
    lastError: toText(stored.lastError),
    explicit: hasExplicitPushOptIn({ userId, storeId }),
    disabledReason: enabled ? "" : toText(stored.disabledReason),
  };
}

/**
 * Both ids pass through toKeyPart, which replaces characters such as ":" with "-", so the colons
 * here only separate the parts.
 */
const registrationKey = (userId: string, tokenId: string) =>
  [REGISTRATION_KEY, toKeyPart(userId), toKeyPart(tokenId)].join(":");

/**
 * The device id is used here instead of the token id, so the mark holds for all editions and hosts
 * that share this storage.
 */
const optInKey = ({ userId, storeId }: OptInScope) =>
  ["quorvi-notification-token-explicit", ...[userId, storeId, getNotificationDeviceId()].map(toKeyPart)].join(":");

const signatureKey = (userId: string, tokenId: string) => `quorvi-fcm-token-signature-${userId}-${tokenId}`;

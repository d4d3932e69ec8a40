import { toFields } from "../core/rules/cloudValues";
import { readStoredJson, writeStored } from "../core/runtime/deviceStorage";

/**
 * What the device remembers of a screen's question about notices: when it asked, and the result. All values are ISO
 * times.
 */
export interface NotificationPermissionMeta {
  updatedAt?: string;
  lastPermissionRequestAt?: string;
  grantedAt?: string;
  deniedAt?: string;
  /** When it was found that this browser doesn't support notices. */
  unsupportedAt?: string;
  /** When the person chose to be reminded later. */
  userDismissedAt?: string;
}

/** Reads the record of one screen. Each has a scope of its own, such as "admin-notifications". */
export function readNotificationPermissionMeta(scope?: string): NotificationPermissionMeta {
  return toFields(readStoredJson(buildNotificationPermissionKey(scope)));
}

export function writeNotificationPermissionMeta(
  fields: NotificationPermissionMeta,
  scope?: string,
): NotificationPermissionMeta {
  const updatedAt = new Date().toISOString();
  const meta = { ...readNotificationPermissionMeta(scope), updatedAt, ...fields };
  writeStored(buildNotificationPermissionKey(scope), JSON.stringify(meta));
  return meta;
}

export function dismissNotificationPermissionPrompt(scope?: string): void {
  writeNotificationPermissionMeta({ userDismissedAt: new Date().toISOString() }, scope);
}

const buildNotificationPermissionKey = (scope = "") => `quorvi-notification-permission:${scope || "global"}`;

import { toFields } from "../core/rules/cloudValues";
import { readStoredJson, writeStored } from "../core/runtime/deviceStorage";

/** What a screen that asks for notices remembers on this device: when it asked, and what came of it. All ISO times. */
export interface NotificationPermissionMeta {
  updatedAt?: string;
  lastPermissionRequestAt?: string;
  grantedAt?: string;
  deniedAt?: string;
  /** This browser has nothing to ask with. */
  unsupportedAt?: string;
  /** The person wanted to be reminded later. */
  userDismissedAt?: string;
}

/** Each asker has a scope of its own, such as "admin-notifications". */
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

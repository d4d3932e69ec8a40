import type { NotificationDispatchPayload } from "../src/core/backend/notificationPayload";
import { getLocalNotificationEvent } from "../src/notifications/noticeEvents";
import { findProfileAtWork } from "./accessRules";
import type { Draft } from "./draft";
import type { PlainRecord } from "./firestore/values";
import { readText } from "./plainData";
import { accountDataPath, PlainDocuments } from "./plainDocuments";
import { sendPush } from "./pushes";

const UNKNOWN_EVENT = { title: "Quorvi", body: "Tienes una notificacion pendiente." };

/** Tells those in the store whom it concerns, and gives on how many devices. */
export function notifyTeam(draft: Draft, notice: NotificationDispatchPayload): number {
  const tokens = findListeners(draft, notice);
  const { title, body } = getLocalNotificationEvent(notice.eventType) ?? UNKNOWN_EVENT;
  for (const token of tokens) sendPush(draft, token, { notification: { title, body }, data: describe(notice) });
  return tokens.length;
}

/** The tokens of the devices that are in use, switched on, and open in this store for somebody whom it concerns. */
function findListeners(draft: Draft, notice: NotificationDispatchPayload): string[] {
  const registrations = new PlainDocuments(draft, accountDataPath(notice.ownerUid)).list("notification_tokens");
  const tokens = registrations
    .filter(([, device]) => device.enabled === true && device.storeId === notice.storeId)
    .filter(([, device]) => concerns(notice, device, findProfileAtWork(draft, notice, readText(device, "userId"))))
    .map(([, device]) => readText(device, "token"));
  return [...new Set(tokens)].filter(Boolean);
}

/** Whoever works on a device counts. On one where no profile is open, it is the person signed in there. */
function concerns(
  { targetProfileIds, targetUserIds }: NotificationDispatchPayload,
  device: PlainRecord,
  profileAtWork: string | undefined,
): boolean {
  if (profileAtWork === undefined) return false;
  const profileId = profileAtWork || readText(device, "profileId");
  if (profileId && targetProfileIds.length > 0) return targetProfileIds.includes(profileId);
  return targetUserIds.includes(readText(device, "userId"));
}

/** A notice with the same tag takes the place of the one that is still shown. */
function describe(notice: NotificationDispatchPayload): Record<string, string> {
  const { eventType, storeId, threadId, authorizationId, route, dedupeKey, sourceModule } = notice;
  const facts = { storeId, threadId, authorizationId, dedupeKey, sourceModule, tag: dedupeKey };
  const known = Object.entries(facts).filter(([, value]) => value !== "");
  return { type: eventType, eventType, route, url: route, ...Object.fromEntries(known) };
}

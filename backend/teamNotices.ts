import {
  buildNotificationDispatchPayload,
  type NotificationDispatchPayload,
} from "../src/core/backend/notificationPayload";
import type { TeamProfile } from "../src/core/rules/profiles";
import { type Listeners, listEventTargets } from "../src/notifications/eventTargets";
import { getLocalNotificationEvent } from "../src/notifications/noticeEvents";
import { findProfileAtWork, type StorePlace } from "./accessRules";
import type { Draft } from "./draft";
import type { PlainRecord } from "./firestore/values";
import { readText } from "./plainData";
import { accountDataPath, PlainDocuments } from "./plainDocuments";
import { type PushDevice, sendPush, toPushDevice } from "./pushes";

const UNKNOWN_EVENT = { title: "Quorvi", body: "Tienes una notificacion pendiente." };

interface Arrival extends Pick<NotificationDispatchPayload, "eventType" | "sourceModule" | "route"> {
  listeners: Listeners;
  /** The id of what has come or happened. */
  id: string;
  createdAt: string;
}

/** Notifies the people who look after what has come from outside, unless the store has turned such notices off. */
export function notifyStaff(draft: Draft, place: StorePlace, arrival: Arrival): void {
  const store = new PlainDocuments(draft, accountDataPath(place.ownerUid)).get("stores", place.storeId);
  if (store?.notificationOrdersEnabled !== false) notifyListeners(draft, place, arrival);
}

/** Notifies those of the team whom such news concerns, once on each of their devices. */
export function notifyListeners(draft: Draft, { ownerUid, storeId }: StorePlace, arrival: Arrival): void {
  const { listeners, id, createdAt, ...notice } = arrival;
  const team = new PlainDocuments(draft, accountDataPath(ownerUid))
    .list("profiles")
    .filter(([, profile]) => profile.storeId === storeId)
    .map(([profileId, profile]) => ({ ...profile, id: profileId }) as TeamProfile);
  const dedupeKey = [notice.eventType, storeId, id, createdAt].join(":");
  const payload = buildNotificationDispatchPayload({
    ...notice,
    ownerUid,
    storeId,
    threadId: id,
    targetUserIds: [ownerUid],
    targetProfileIds: listEventTargets(team, listeners),
    dedupeKey,
  });
  // An order can arrive first in the till's inbox and later in the kitchen, so the page is part of the name.
  notifyTeam(draft, payload, `${dedupeKey} ${notice.route}`);
}

/** Notifies the people in the store whom it concerns. Returns the number of their devices. */
export const notifyTeam = (draft: Draft, notice: NotificationDispatchPayload, name?: string): number =>
  sendNotice(draft, findListeners(draft, notice), notice, name);

/** Sends a notice once to each device, however many people are signed up there. Returns the number of devices. */
export function sendNotice(
  draft: Draft,
  devices: readonly PushDevice[],
  notice: NotificationDispatchPayload,
  name?: string,
): number {
  const { title, body } = getLocalNotificationEvent(notice.eventType) ?? UNKNOWN_EVENT;
  return sendPush(draft, devices, { notification: { title, body }, data: describe(notice) }, name);
}

/**
 * Lists the devices that are in use, have notices switched on, and are open in this store for somebody whom it
 * concerns.
 */
function findListeners(draft: Draft, notice: NotificationDispatchPayload): PushDevice[] {
  const registrations = new PlainDocuments(draft, accountDataPath(notice.ownerUid)).list("notification_tokens");
  return registrations
    .filter(([, device]) => device.enabled === true && device.storeId === notice.storeId)
    .filter(([, device]) => concerns(notice, device, findProfileAtWork(draft, notice, readText(device, "userId"))))
    .map((registration) => toPushDevice(notice.ownerUid, registration));
}

/**
 * Returns true when the notice concerns whoever works on the device. If no profile is open there, the person who is
 * signed in counts.
 */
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

/** Describes the notice in texts. A new notice replaces one with the same `tag` that is still shown. */
function describe(notice: NotificationDispatchPayload): Record<string, string> {
  const { eventType, storeId, threadId, authorizationId, route, dedupeKey, sourceModule } = notice;
  const facts = { storeId, threadId, authorizationId, dedupeKey, sourceModule, tag: dedupeKey };
  const known = Object.entries(facts).filter(([, value]) => value !== "");
  return { type: eventType, eventType, route, url: route, ...Object.fromEntries(known) };
}

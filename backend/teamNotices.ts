import {
  buildNotificationDispatchPayload,
  type NotificationDispatchPayload,
} from "../src/core/backend/notificationPayload";
import type { TeamProfile } from "../src/core/rules/profiles";
import { type Listeners, listApprovers, listEventTargets } from "../src/notifications/eventTargets";
import { getLocalNotificationEvent } from "../src/notifications/noticeEvents";
import type { Draft } from "./draft";
import type { PlainRecord } from "./firestore/values";
import { readText } from "./plainData";
import { accountDataPath, PlainDocuments } from "./plainDocuments";
import { type PushDevice, sendPush, toPushDevice } from "./pushes";
import { findProfileAtWork } from "./rights/storeAccess";
import type { StorePlace } from "./storePlace";
import { listPossibleStaff } from "./storeTeam";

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
  const dedupeKey = [notice.eventType, storeId, id, createdAt].join(":");
  const payload = buildNotificationDispatchPayload({
    ...notice,
    ownerUid,
    storeId,
    threadId: id,
    targetUserIds: [ownerUid],
    targetProfileIds: listEventTargets(listTeam(draft, { ownerUid, storeId }), listeners),
    dedupeKey,
  });
  // An order can arrive first in the till's inbox and later in the kitchen, so the page is part of the name.
  notifyTeam(draft, payload, `${dedupeKey} ${notice.route}`);
}

const listTeam = (draft: Draft, { ownerUid, storeId }: StorePlace): TeamProfile[] =>
  listPossibleStaff(new PlainDocuments(draft, accountDataPath(ownerUid)), storeId);

/** Those who look after what a colleague has done, by the part of the application where they did it. */
const LISTENERS = new Map<string, Listeners>([
  ["inventory", "inventory"],
  ["orders", "orders"],
  ["custom_orders", "orders"],
  ["shipping_99envios", "shipping"],
]);

/**
 * Adds whom a notice concerns to those whom the device has named: it may not know who helps out here from another store, and
 * on one of these colleagues' devices nobody of the team is known.
 */
export function nameListeners(draft: Draft, notice: NotificationDispatchPayload): NotificationDispatchPayload {
  const concerned = listConcerned(listTeam(draft, notice), notice).filter((id) => id !== notice.actorProfileId);
  return { ...notice, targetProfileIds: [...new Set([...notice.targetProfileIds, ...concerned])] };
}

function listConcerned(team: TeamProfile[], { eventType, sourceModule }: NotificationDispatchPayload): string[] {
  if (APPROVAL_REQUESTS.includes(eventType)) return listApprovers(team, eventType);
  const listeners = LISTENERS.get(sourceModule);
  return listeners ? listEventTargets(team, listeners) : [];
}

/** Notifies the people whom it concerns. Returns the number of their devices. */
export function notifyTeam(draft: Draft, notice: NotificationDispatchPayload, name?: string): number {
  const { here, elsewhere } = findListeners(draft, notice);
  const deviceCount = sendNotice(draft, here, notice, { name });
  if (elsewhere.length === 0) return deviceCount;
  const store = new PlainDocuments(draft, accountDataPath(notice.ownerUid)).get("stores", notice.storeId);
  const storeName = readText(store ?? {}, "name") || "Otra tienda";
  return deviceCount + sendNotice(draft, elsewhere, notice, { name: name && `${name} elsewhere`, storeName });
}

interface NoticeOptions {
  name?: string;
  /** The store's name, for people who have another one open. */
  storeName?: string;
}

/** Sends a notice once to each device, however many people are signed up there. Returns the number of devices. */
export function sendNotice(
  draft: Draft,
  devices: readonly PushDevice[],
  notice: NotificationDispatchPayload,
  { name, storeName }: NoticeOptions = {},
): number {
  const { title, body } = getLocalNotificationEvent(notice.eventType) ?? UNKNOWN_EVENT;
  const notification = { title, body: storeName ? `${storeName}: ${body}` : body };
  return sendPush(draft, devices, { notification, data: describe(notice) }, name);
}

/**
 * Lists the devices that are in use, have notices switched on, and are open for somebody whom it concerns: in this store
 * or, if somebody waits for an approval there, in another one of the owner's.
 */
function findListeners(draft: Draft, notice: NotificationDispatchPayload): Record<"here" | "elsewhere", PushDevice[]> {
  const account = new PlainDocuments(draft, accountDataPath(notice.ownerUid));
  const devices = account.list("notification_tokens").filter(([, device]) => device.enabled === true);
  const here = devices
    .filter(([, device]) => device.storeId === notice.storeId)
    .filter(([, device]) => concerns(notice, device, findProfileAtWork(draft, notice, readText(device, "userId"))));
  const elsewhere = APPROVAL_REQUESTS.includes(notice.eventType)
    ? devices.filter(([, device]) => device.storeId !== notice.storeId && isOpenForOwner(account, notice, device))
    : [];
  const toDevice = (registration: (typeof devices)[number]) => toPushDevice(notice.ownerUid, registration);
  return { here: here.map(toDevice), elsewhere: elsewhere.map(toDevice) };
}

/** A customer may be waiting at the counter for the answer. */
const APPROVAL_REQUESTS = ["admin_authorization_requested", "discount_authorization_requested"];

/** Returns true for a device of the owner's own on which no profile is open, or an administrator's. */
function isOpenForOwner(
  account: PlainDocuments,
  { ownerUid, targetUserIds }: NotificationDispatchPayload,
  device: PlainRecord,
): boolean {
  if (readText(device, "userId") !== ownerUid || !targetUserIds.includes(ownerUid)) return false;
  const profileId = readText(device, "profileId");
  // Where the open store has no profiles, the device itself says that an administrator works there.
  return profileId === "" || (account.get("profiles", profileId) ?? device).role === "master";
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

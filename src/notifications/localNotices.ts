import { isRecord, toStableFingerprintValue } from "../core/rules/cloudValues";
import { drawRandomCharacters } from "../core/rules/codes";
import { toText } from "../core/rules/text";
import { listStoredKeys, readStored, readStoredJson, removeStored, writeStored } from "../core/runtime/deviceStorage";
import { getLocalNotificationEvent, type LocalNotificationEvent } from "./noticeEvents";
import { redactNotificationText } from "./noticeText";

/**
 * A short notice for the person who uses this device. Each is announced to the page once, and the newest ones are
 * stored on the device, in one list for each scope. The same notice isn't repeated until its cooldown has passed.
 */
export interface LocalNotification {
  id: string;
  eventType: string;
  category: string;
  priority: string;
  title: string;
  body: string;
  sourceModule: string;
  /** The page of the application that the notice opens. */
  deeplink: string;
  dedupeKey: string;
  createdAt: string;
  readAt: string;
  metadata: Record<string, string | number | boolean | null | undefined>;
}

/** The fields of a new notice. Missing ones are taken from the entry for its type in `noticeEvents`. */
export interface NoticeRequest extends Partial<Omit<LocalNotification, "metadata">> {
  metadata?: object;
  cooldownMs?: number;
}

interface NoticeOptions {
  scopeKey?: string;
  /** The cooldown for types that `noticeEvents` doesn't contain. */
  cooldownMs?: number;
  now?: number;
  /** False when the caller shows the notice in another way. */
  emit?: boolean;
}

/** The event that is dispatched on the window for each new notice. Its `detail` is the notice. */
export const LOCAL_NOTIFICATION_CREATED_EVENT = "quorvi:local-notification";

const LIST_KEY = "quorvi-local-notifications:";
const COOLDOWN_KEY = "quorvi-local-notification-cooldown:";
const MAX_NOTICES = 60;
const DEFAULT_COOLDOWN_MS = 60 * 60_000;
/** The time after which a stamp can be deleted. No cooldown is longer. */
const STAMP_LIFETIME_MS = 24 * 60 * 60_000;

/**
 * Creates a notice unless the same one was created within its cooldown. Never throws: without storage every notice is
 * announced, but none is stored.
 */
export function createLocalNotification(
  request: NoticeRequest,
  { scopeKey, cooldownMs, now = Date.now(), emit = true }: NoticeOptions = {},
): { created: boolean; notification: LocalNotification | null } {
  const event = findEvent(request);
  const dedupeKey = request.dedupeKey || event?.dedupeKey || request.eventType || request.id || "local";
  const cooldown = request.cooldownMs || event?.cooldownMs || cooldownMs || DEFAULT_COOLDOWN_MS;
  const scope = scopeKey || "global";
  const stampKey = `${COOLDOWN_KEY}${scope}:${dedupeKey}`;
  const toldAt = Number(readStored(stampKey)) || 0;
  if (toldAt && now - toldAt < cooldown) return { created: false, notification: null };

  const notification = normalizeLocalNotification({ ...request, dedupeKey }, now);
  keepNotice(scope, notification);
  removeOldStamps(now);
  writeStored(stampKey, String(now));
  if (emit) window.dispatchEvent(new CustomEvent(LOCAL_NOTIFICATION_CREATED_EVENT, { detail: notification }));
  return { created: true, notification };
}

export function normalizeLocalNotification(request: NoticeRequest, now = Date.now()): LocalNotification {
  const event = findEvent(request);
  const eventType = request.eventType || event?.id || request.id || "custom_local_notification";
  const ownId = request.id === eventType ? "" : request.id;
  return {
    id: ownId || `${eventType}-${Date.now().toString(36)}-${drawRandomCharacters(6)}`,
    eventType,
    category: request.category || event?.category || "system",
    priority: request.priority || event?.priority || "info",
    title: redactNotificationText(request.title || event?.title || "Quorvi", 90),
    body: redactNotificationText(request.body || event?.body || "Tienes un aviso pendiente.", 220),
    sourceModule: request.sourceModule || event?.sourceModule || "system",
    deeplink: redactNotificationText(request.deeplink || event?.deeplink || "/", 160),
    dedupeKey: redactNotificationText(request.dedupeKey || event?.dedupeKey || eventType, 120),
    createdAt: request.createdAt || new Date(now).toISOString(),
    readAt: request.readAt || "",
    metadata: sanitizeNotificationMetadata(request.metadata),
  };
}

/** Lists the stored notices, newest first. */
export function readLocalNotifications(scopeKey = "global"): LocalNotification[] {
  const stored = readStoredJson(LIST_KEY + scopeKey);
  const notices = Array.isArray(stored) ? stored.filter((notice) => isRecord(notice) && notice.id) : [];
  return (notices as LocalNotification[]).sort((a, b) => toText(b.createdAt).localeCompare(toText(a.createdAt)));
}

function findEvent({ eventType, id }: NoticeRequest): LocalNotificationEvent | null {
  return getLocalNotificationEvent(eventType) ?? getLocalNotificationEvent(id);
}

function keepNotice(scope: string, notification: LocalNotification): void {
  const others = readLocalNotifications(scope).filter(({ id }) => id !== notification.id);
  writeStored(LIST_KEY + scope, JSON.stringify([notification, ...others].slice(0, MAX_NOTICES)));
}

/**
 * Deletes the stamps that each notice leaves. Within a year they would otherwise fill the storage, which waiting carts
 * need too.
 */
function removeOldStamps(now: number): void {
  for (const key of listStoredKeys()) {
    if (key.startsWith(COOLDOWN_KEY) && !(now - Number(readStored(key)) < STAMP_LIFETIME_MS)) removeStored(key);
  }
}

function sanitizeNotificationMetadata(metadata: object = {}): LocalNotification["metadata"] {
  const facts = Object.entries(metadata).map(([name, value]: [string, unknown]) => [
    redactNotificationText(name, 50).replace(/[^\w.-]/g, "_"),
    isSimple(value) ? value : redactNotificationText(writeValue(value), 160),
  ]);
  return Object.fromEntries(facts.filter(([name]) => name));
}

const isSimple = (value: unknown) =>
  value === undefined || value === null || typeof value === "number" || typeof value === "boolean";

const writeValue = (value: unknown) =>
  typeof value === "string" ? value : JSON.stringify(toStableFingerprintValue(value));

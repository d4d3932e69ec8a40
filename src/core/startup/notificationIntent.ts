import { readStoredJson, removeStored, writeStored } from "../runtime/deviceStorage";
import { hostingDomain } from "../settings/deploymentSettings";

/**
 * Where a tapped notification leads. The tap often comes before anybody has signed in, or even starts the application,
 * so it waits on the device until the screen that it names can open. A new tap takes the place of the one before.
 */
export interface PendingNotificationNavigation {
  schemaVersion: 1;
  id: string;
  route: string;
  createdAt: number;
  expiresAt: number;
  /** The profile that is to follow it: the one that was open at the tap. Empty for the next one that opens. */
  profileId: string;
  data: NotificationTarget;
}

interface NotificationTarget {
  route: string;
  url: string;
  open: string;
  panel: string;
  section: string;
  type: string;
  eventType: string;
  sourceModule: string;
  targetHost: string;
  storeId: string;
  threadId: string;
  orderId: string;
  layawayId: string;
  productId: string;
  entityId: string;
  authorizationId: string;
}

/** What came with the notification: anything, from anybody who can send one. */
type Fields = Partial<Record<string, unknown>>;

export interface NotificationPayload {
  notificationId?: unknown;
  id?: unknown;
  profileId?: unknown;
  url?: unknown;
  /** The fields of the notification; without it, they are those of the payload itself. */
  data?: unknown;
}

const STORAGE_KEY = "quorvi:pending-notification-navigation:v1";
const LIFETIME_MS = 48 * 60 * 60_000;

/** Holds the intent while the device's storage is full or refuses it. */
let unstoredIntent: PendingNotificationNavigation | undefined;

/** Null when the notification leads nowhere in this application. */
export function savePendingNotificationNavigation(payload: NotificationPayload): PendingNotificationNavigation | null {
  const intent = buildPendingNotificationNavigation(payload);
  if (intent) store(intent);
  return intent;
}

/**
 * Lets the intent wait on, from now on for this profile alone. Without a profile, it waits for the next one that opens.
 */
export function reservePendingNotificationNavigation(intent: PendingNotificationNavigation, profileId = ""): void {
  if (readPendingFields().id === intent.id) store({ ...intent, profileId });
}

function store(intent: PendingNotificationNavigation): void {
  unstoredIntent = writeStored(STORAGE_KEY, JSON.stringify(intent)) ? undefined : intent;
}

export function readPendingNotificationNavigation(): PendingNotificationNavigation | null {
  const { schemaVersion, id, profileId, route, data, createdAt, expiresAt } = readPendingFields();
  if (!id || schemaVersion !== 1 || !(Number(expiresAt) > Date.now())) {
    clearPendingNotificationNavigation();
    return null;
  }
  return buildPendingNotificationNavigation({ notificationId: id, profileId, url: route, data }, Number(createdAt));
}

/** With an id, clears only the intent that has it: a newer tap may have come while the older one was being followed. */
export function clearPendingNotificationNavigation(id = ""): boolean {
  const pendingId = readPendingFields().id;
  if (id && pendingId && pendingId !== id) return false;
  unstoredIntent = undefined;
  removeStored(STORAGE_KEY);
  return true;
}

function readPendingFields(): Fields {
  return asFields(unstoredIntent) ?? asFields(readStoredJson(STORAGE_KEY)) ?? {};
}

function buildPendingNotificationNavigation(
  payload: NotificationPayload,
  now = Date.now(),
): PendingNotificationNavigation | null {
  const fields = asFields(payload.data) ?? (payload as Fields);
  const route = resolveNotificationRoute(payload.url || fields.url || fields.route || fields.deeplink, fields);
  if (!route) return null;
  const data = describeTarget(route, fields);
  const createdAt = Math.max(0, now || Date.now());
  const subject = `${data.type || data.eventType || "notification"}:${data.threadId || data.orderId || route}`;
  const id = payload.notificationId || payload.id || fields.messageId || fields.dedupeKey || fields.tag || subject;
  return {
    schemaVersion: 1,
    id: cleanIntentValue(id, 180) || `notification-${Date.now()}`,
    route,
    createdAt,
    expiresAt: createdAt + LIFETIME_MS,
    profileId: cleanIntentValue(payload.profileId),
    data,
  };
}

/** The address decides what opens; for the rest, the notification's own fields know better. */
function describeTarget(route: string, fields: Fields): NotificationTarget {
  const query: Fields = Object.fromEntries(new URLSearchParams(route.split("?")[1]));
  const thread = query.threadId || query.orderId;
  const name = (value: unknown) => cleanIntentValue(value, 80);
  return {
    route,
    url: route,
    open: name(query.open || fields.open),
    panel: name(query.panel || fields.panel),
    section: name(query.section || fields.section),
    type: name(fields.type || fields.eventType || fields.notificationType || query.notificationType),
    eventType: name(fields.eventType || fields.type || query.notificationType),
    sourceModule: name(fields.sourceModule),
    targetHost: cleanIntentValue(fields.targetHost || "app", 40),
    storeId: cleanIntentValue(fields.storeId || query.storeId),
    threadId: cleanIntentValue(fields.threadId || fields.orderId || thread),
    orderId: cleanIntentValue(fields.orderId || fields.threadId || thread),
    layawayId: cleanIntentValue(fields.layawayId || query.layawayId),
    productId: cleanIntentValue(fields.productId || query.productId),
    entityId: cleanIntentValue(
      fields.entityId ||
        fields.orderId ||
        fields.layawayId ||
        fields.productId ||
        thread ||
        query.layawayId ||
        query.productId,
    ),
    authorizationId: cleanIntentValue(fields.authorizationId),
  };
}

/** The address inside the application, or an empty text for one that leads out of it. */
export function resolveNotificationRoute(url: unknown, fields: Fields = {}): string {
  const address = String(url ?? "").trim();
  const screen = address || cleanIntentValue(fields.open || fields.type || fields.notificationType, 80);
  if (!address || /^[\w-]+$/.test(address)) return screen && `/?open=${encodeURIComponent(screen)}`;

  const home = globalThis.location?.origin || `https://${hostingDomain}`;
  if (!URL.canParse(address, home)) return "";
  const { origin, hostname, pathname, search } = new URL(address, home);
  const isOurs = origin === home || hostname === hostingDomain || hostname.endsWith(`.${hostingDomain}`);
  // Two slashes at the beginning would name another host.
  return isOurs ? `${pathname.replace(/^\/+/, "/")}${search}`.slice(0, 320) : "";
}

/** Leaves nothing that could end up as markup. */
function cleanIntentValue(value: unknown, limit = 120): string {
  return String(value ?? "")
    .replace(/[^\w./?=&:%+-]/g, "")
    .slice(0, limit);
}

function asFields(value: unknown): Fields | undefined {
  return typeof value === "object" && value !== null && !Array.isArray(value) ? (value as Fields) : undefined;
}

import { asArray, toText } from "../rules/text";

/** Which event of a store somebody else there should hear of, and who: never more about it than where to look. */
export interface NotificationDispatchPayload {
  eventType: string;
  storeId: string;
  ownerUid: string;
  actorUserId: string;
  actorProfileId: string;
  targetUserIds: string[];
  targetProfileIds: string[];
  threadId: string;
  authorizationId: string;
  /** The page that the notification opens. */
  route: string;
  deeplink: string;
  /** A device shows two notices with the same key only once. */
  dedupeKey: string;
  sourceModule: string;
}

const MAX_USER_TARGETS = 8;
const MAX_PROFILE_TARGETS = 20;

export function buildNotificationDispatchPayload({
  targetUserIds,
  targetProfileIds,
  ...request
}: Partial<NotificationDispatchPayload>): NotificationDispatchPayload {
  const route = normalizeDispatchRoute(request.route);
  return {
    eventType: sanitizeDispatchId(request.eventType),
    storeId: sanitizeDispatchId(request.storeId),
    ownerUid: sanitizeDispatchId(request.ownerUid || request.actorUserId),
    actorUserId: sanitizeDispatchId(request.actorUserId),
    actorProfileId: sanitizeDispatchId(request.actorProfileId),
    targetUserIds: listDistinctIds(targetUserIds, MAX_USER_TARGETS),
    targetProfileIds: listDistinctIds(targetProfileIds, MAX_PROFILE_TARGETS),
    threadId: sanitizeDispatchId(request.threadId),
    authorizationId: sanitizeDispatchId(request.authorizationId),
    route,
    deeplink: route,
    dedupeKey: redactDispatchText(request.dedupeKey, 140),
    sourceModule: redactDispatchText(request.sourceModule, 80),
  };
}

function listDistinctIds(ids: unknown, limit: number): string[] {
  const distinct = new Set(asArray(ids).map(sanitizeDispatchId));
  return [...distinct].filter(Boolean).slice(0, limit);
}

function sanitizeDispatchId(id: unknown): string {
  return toText(id)
    .replace(/[^\w-]/g, "")
    .slice(0, 120);
}

/** The text in one line, without any credentials. */
export function redactDispatchText(text: unknown, maxLength = 160): string {
  return maskCredentials(text).replace(/\s+/g, " ").trim().slice(0, maxLength);
}

export function maskCredentials(text: unknown): string {
  return toText(text)
    .replace(/bearer\s+[\w.-]+/gi, "bearer [redacted]")
    .replace(/token[=:]\s*[\w.-]+/gi, "token=[redacted]");
}

/** A notification opens a page of the application, and no other. */
function normalizeDispatchRoute(route: unknown): string {
  const text = redactDispatchText(route, 180);
  // Browsers read a backslash as a slash.
  if (/^(https?:)?[/\\]{2}/i.test(text)) return "/";
  return text.startsWith("?") ? `/${text}` : `/${text.replace(/^[/\\]+/, "")}`;
}

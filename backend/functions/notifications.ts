import { notificationDispatchCallableNames } from "../../src/core/backend/notificationDispatchClient";
import {
  buildNotificationDispatchPayload,
  type NotificationDispatchPayload,
} from "../../src/core/backend/notificationPayload";
import { getLocalNotificationEvent } from "../../src/notifications/noticeEvents";
import { redactPushText } from "../../src/notifications/noticeText";
import { findProfileAtWork } from "../accessRules";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { CallableFunction, FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { storeAccessRefused } from "../plainDocuments";
import { sendPush } from "../pushes";

/** Tells the others who work in a store that something happened there, and never more than that. */
const dispatch: CallableFunction = (request, call) => {
  const notice = buildNotificationDispatchPayload(request);
  if (!call.actsForStore(notice)) throw storeAccessRefused();
  const tokens = findListeners(call, notice);
  if (tokens.length === 0) return { ok: false, skipped: true, reason: "no-registered-device", tokenCount: 0 };
  const { title, body } = getLocalNotificationEvent(notice.eventType) ?? UNKNOWN_EVENT;
  for (const token of tokens) sendPush(call.draft, token, { notification: { title, body }, data: describe(notice) });
  return { ok: true, tokenCount: tokens.length, successCount: tokens.length, failureCount: 0 };
};

export const notificationFunctions: FunctionGroup = {
  ...Object.fromEntries(Object.values(notificationDispatchCallableNames).map((name) => [name, dispatch])),

  /** The makers try the whole way to a device of their own. */
  notificationSendDeveloperTestPush(request, call) {
    const { uid, email = "" } = call.requireCaller();
    if (!listDeveloperEmails().includes(email.toLowerCase())) {
      throw new ServiceError("PERMISSION_DENIED", "Solo los desarrolladores autorizados pueden enviar esta prueba.");
    }
    const tokenId = readText(request, "tokenId");
    const device = tokenId ? call.accountDocuments(uid).get("notification_tokens", tokenId) : undefined;
    const token = device?.enabled === true && device.userId === uid ? readText(device, "token") : "";
    if (!token) return { ok: false, reason: "no-active-token", tokenCount: 0, successCount: 0, failureCount: 0 };
    const [title, body] = [readText(request, "title"), readText(request, "body")].map((text) => redactPushText(text));
    const { route } = buildNotificationDispatchPayload({ route: readText(request, "deeplink") });
    const testId = redactPushText(readText(request, "testId"), 120);
    const data = { type: "developer_test", route, url: route, testId, tag: testId };
    sendPush(call.draft, token, { notification: { title: title || "Quorvi", body: body ?? "" }, data });
    return { ok: true, tokenCount: 1, successCount: 1, failureCount: 0 };
  },
};

const UNKNOWN_EVENT = { title: "Quorvi", body: "Tienes una notificacion pendiente." };

/** The tokens of the devices that are in use, switched on, and open in this store for somebody whom it concerns. */
function findListeners(call: FunctionCall, notice: NotificationDispatchPayload): string[] {
  const registrations = call.accountDocuments(notice.ownerUid).list("notification_tokens");
  const tokens = registrations
    .filter(([, device]) => device.enabled === true && device.storeId === notice.storeId)
    .filter(([, device]) => concerns(notice, device, findProfileAtWork(call.draft, notice, readText(device, "userId"))))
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

/** The same setting that the site is built with. */
function listDeveloperEmails(): string[] {
  return (process.env.VITE_DEVELOPER_EMAILS ?? "").split(",").flatMap((email) => email.trim().toLowerCase() || []);
}

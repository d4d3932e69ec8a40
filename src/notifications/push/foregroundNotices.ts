import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { subscribeNativePushEvents } from "../../core/native/pushRegistration";
import type { Fields } from "../../core/rules/cloudValues";
import { subscribeForwardedPushes } from "../../core/startup/workerListener";
import { createLocalNotification } from "../localNotices";
import { redactPushText } from "../noticeText";

/** A push message that arrives while the application is visible. It is shown as a notice inside the application. */
export interface ForegroundPushNotice {
  type: string;
  title: string;
  body: string;
  messageId: string;
  dedupeKey: string;
  /** The page of the application that the notice opens. */
  deeplink: string;
  targetHost: string;
  data: Fields;
}

interface ReceivedPush {
  notification?: { title?: string; body?: string };
  data?: Fields;
  messageId?: string;
}

/** The scope for notices between the owner and the staff. */
const adminNotificationScopeKey = "admin-notifications";
const foregroundPushCooldownMs = 20_000;

/** Calls back once for each push message, however often it arrives. Resolves to a function that stops this. */
export function subscribeForegroundPushNotices(
  onNotification: (notice: ForegroundPushNotice) => void,
): Promise<() => void> {
  const seenKeys = new Set<string>();
  return subscribeForegroundPushMessages((push) => {
    const notice = normalizeForegroundPush(push);
    const { type: eventType, title, body, deeplink, dedupeKey, targetHost } = notice;
    if (seenKeys.has(dedupeKey)) return;
    seenKeys.add(dedupeKey);
    setTimeout(() => seenKeys.delete(dedupeKey), 4 * foregroundPushCooldownMs);

    const cooldownMs = foregroundPushCooldownMs;
    const metadata = { source: "foreground_fcm", targetHost };
    // The notice isn't announced, because the callback shows it. Otherwise the person would see it twice.
    const options = { scopeKey: adminNotificationScopeKey, cooldownMs, emit: false };
    createLocalNotification({ eventType, title, body, deeplink, dedupeKey, cooldownMs, metadata }, options);
    onNotification(notice);
  });
}

async function subscribeForegroundPushMessages(onMessage: (push: ReceivedPush) => void): Promise<() => void> {
  if (!isQuorviNativeAndroid()) {
    return subscribeForwardedPushes(({ fcmMessageId, ...push }) => onMessage({ ...push, messageId: fcmMessageId }));
  }
  return subscribeNativePushEvents({
    onForeground: ({ title, body, data }) => onMessage({ notification: { title, body }, data }),
  });
}

export function normalizeForegroundPush({ notification, data = {}, messageId }: ReceivedPush): ForegroundPushNotice {
  const type = redactPushText(data.type || data.eventType || "developer_test", 80);
  const title = redactPushText(notification?.title || data.title || "Quorvi", 90);
  const body = redactPushText(notification?.body || data.body || "Tienes una notificacion pendiente.", 220);
  const id = redactPushText(messageId || data.messageId || data.testId, 120);
  const deeplink = redactPushText(data.url || data.route || "/", 160);
  const defaultHost = type === "chat" || type === "support" ? "chat" : "app";
  const targetHost = redactPushText(data.targetHost || defaultHost, 40);
  return {
    type,
    title,
    body,
    messageId: id,
    dedupeKey: redactPushText(data.dedupeKey || id || [type, title, body].join(":"), 140),
    deeplink,
    targetHost,
    data: { ...data, type, targetHost, url: deeplink },
  };
}

/*
 * Answers the calls that turn an event in a store into pushes. One shared handler serves all the
 * dispatch names: it builds a notice from the request, checks the caller's right to the store,
 * works out the listeners and notifies them through the call's draft. A separate callable lets a
 * developer try a push on one device of their own.
 */
import { notificationDispatchCallableNames } from "../../src/core/backend/notificationDispatchClient";
import { buildNotificationDispatchPayload } from "../../src/core/backend/notificationPayload";
import { redactPushText } from "../../src/notifications/noticeText";
import type { CallableFunction, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { storeAccessRefused } from "../plainDocuments";
import { sendPush, toPushDevice } from "../pushes";
import { requireMaker } from "../rights/makers";
import { nameListeners, notifyTeam } from "../teamNotices";

/** Notifies the others who work in a store that something happened there, and tells them no more than that. */
const dispatch: CallableFunction = (request, call) => {
  const notice = buildNotificationDispatchPayload(request);
  // Checked on the built notice, the same one that picks the listeners, and before anybody is
  // notified.
  if (!call.actsForStore(notice)) throw storeAccessRefused();
  const tokenCount = notifyTeam(call.draft, nameListeners(call.draft, notice));
  if (tokenCount === 0) return { ok: false, skipped: true, reason: "no-registered-device", tokenCount };
  return { ok: true, tokenCount, successCount: tokenCount, failureCount: 0 };
};

export const notificationFunctions: FunctionGroup = {
  ...Object.fromEntries(Object.values(notificationDispatchCallableNames).map((name) => [name, dispatch])),

  /** Sends a test message to a device of Quorvi's own people, so that they can try the whole way. */
  notificationSendDeveloperTestPush(request, call) {
    const { uid } = requireMaker(call, "Solo los desarrolladores autorizados pueden enviar esta prueba.");
    const tokenId = readText(request, "tokenId");
    const device = tokenId ? call.accountDocuments(uid).get("notification_tokens", tokenId) : undefined;
    // The device must be switched on and registered to this very caller; another user's token in
    // the same account counts as absent.
    const known = device?.enabled === true && device.userId === uid ? toPushDevice(uid, [tokenId, device]) : undefined;
    if (!known?.token) return { ok: false, reason: "no-active-token", tokenCount: 0, successCount: 0, failureCount: 0 };
    const [title, body] = [readText(request, "title"), readText(request, "body")].map((text) => redactPushText(text));
    // Borrows the notice builder for its route alone, so that a deeplink is treated like the route
    // of an ordinary notice.
    const { route } = buildNotificationDispatchPayload({ route: readText(request, "deeplink") });
    const testId = redactPushText(readText(request, "testId"), 120);
    const data = { type: "developer_test", route, url: route, testId, tag: testId };
    sendPush(call.draft, [known], { notification: { title: title || "Quorvi", body: body ?? "" }, data });
    return { ok: true, tokenCount: 1, successCount: 1, failureCount: 0 };
  },
};

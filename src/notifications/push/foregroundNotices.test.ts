/*
 * Sends simulated worker messages through the real listener and checks the notices that come out.
 * The first test follows a push over time, from the worker's event to the callback and the stored
 * notice. The table then checks how the fields of a push are filled in, without any subscription.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { listenToOfflineWorker } from "../../core/startup/workerListener";
import { readLocalNotifications } from "../localNotices";
import { normalizeForegroundPush, subscribeForegroundPushNotices } from "./foregroundNotices";

/**
 * A plain EventTarget lacks startMessages, which a real service worker container has, so an empty
 * one is added.
 */
const worker = Object.assign(new EventTarget(), { startMessages() {} });
const receive = (push: object) => {
  const data = { isFirebaseMessaging: true, messageType: "push-received", ...push };
  worker.dispatchEvent(Object.assign(new Event("message"), { data, ports: [] }));
};

// The fake clock must be in place before a push arrives, because the key of each push is released
// by setTimeout.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("a push becomes one notice, however often it comes", async () => {
  Object.assign(navigator, { serviceWorker: worker });
  listenToOfflineWorker({ runsShell: true });
  const tell = vi.fn();
  const announce = vi.fn();
  window.addEventListener("quorvi:local-notification", announce);
  const stop = await subscribeForegroundPushNotices(tell);
  const push = { fcmMessageId: "m1", notification: { title: "Nuevo pedido" }, data: { type: "order_created" } };
  receive(push);
  // Keys are held for 4 * 20,000 = 80,000 ms. At 79,000 ms the repeat is still dropped.
  vi.advanceTimersByTime(79_000);
  receive(push);
  expect(tell.mock.calls).toEqual([[expect.objectContaining({ title: "Nuevo pedido", dedupeKey: "m1" })]]);
  expect(readLocalNotifications("admin-notifications")).toMatchObject([
    { eventType: "order_created", category: "orders", metadata: { source: "foreground_fcm", targetHost: "app" } },
  ]);
  // The page's own event isn't needed, because the shell shows a banner.
  expect(announce).not.toHaveBeenCalled();

  // This reaches 80,000 ms, so the key "m1" is released and the same push counts as new. After
  // stop, "m2" has a fresh key but reaches nobody, which leaves two calls.
  vi.advanceTimersByTime(1_000);
  receive(push);
  stop();
  receive({ ...push, fcmMessageId: "m2" });
  expect(tell).toHaveBeenCalledTimes(2);
});

// The rows cover an empty push, which gets defaults and a key joined from type, title and body,
// then the host derived from the type, and last the redaction of text.
test.each([
  {
    push: {},
    notice: {
      type: "developer_test",
      title: "Quorvi",
      body: "Tienes una notificacion pendiente.",
      deeplink: "/",
      targetHost: "app",
      dedupeKey: "developer_test:Quorvi:Tienes una notificacion pendiente.",
    },
  },
  { push: { data: { type: "support" } }, notice: { targetHost: "chat", data: { targetHost: "chat", url: "/" } } },
  {
    push: { notification: { title: "Bearer a.b", body: "de ana@quorvi.test\nhoy" }, data: { route: "/?open=admin" } },
    notice: { title: "bearer [redacted]", body: "de [email] hoy", deeplink: "/?open=admin" },
  },
])("the push $push reads as $notice", ({ push, notice }) => {
  expect(normalizeForegroundPush(push)).toMatchObject(notice);
});

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { readPendingNotificationNavigation } from "./notificationIntent";
import { listenToOfflineWorker, subscribeForwardedPushes } from "./workerListener";

const workers = Object.assign(new EventTarget(), { startMessages: vi.fn() });
/**
 * A plain Event has neither data nor ports, so they are put on it. Dispatching is synchronous: the
 * answers are there when this returns.
 */
const tell = (data: object, ports: object[] = []) =>
  workers.dispatchEvent(Object.assign(new Event("message"), { data, ports }));

beforeEach(() => {
  Object.assign(navigator, { serviceWorker: workers });
  listenToOfflineWorker({ runsShell: true });
});
afterEach(() => {
  Reflect.deleteProperty(navigator, "serviceWorker");
});

test("a window hears pushes as long as somebody listens, and says so", () => {
  const port = { postMessage: vi.fn() };
  const listener = vi.fn();
  const push = { isFirebaseMessaging: true, messageType: "push-received" };
  const stop = subscribeForwardedPushes(listener);
  tell({ type: "QUORVI_WINDOW_QUESTION" }, [port]);
  tell(push, [port]);
  stop();
  tell({ type: "QUORVI_WINDOW_QUESTION" }, [port]);
  tell(push, [port]);
  // After stop() a push is still answered, with false, so the worker learns that nobody took it.
  expect(port.postMessage.mock.calls).toEqual([
    [{ runsShell: true, hearsPushes: true }],
    [true],
    [{ runsShell: true, hearsPushes: false }],
    [false],
  ]);
  expect(listener.mock.calls).toEqual([[push]]);
});

test("a tapped notice waits for the shell, which is told if it's there", () => {
  const heard = vi.fn();
  // Goes after one event, so the count below tells that the shell was told, not how often.
  window.addEventListener("quorvi:notification-navigation-pending", heard, { once: true });
  const url = `${location.origin}/?open=orders&storeId=s1`;
  tell({ type: "QUORVI_NOTIFICATION_NAVIGATE", url, data: { type: "orders", url } });
  expect(readPendingNotificationNavigation()).toMatchObject({ data: { open: "orders", storeId: "s1" } });
  expect(heard).toHaveBeenCalledTimes(1);
});

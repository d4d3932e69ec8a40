/*
 * Checks where a push appears and where a tap on its notification leads. Events are dispatched to
 * the worker on a new `device`, whose windows differ in the duties they report and in visibility.
 * A push goes either to a window as a message, read from `heard`, or to the system through
 * `showNotification`. A tap goes to a window that runs the shop, or else opens a new one.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { OfflineDevice } from "./testing/offlineDevice";

const SHELL = { runsShell: true, hearsPushes: true };
/**
 * This window has no duties but says so. One opened without a duty, as in the last test, gives no
 * answer at all.
 */
const CATALOG = { runsShell: false, hearsPushes: false };

let device: OfflineDevice;
beforeEach(async () => {
  device = new OfflineDevice();
  await device.start("aaaaaaaaaaaa");
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

const push = (payload: object) => device.dispatch("push", { data: { json: () => payload } });

// A route of the site gets the type and the store added, but a `threadId` it already has isn't
// repeated. A full address elsewhere stays unchanged even with a known type. `fcmOptions.link`
// serves where the data names no target, and the start page where nothing does.
test.each([
  { data: { type: "chat", threadId: "t1" }, target: "/?open=chats&threadId=t1" },
  { data: { type: "support" }, target: "/?open=chats" },
  {
    data: { type: "support", route: "/?open=chats&threadId=t9", threadId: "t9" },
    target: "/?open=chats&threadId=t9&notificationType=support",
  },
  {
    data: { type: "orders", route: "/?open=orders", storeId: "s1" },
    target: "/?open=orders&notificationType=orders&storeId=s1",
  },
  { data: { url: "login" }, target: "/login" },
  { data: { type: "orders", link: "https://quorvi.co/ayuda" }, target: "https://quorvi.co/ayuda" },
  { data: {}, fcmOptions: { link: "/?open=admin" }, target: "/?open=admin" },
  { data: {}, target: "/" },
])("a push with $data opens $target", async ({ target, ...payload }) => {
  await push(payload);
  const url = new URL(target, location.origin).href;
  // The resolved address travels in the notification's data, because a later tap has nothing else
  // to go by.
  expect(device.showNotification).toHaveBeenCalledWith("Quorvi", {
    body: "Tienes una notificacion pendiente.",
    tag: "quorvi",
    renotify: false,
    data: { ...payload.data, url },
  });
});

test("a push says what it brings, also as plain text", async () => {
  // Values in a push's data are strings, so "1" has to become `true`.
  await push({ notification: { title: "Pedido nuevo", body: "Ana" }, data: { tag: "order-1", renotify: "1" } });
  expect(device.showNotification).toHaveBeenLastCalledWith(
    "Pedido nuevo",
    expect.objectContaining({ body: "Ana", tag: "order-1", renotify: true }),
  );
  // Throws when called, as reading a push that isn't JSON does; the text then becomes the body.
  const json = () => JSON.parse("Hola");
  await device.dispatch("push", { data: { json, text: () => "Hola" } });
  await device.dispatch("push", { data: null });
  expect(device.showNotification.mock.calls.slice(1)).toMatchObject([
    ["Quorvi", { body: "Hola" }],
    ["Quorvi", { body: "Tienes una notificacion pendiente." }],
  ]);
});

test.each([
  { looksAt: "the shop", duty: SHELL, visibility: "visible", isInside: true },
  { looksAt: "another application", duty: SHELL, visibility: "hidden", isInside: false },
  { looksAt: "the shop's sign-in", duty: { ...SHELL, hearsPushes: false }, visibility: "visible", isInside: false },
  { looksAt: "a catalog", duty: CATALOG, visibility: "visible", isInside: false },
] as const)(
  "to who looks at $looksAt a push is shown in the page: $isInside",
  async ({ duty, visibility, isInside }) => {
    // Every window has the same address, so the outcome can depend only on duty and visibility.
    const window = device.openWindowAt("/login", duty, visibility);
    const notification = { title: "Pedido nuevo", body: "Ana" };
    await push({ notification, data: { type: "orders" } });
    // The form in which Firebase Messaging's own worker hands a push to a page, so its listener
    // there understands it.
    const received = {
      notification,
      data: { type: "orders" },
      isFirebaseMessaging: true,
      messageType: "push-received",
    };
    expect(window.heard).toEqual(isInside ? [received] : []);
    // Exactly one of the two ways is taken: a push is neither shown twice nor lost.
    expect(device.showNotification).toHaveBeenCalledTimes(isInside ? 0 : 1);
  },
);

test("the system shows a push that came to a window as it closed", async () => {
  const window = device.openWindowAt("/login", SHELL);
  const { postMessage } = window;
  // Messages with a `type` still arrive, so the window reports its duties. The push has only a
  // `messageType` and is dropped unconfirmed, which leaves it to the system.
  window.postMessage = (message, ports) => message.type && postMessage(message, ports);
  await push({ title: "Pedido nuevo" });
  expect(device.showNotification).toHaveBeenCalledTimes(1);
});

const tap = async (data?: object) => {
  const close = vi.fn();
  await device.dispatch("notificationclick", { notification: { close, data } });
  expect(close).toHaveBeenCalled();
};

test("a tap goes to the window that runs the shop, and disturbs no catalog", async () => {
  // The catalog is opened first and is visible, the shop hidden; the tap must still choose the
  // shop.
  const [catalog, shop] = [device.openWindowAt("/catalogo/a", CATALOG), device.openWindowAt("/login", SHELL, "hidden")];
  const url = `${location.origin}/?open=orders`;
  await tap({ url, type: "orders" });
  expect(shop.heard).toEqual([{ type: "QUORVI_NOTIFICATION_NAVIGATE", url, data: { url, type: "orders" } }]);
  expect(shop.focus).toHaveBeenCalled();
  expect([catalog.heard, device.openWindow.mock.calls]).toEqual([[], []]);
});

test("where no window runs the shop, or it doesn't answer, a tap opens a new one, if the browser allows that", async () => {
  device.openWindowAt("/catalogo/a", CATALOG);
  device.openWindowAt("/login");
  // The browser refuses the new window, so the test can check only that one was asked for. Without
  // data the tap leads to the start page.
  device.openWindow.mockRejectedValue(new Error("InvalidAccessError"));
  await tap();
  expect(device.openWindow).toHaveBeenCalledWith(`${location.origin}/`);
});

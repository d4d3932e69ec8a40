/*
 * Tests creating, repeating, storing and cleaning notices against the page's own `localStorage`
 * and window events. Most cases pass `now`, so cooldowns and the order of the list follow from
 * numbers and no test has to wait. Calls within a test build on each other, because each created
 * notice leaves a stamp and a list entry that the next call reads. The catalogue of types is
 * tested as well, since missing fields and cooldowns come from it.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { listStoredKeys } from "../core/runtime/deviceStorage";
import {
  createLocalNotification,
  LOCAL_NOTIFICATION_CREATED_EVENT,
  normalizeLocalNotification,
  readLocalNotifications,
} from "./localNotices";
import { getLocalNotificationEvent, LOCAL_NOTIFICATION_EVENTS } from "./noticeEvents";

/**
 * Months count from zero, so 2 is March. The default `createdAt` expected further down is this
 * moment.
 */
const NOW = Date.UTC(2026, 2, 5, 12);
const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

// Stamps outlive a test. The second `sync_failed` case would be refused at `NOW` if the stamp of
// the first were still there.
beforeEach(() => localStorage.clear());

test("the catalogue holds every type of notice, and nothing under the names that all objects have", () => {
  // Changes with each type added or removed. It also drops when two groups use the same id,
  // because the later entry replaces the earlier one.
  expect(Object.keys(LOCAL_NOTIFICATION_EVENTS)).toHaveLength(45);
  expect(getLocalNotificationEvent("constructor")).toBeNull();
  expect(getLocalNotificationEvent("discount_authorization_requested")).toEqual({
    id: "discount_authorization_requested",
    category: "authorization",
    priority: "warning",
    title: "Descuento por autorizar",
    body: "Un perfil solicito aprobacion para aplicar un descuento.",
    requiresPermission: true,
    foregroundAllowed: true,
    backgroundAllowed: true,
    deeplink: "/?open=admin",
    dedupeKey: "discount_authorization_requested",
    cooldownMs: 60 * MINUTE_MS,
    sourceModule: "pos",
  });
});

// The request's cooldown comes first, then the catalogue's, then that of the options, then one
// hour. In the first case 1 ms from the options therefore loses to 30 minutes.
test.each([
  { why: "the catalogue's cooldown", request: { eventType: "sync_failed" }, options: { cooldownMs: 1 }, minutes: 30 },
  { why: "one of its own", request: { eventType: "sync_failed", cooldownMs: 5 * MINUTE_MS }, minutes: 5 },
  { why: "that of the options", request: { eventType: "x" }, options: { cooldownMs: 2 * MINUTE_MS }, minutes: 2 },
  { why: "an hour, since 0 is none", request: { eventType: "x", cooldownMs: 0 }, minutes: 60 },
])("the same notice waits for $why", ({ request, options, minutes }) => {
  const createAfter = (ms: number, scopeKey = "shop") =>
    createLocalNotification(request, { ...options, scopeKey, now: NOW + ms }).created;
  expect(createAfter(0)).toBe(true);
  // A refused call writes no stamp, so the wait still counts from the first notice. At exactly
  // `minutes` the difference is no longer below the cooldown, and the last call succeeds.
  expect(createAfter(minutes * MINUTE_MS - 1)).toBe(false);
  expect(createAfter(1, "other")).toBe(true);
  expect(createAfter(minutes * MINUTE_MS)).toBe(true);
});

test("each new notice is announced once; the newest sixty stay, one for each id", () => {
  const heard = vi.fn();
  window.addEventListener(LOCAL_NOTIFICATION_CREATED_EVENT, heard);
  for (let index = 0; index <= 60; index++) {
    createLocalNotification({ eventType: "x", id: `n${index}`, dedupeKey: `key-${index}` }, { now: NOW + index });
  }
  // Needs a new `dedupeKey`, or the cooldown of `key-30` would refuse it. The equal id replaces
  // the stored n30 and moves it to the front.
  const again = createLocalNotification(
    { eventType: "x", id: "n30", dedupeKey: "again" },
    { now: NOW + 100 },
  ).notification;
  createLocalNotification({ id: "quiet" }, { emit: false, scopeKey: "quiet" });
  window.removeEventListener(LOCAL_NOTIFICATION_CREATED_EVENT, heard);

  // 61 from the loop and one for the repeated n30. The quiet one isn't announced.
  expect(heard).toHaveBeenCalledTimes(62);
  expect(heard.mock.lastCall?.[0].detail).toEqual(again);
  const ids = readLocalNotifications().map(({ id }) => id);
  expect(ids).toHaveLength(60);
  expect(ids.slice(0, 2)).toEqual(["n30", "n60"]);
  expect(ids.at(-1)).toBe("n1");
});

test("what is said once a day leaves no trace for longer", () => {
  for (let day = 0; day < 5; day++) {
    createLocalNotification({ eventType: "order_created", dedupeKey: `order-${day}` }, { now: NOW + day * DAY_MS });
  }
  // A stamp that is exactly a day old is already deleted, so each new order removes the one before
  // it.
  expect(listStoredKeys().filter((key) => key.includes("cooldown"))).toEqual([
    "quorvi-local-notification-cooldown:global:order-4",
  ]);
});

test("a notice is told again and again where the device keeps nothing", () => {
  vi.spyOn(localStorage, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  expect([1, 2].map(() => createLocalNotification({ eventType: "order_created" }).created)).toEqual([true, true]);
  // Storage has to work again before the broken list can be written.
  vi.restoreAllMocks();
  localStorage.setItem("quorvi-local-notifications:global", "{broken");
  expect(readLocalNotifications()).toEqual([]);
});

test("a notice says what is known of its type, and no more than may be read over a shoulder", () => {
  expect(normalizeLocalNotification({}, NOW)).toMatchObject({
    eventType: "custom_local_notification",
    category: "system",
    priority: "info",
    title: "Quorvi",
    body: "Tienes un aviso pendiente.",
    deeplink: "/",
    dedupeKey: "custom_local_notification",
    createdAt: "2026-03-05T12:00:00.000Z",
    metadata: {},
  });
  const notice = normalizeLocalNotification({
    id: "order_created",
    title: "Pide ana@quorvi.test\ncon BEARER a.b-c",
    body: "x".repeat(300),
    metadata: { "my key!": 3, list: { token: "token: z" }, "": 1 },
  });
  expect(notice).toMatchObject({ category: "orders", title: "Pide [email]\ncon bearer [redacted]" });
  // An id that only names the type can't identify one notice, so a unique one is made from it.
  expect(notice.id).toMatch(/^order_created-\w+-\w{6}$/);
  expect(notice.body).toHaveLength(220);
  // The space and the exclamation mark each become an underscore, the nested object is masked
  // after it is turned into JSON, and the entry without a name is dropped.
  expect(notice.metadata).toEqual({ my_key_: 3, list: '{"token":"token=[redacted]"}' });
});

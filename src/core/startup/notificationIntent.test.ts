/*
 * Follows a tapped notification from its raw fields to the route it opens, through storage and
 * expiry, up to the events that the page hears. The intent lives in local storage or, where that
 * refuses it, in a variable of the module, which outlasts a single test; so it is cleared before
 * each one. Time is fake except in the last test, which waits for dynamic imports and a simulated
 * Android shell.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { openAndroidShell } from "../native/testing/androidShell";
import {
  clearPendingNotificationNavigation,
  readPendingNotificationNavigation,
  resolveNotificationRoute,
  savePendingNotificationNavigation,
} from "./notificationIntent";

const HOUR_MS = 60 * 60_000;

beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-09-14T12:00:00Z") });
  // Without an id this clears whatever waits, in storage and in memory alike.
  clearPendingNotificationNavigation();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// A single word names a screen; anything else is parsed as an address and must belong to this
// origin or the hosting domain. Merely containing that domain isn't enough: the host has to end
// with it. Doubled slashes after our own origin shrink to one, since a route of "//example.com/"
// would lead to another host. The part after # is dropped.
test.each([
  { url: "orders", route: "/?open=orders" },
  { url: "/?open=chats&threadId=t1", route: "/?open=chats&threadId=t1" },
  { url: `${location.origin}/tienda?open=chats#last`, route: "/tienda?open=chats" },
  { url: "https://quorvi-local.localhost/?open=admin", route: "/?open=admin" },
  { url: "https://beta.quorvi-local.localhost/login", route: "/login" },
  { url: "", fields: { type: "new order" }, route: "/?open=neworder" },
  { url: "", route: "" },
  { url: "https://example.com/?open=admin", route: "" },
  { url: "https://example.com.quorvi-local.localhost.example.com/", route: "" },
  { url: "//example.com/", route: "" },
  { url: `${location.origin}//example.com/`, route: "/example.com/" },
  { url: "javascript:alert(1)", route: "" },
  { url: "https://", route: "" },
])("$url $fields leads to '$route'", ({ url, fields, route }) => {
  expect(resolveNotificationRoute(url, fields)).toBe(route);
});

describe("a tapped notification", () => {
  test("keeps what it names, without what could be markup", () => {
    // Quotes, brackets and the space go first and the cut to 120 characters comes after, which
    // leaves the b and 119 of the 200 letters.
    const storeId = `"<b> ${"s".repeat(200)}`;
    const intent = savePendingNotificationNavigation({ data: { url: "/?open=chats&threadId=t1", storeId } });
    expect(intent).toMatchObject({
      id: "notification:t1",
      data: { open: "chats", threadId: "t1", orderId: "t1", entityId: "t1", targetHost: "app", type: "" },
    });
    expect(intent?.data.storeId).toBe(`b${"s".repeat(119)}`);
    // Reading builds the intent anew from the stored fields, so a second pass through the cleaning
    // must change nothing.
    expect(readPendingNotificationNavigation()).toEqual(intent);
  });

  test("waits for 48 hours", () => {
    savePendingNotificationNavigation({ url: "orders" });
    // The end itself no longer counts: one millisecond before it the intent is still there, at
    // exactly 48 hours it is gone. The read that finds it expired also removes it from storage.
    vi.advanceTimersByTime(48 * HOUR_MS - 1);
    expect(readPendingNotificationNavigation()).not.toBeNull();
    vi.advanceTimersByTime(1);
    expect(readPendingNotificationNavigation()).toBeNull();
    expect(localStorage).toHaveLength(0);
  });

  test("gives way to a newer one, which outlives the end of the older", () => {
    savePendingNotificationNavigation({ id: "older", url: "orders" });
    savePendingNotificationNavigation({ id: "newer", url: "chats" });
    // Whoever finishes following the older tap clears by its id, and that must not take away the
    // newer one.
    expect(clearPendingNotificationNavigation("older")).toBe(false);
    expect(readPendingNotificationNavigation()).toMatchObject({ id: "newer", route: "/?open=chats" });
    expect(clearPendingNotificationNavigation("newer")).toBe(true);
    expect(readPendingNotificationNavigation()).toBeNull();
  });

  test("waits also on a device that stores nothing", () => {
    // Every write fails here, so the intent can only come back from memory, and clearing has to
    // empty that as well.
    vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
      throw new DOMException("full", "QuotaExceededError");
    });
    savePendingNotificationNavigation({ id: "n1", url: "orders" });
    expect(readPendingNotificationNavigation()).toMatchObject({ id: "n1" });
    expect(clearPendingNotificationNavigation("n1")).toBe(true);
    expect(readPendingNotificationNavigation()).toBeNull();
  });
});

test("taps and tokens from the Android shell reach the page", async () => {
  vi.useRealTimers();
  // The shell must be there before the first subscription: outside Android, subscribing does
  // nothing and returns a new empty function each time.
  const shell = openAndroidShell({ PushNotifications: {}, LocalNotifications: {} });
  const heard = vi.fn();
  for (const event of ["quorvi:notification-navigation-pending", "quorvi:native-push-token-refresh"]) {
    window.addEventListener(event, (raised) => heard((raised as CustomEvent).detail));
  }
  const { subscribeNativeNotificationIntents } = await import("./nativeNotificationTaps");
  const unsubscribe = await subscribeNativeNotificationIntents();
  // The same function means the same subscription. A second one would report each tap twice.
  expect(await subscribeNativeNotificationIntents()).toBe(unsubscribe);

  const tapPush = (id: string, data: object) =>
    shell.emit("PushNotifications", "pushNotificationActionPerformed", { actionId: "tap", notification: { id, data } });
  tapPush("p1", { route: "orders" });
  tapPush("p2", { route: "https://example.com/" });
  shell.emit("LocalNotifications", "localNotificationActionPerformed", {
    notification: { id: 7, extra: { open: "debts" } },
  });
  shell.emit("PushNotifications", "registration", { value: " token " });
  shell.emit("PushNotifications", "registration", { value: " " });

  // Five events went in and three come out: the address that leads elsewhere and the blank token
  // are dropped silently. The numeric id 7 arrives as text, and the token without its spaces.
  expect(heard.mock.calls.flat()).toEqual([
    { intent: expect.objectContaining({ id: "p1", route: "/?open=orders" }) },
    { intent: expect.objectContaining({ id: "7", route: "/?open=debts" }) },
    { token: "token" },
  ]);
});

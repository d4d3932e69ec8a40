// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getDeviceAdapterReadiness, normalizeDeviceAdapters } from "./deviceAdapters";
import {
  notifyRestaurantOperations,
  readDeviceHealth,
  recordDeviceHealthEvent,
  requestRestaurantNotificationPermission,
} from "./deviceHealth";

/**
 * Both spies serve the whole file. `shown` gets the arguments of each notice, and a test can give
 * it an implementation that throws to make the constructor itself fail.
 */
const shown = vi.fn();
const close = vi.fn();

/** What the person has allowed, and what they answer when they are asked. */
function allowNotices(permission: NotificationPermission, answer = permission) {
  const Notice = class {
    constructor(...notice: unknown[]) {
      shown(...notice);
    }
    close = close;
  };
  // Browsers keep these two on the constructor, not on its instances. `permission` stays what it
  // was even after the answer, so a test that needs another state calls `allowNotices` again.
  vi.stubGlobal("Notification", Object.assign(Notice, { permission, requestPermission: async () => answer }));
}

beforeEach(() => {
  // With the clock standing still, the stored times can be compared exactly, and they move only
  // when a test advances them.
  vi.useFakeTimers({ now: new Date("2026-05-02T18:00:00Z") });
  localStorage.clear();
});
afterEach(() => {
  vi.useRealTimers();
  // The last test starts without a `Notification` and expects "unsupported", so a stub left by an
  // earlier test would break it.
  vi.unstubAllGlobals();
  // Resetting also drops the implementation of `shown` that throws, which would otherwise fail the
  // notices of the next test.
  vi.resetAllMocks();
});

test("adapters that nobody has set print by the browser and tell on the screen", () => {
  const unset = {
    printing: { mode: "browser", bridgeLabel: "", autoPrintReady: false },
    readyNotifier: { mode: "screen", bridgeLabel: "", requireLocatorCode: false },
  };
  expect(normalizeDeviceAdapters(undefined)).toEqual(unset);
  // An unknown mode, a text where a boolean belongs and a number where an object belongs must each
  // end in the same defaults as no settings at all.
  expect(normalizeDeviceAdapters({ printing: { mode: "fax", autoPrintReady: "yes" }, readyNotifier: 7 })).toEqual(
    unset,
  );
});

const uncertified = { ready: false, reason: "El puente local debe certificarse en el dispositivo" };
test.each([
  {
    printing: "browser",
    prints: true,
    notifier: "screen",
    readiness: [
      { ready: true, reason: "" },
      { ready: true, reason: "" },
    ],
  },
  {
    printing: "browser",
    prints: false,
    notifier: "manual_pager",
    readiness: [
      { ready: false, reason: "Impresión del navegador no disponible" },
      { ready: true, reason: "Localizador operado manualmente por el equipo" },
    ],
  },
  { printing: "local_bridge", prints: true, notifier: "local_bridge", readiness: [uncertified, uncertified] },
])("printing by $printing, where the page can print: $prints, and telling by $notifier", (device) => {
  const adapters = { printing: { mode: device.printing }, readyNotifier: { mode: device.notifier } };
  const { printing, readyNotifier } = getDeviceAdapterReadiness(adapters, { browserPrintAvailable: device.prints });
  expect([printing, readyNotifier]).toEqual(device.readiness);
});

test("the device keeps how its last ticket and its last notice went, whatever stood there before", () => {
  // Text that is no JSON must read like an empty record, and must not stop the next event from
  // being written.
  localStorage.setItem("quorvi-restaurant-device-health-v1", "[broken");
  expect(readDeviceHealth()).toMatchObject({ lastPrintAt: "", lastPrintStatus: "unknown", online: true });
  recordDeviceHealthEvent("print", "failed");
  // One minute lies between the two events, 18:00 and 18:01, which shows that each keeps its own
  // time and that the second doesn't wipe the first.
  vi.advanceTimersByTime(60_000);
  recordDeviceHealthEvent("notifier");
  expect(readDeviceHealth({ online: false })).toMatchObject({
    online: false,
    lastPrintAt: "2026-05-02T18:00:00.000Z",
    lastPrintStatus: "failed",
    lastNotifierAt: "2026-05-02T18:01:00.000Z",
    lastNotifierStatus: "ok",
  });
});

test("a notice of the restaurant is shown for twelve seconds, and the newest takes the place of the one before", async () => {
  allowNotices("granted");
  expect(await notifyRestaurantOperations({ title: "Mesa 4", body: "x".repeat(200) })).toBe(true);
  // The body of 200 characters is cut to 160. The fixed tag is what lets the browser put a new
  // notice in place of the old one, and `renotify` makes it alert again all the same.
  const content = { body: "x".repeat(160), tag: "quorvi-restaurant-operations", renotify: true };
  expect(shown).toHaveBeenCalledWith("Mesa 4", content);
  await vi.advanceTimersByTimeAsync(8_000);
  await notifyRestaurantOperations();
  expect(shown).toHaveBeenLastCalledWith("Novedad en restaurante", expect.anything());
  // This is second 16. The first notice would have closed at second 12, so its timer must have
  // been dropped when the second one came at second 8.
  await vi.advanceTimersByTimeAsync(8_000);
  expect(close).not.toHaveBeenCalled();
  // Second 20 is 8 + 12, the end of the second notice, and the only time that `close` is called.
  await vi.advanceTimersByTimeAsync(4_000);
  expect(close).toHaveBeenCalledTimes(1);
  expect(readDeviceHealth().lastNotifierStatus).toBe("ok");
});

test("a notice that fails is noted, one that nobody allowed isn't", async () => {
  allowNotices("denied");
  expect(await notifyRestaurantOperations()).toBe(false);
  expect(readDeviceHealth().lastNotifierStatus).toBe("unknown");
  allowNotices("granted");
  // Some browsers have the constructor but throw this error when a page uses it, so a granted
  // permission doesn't prove that a notice can be shown.
  shown.mockImplementation(() => {
    throw new TypeError("Illegal constructor");
  });
  expect(await notifyRestaurantOperations()).toBe(false);
  expect(readDeviceHealth().lastNotifierStatus).toBe("failed");
});

test("who allows notices is asked once, and only where the browser has any", async () => {
  expect(await requestRestaurantNotificationPermission()).toBe("unsupported");
  expect(readDeviceHealth().lastNotifierStatus).toBe("unknown");
  // The stub starts at "default", the state in which the browser still has to ask; a refusal then
  // counts as a failed notifier.
  allowNotices("default", "denied");
  expect(await requestRestaurantNotificationPermission()).toBe("denied");
  expect(readDeviceHealth().lastNotifierStatus).toBe("failed");
  allowNotices("default", "granted");
  expect(await requestRestaurantNotificationPermission()).toBe("granted");
  expect(readDeviceHealth().lastNotifierStatus).toBe("ok");
});

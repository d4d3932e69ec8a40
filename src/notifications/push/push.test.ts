// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import { detectBrowserFamily, getNotificationCapabilities } from "./capabilities";
import { formatPushTokenPreview } from "./localRegistration";
import { buildPushTokenId, getNotificationDeviceId } from "./pushDevice";
import { hashNotificationToken } from "./pushToken";
import { describePushRegistrationError } from "./registrationFailure";

// jsdom has no matchMedia. This one reports that no query matches, so code that asks for it gets
// an answer instead of throwing.
beforeEach(() => vi.stubGlobal("matchMedia", () => ({ matches: false })));
// Several tests replace whole globals such as navigator, which would otherwise carry over into the
// next test.
afterEach(() => void vi.unstubAllGlobals());

// The first four user agents also contain the name of another browser, so these rows fail if the
// patterns are tested in the wrong order.
test.each([
  { userAgent: "Mozilla/5.0 Chrome/120 Safari/537 Edg/120", family: "edge" },
  { userAgent: "Mozilla/5.0 SamsungBrowser/23 Chrome/115 Safari/537", family: "samsung" },
  { userAgent: "Mozilla/5.0 (iPhone) CriOS/120 Safari/604", family: "chrome" },
  { userAgent: "Mozilla/5.0 (iPhone) FxiOS/120 Safari/604", family: "firefox" },
  { userAgent: "curl", family: "unknown" },
])("$userAgent is of the family $family", ({ userAgent, family }) => {
  vi.stubGlobal("navigator", { userAgent });
  expect(detectBrowserFamily()).toBe(family);
});

test.each([
  { permission: undefined, can: {}, state: "unsupported" },
  { permission: "default", can: { canAskPermission: true }, state: "default" },
  { permission: "granted", can: { canShowLocalNotification: true, canUseBackgroundPush: true }, state: "granted" },
  { permission: "denied", can: {}, state: "denied" },
])("in a browser with the permission $permission", ({ permission, can, state }) => {
  // Background push needs both PushManager and a serviceWorker property. Only their presence is
  // tested, so empty ones will do.
  vi.stubGlobal("PushManager", class {});
  vi.stubGlobal("navigator", { userAgent: "", serviceWorker: {} });
  // Without a permission in the row, Notification stays undefined, as in a browser that lacks the
  // API.
  if (permission) vi.stubGlobal("Notification", { permission });
  // The row's own flags are spread over these, so each row also checks that the flags it doesn't
  // name are false.
  const nothing = { canAskPermission: false, canShowLocalNotification: false, canUseBackgroundPush: false };
  expect(getNotificationCapabilities()).toMatchObject({ permission: state, ...nothing, ...can });
});

// jsdom has no Notification, so the web permission is "unsupported". The shell turns that into
// "default", which is enough there for local notices, and background push doesn't depend on it.
test("the Android shell receives pushes whatever its browser says, under the token of the system", async () => {
  openAndroidShell({
    PushNotifications: { checkPermissions: { receive: "granted" }, createChannel: {}, register: {} },
  });
  const capabilities = await import("./capabilities");
  expect(capabilities.getNotificationCapabilities()).toMatchObject({
    permission: "default",
    nativeAndroid: true,
    canShowLocalNotification: true,
    canUseBackgroundPush: true,
  });
  const { getNotificationToken } = await import("./pushToken");
  // A token that is passed in is used without asking the system for one, and the spaces around it
  // are trimmed.
  expect(await getNotificationToken(" abc ")).toMatchObject({ token: "abc", appMode: "android_apk" });
});

test("a browser gets its token through the offline worker, which is registered if it isn't there yet", async () => {
  vi.stubEnv("VITE_BUILD_ID", "aaaaaaaaaaaa");
  vi.stubEnv("VITE_WEB_PUSH_PUBLIC_KEY", "key");
  // The modules at the top of the file are already loaded. The reset makes the import below
  // evaluate them again, with the build id, the key and the mocked SDK in place.
  vi.resetModules();
  const getToken = vi.fn(async () => "abc");
  vi.doMock("firebase/messaging", () => ({ isSupported: async () => true, getMessaging: () => "messaging", getToken }));
  const registered = { update: async () => {}, addEventListener() {}, active: { scriptURL: "/sw.js" } };
  const registrations: object[] = [];
  // push returns the new length, 1, so the index is 0 and the call resolves to the registration
  // just added.
  const register = vi.fn(async () => registrations[registrations.push(registered) - 1]);
  const workers = { getRegistrations: async () => registrations, register, ready: Promise.resolve(registered) };
  vi.stubGlobal("navigator", { userAgent: "", serviceWorker: { ...workers, addEventListener() {} } });
  // Without "granted", getNotificationToken rejects before it looks for a worker.
  vi.stubGlobal("Notification", { permission: "granted" });
  const { getNotificationToken } = await import("./pushToken");
  // The first round finds no worker and registers one. The second finds it in the list and only
  // asks it to update, so register is called once although getToken runs twice.
  for (const _ of [1, 2]) expect(await getNotificationToken()).toMatchObject({ token: "abc", appMode: "app" });
  expect(register).toHaveBeenCalledTimes(1);
  const options = { vapidKey: "key", serviceWorkerRegistration: registered };
  expect(getToken.mock.calls).toEqual([
    ["messaging", options],
    ["messaging", options],
  ]);
  // The hook after each test restores the globals, but not the environment values.
  vi.unstubAllEnvs();
});

test("a device keeps its id, and has a record for each edition and address", () => {
  const deviceId = getNotificationDeviceId();
  expect(getNotificationDeviceId()).toBe(deviceId);
  // The parts are lowered and joined with "-". In the next case the dot of the host also becomes a
  // "-".
  expect(buildPushTokenId({ deviceId: "A1", appMode: "app", host: "localhost" })).toBe("app-localhost-a1");
  expect(buildPushTokenId({ deviceId: "A1", appMode: "chat", host: "quorvichat.co" })).toBe("chat-quorvichat-co-a1");
});

test("tokens are told apart by their digest, and shown in part", async () => {
  // The spaces are trimmed before hashing, so this is the SHA-256 digest of "abc": 8 known hex
  // digits and 56 more make 64.
  expect(await hashNotificationToken(" abc ")).toMatch(/^ba7816bf[\da-f]{56}$/);
  // Without crypto.subtle the hash falls back to 31 * hash + unit: 97, then 3,105, then 96,354,
  // which is 17862 in hex.
  vi.stubGlobal("crypto", {});
  expect(await hashNotificationToken("abc")).toBe("fallback-17862");
  expect(["", "12345678901234", "123456789012345"].map(formatPushTokenPreview)).toEqual([
    ...["", "[token registrado]", "123456...012345"],
  ]);
});

// The cause can sit in the code, the message or the nested details, or there may be no error at
// all.
test.each([
  { error: { code: "messaging/permission-blocked" }, text: "permiso o reglas bloqueadas." },
  { error: new Error("service-worker-not-ready"), text: "el service worker no esta listo." },
  { error: { details: { reason: "VAPID key" } }, text: "falta o falla la clave Web Push." },
  {
    error: { code: "messaging/failed", message: "try again" },
    text: "obtener token FCM: messaging/failed | try again",
  },
  { error: undefined, text: "No se pudo registrar FCM: error desconocido" },
])("the failure $error reads: $text", ({ error, text }) => {
  // Each row gives only a part of the text, so wording around it may change.
  expect(describePushRegistrationError(error)).toContain(text);
});

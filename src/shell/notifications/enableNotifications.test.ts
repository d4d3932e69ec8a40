// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { getPushRegistrationStatus } from "../../notifications/push/localRegistration";
import { useNotices } from "../services/notices";
import { useSession } from "../state/session";
import { enableDeviceNotifications } from "./enableNotifications";

/**
 * Vitest moves vi.mock calls above the imports, so what their factories use is created with
 * vi.hoisted. An ordinary const would not be initialised yet when the mocked modules load.
 */
const device = vi.hoisted(() => ({
  registerDeviceForPush: vi.fn<(request?: object) => Promise<object | undefined>>(),
  refreshPushRegistrationStatus: vi.fn(),
}));
vi.mock("./deviceRegistration", () => device);
/**
 * The mocks read these fields at the moment of the call, so a test can switch to the shell after
 * the imports. isOpen goes back to false before each test; the Android cases set isGranted
 * themselves.
 */
const android = vi.hoisted(() => ({ isOpen: false, isGranted: true }));
// The rest of the bridge stays real, and just the question whether this is the Android shell is
// answered here.
vi.mock("../../core/native/nativeBridge", async (load) => ({
  ...(await load<object>()),
  isQuorviNativeAndroid: () => android.isOpen,
}));
vi.mock("../../core/native/pushRegistration", () => ({
  requestNativeNotificationPermission: async () => ({ granted: android.isGranted }),
}));

beforeEach(() => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // The reset also drops a rejection that a test has set. The resolved value must be truthy,
  // because register shows its success notice just for a truthy result.
  device.registerDeviceForPush.mockReset().mockResolvedValue({ token: "abc" });
  android.isOpen = false;
  useSession.setState({ authUser: { uid: "ana", email: null, displayName: null, isAnonymous: false } });
});
const readNotice = () => useNotices.getState().notification;

// "registers" holds the argument of each expected registration: [undefined] is one call without a
// request, [] is no call at all.
test.each([
  { permission: "granted", says: "Permisos de notificaciones ya concedidos.", registers: [undefined] },
  { permission: "denied", says: "Las notificaciones están bloqueadas.", type: "error", registers: [] },
  { permission: "default", answer: "granted", says: "notificaciones concedidos.", registers: [{ force: true }] },
  { permission: "default", answer: "denied", says: "No se activaron", type: "error", registers: [] },
])("with the permission $permission, and $answer when asked, says “$says”", async (given) => {
  const { permission, answer, says, type = "success", registers } = given;
  // The first two cases have no answer, and need none: enableInBrowser returns before it asks.
  vi.stubGlobal("Notification", { permission, requestPermission: async () => answer });
  await enableDeviceNotifications();
  expect(readNotice()).toMatchObject({ type, msg: expect.stringContaining(says) });
  expect(device.registerDeviceForPush.mock.calls.map(([request]) => request)).toEqual(registers);
});

test.each([
  { isGranted: true, says: "Notificaciones nativas activadas para esta app.", calls: 1 },
  { isGranted: false, says: "No se activaron las notificaciones nativas. Revisa permisos de Android.", calls: 0 },
])("inside the Android shell its own way asks: “$says”", async ({ isGranted, says, calls }) => {
  Object.assign(android, { isOpen: true, isGranted });
  await enableDeviceNotifications();
  expect(readNotice()?.msg).toBe(says);
  expect(device.registerDeviceForPush).toHaveBeenCalledTimes(calls);
});

test("a device that can't be registered says why, and remembers it", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.stubGlobal("Notification", { permission: "granted" });
  // The rejection passes through register and enableInBrowser up to the catch in
  // enableDeviceNotifications, so the awaited call below still resolves.
  device.registerDeviceForPush.mockRejectedValue(new Error("service-worker-not-ready"));
  await enableDeviceNotifications();
  const msg = "No se pudo registrar el token: el service worker no esta listo.";
  expect(readNotice()).toMatchObject({ type: "error", msg });
  // The failure is recorded under the user and the device, without a store, and must still be
  // found when the status is read for one.
  expect(getPushRegistrationStatus({ userId: "ana", storeId: "s1" }).lastError).toContain(
    "service worker no esta listo",
  );
});

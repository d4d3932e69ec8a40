// @vitest-environment jsdom
import { deleteApp } from "firebase/app";
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, beforeEach, expect, test, vi } from "vitest";
import { startBackend } from "../../../backend/startBackend";
import { withStore } from "../../../backend/testing/storeData";

// The replacement has isSupported and nothing else, so code that needs another export of this
// module would fail here.
vi.mock("firebase/messaging", () => ({ isSupported: async () => true }));
const backend = await startBackend({ port: 0 });
// The address is known only once the backend runs. Static imports would be evaluated before this
// line, so the modules below are loaded with await import after the stubs are in place.
vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
vi.stubGlobal("matchMedia", () => ({ matches: false }));
const { firebaseApp } = await import("../../core/backend/firebaseApp");
const { backendAuth } = await import("../../core/backend/backendAuth");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { useNotices } = await import("../services/notices");
const { useCollections } = await import("../state/collections");
const { emptyAccount, useSession } = await import("../state/session");
const registration = await import("./deviceRegistration");
const { disableDevicePushNotifications, registerDeviceForPush, signDeviceOutOfPush, usePushRegistration } =
  registration;

/**
 * Plain JSON takes the place of a signed Google ID token, a form that Firebase's Auth emulator
 * accepts too.
 */
const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
const { uid } = (await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity))).user;
// Registration writes its record under this owner, and the helpers below read the devices of the
// same uid.
setAccountDataOwner(uid);
await withStore(backend, uid, (account) => account.set("stores", "s1", { name: "La Esquina" }));
afterAll(async () => {
  await deleteApp(firebaseApp);
  await backend.close();
});

/**
 * The address within the name is there on purpose: the first test expects the stored profile name
 * to have it masked.
 */
const ana = { id: "ana", storeId: "s1", name: "Ana <ana@quorvi.test>", role: "master" } as const;
const leo = { id: "leo", storeId: "s1", name: "Leo", role: "sales" } as const;
const unsubscribe = vi.fn(async () => true);

beforeEach(async () => {
  localStorage.clear();
  unsubscribe.mockClear();
  vi.stubGlobal("Notification", { permission: "granted" });
  // Both ways of switching off end in dropping the push subscription, and this shared mock lets
  // the tests count that.
  const worker = { active: { scriptURL: "/sw.js" }, pushManager: { getSubscription: async () => ({ unsubscribe }) } };
  // The property is defined anew before each test, which would throw from the second test on if it
  // weren't configurable.
  Object.defineProperty(navigator, "serviceWorker", {
    value: { getRegistrations: async () => [worker] },
    configurable: true,
  });
  useCollections.setState({ stores: [{ id: "s1", name: "La Esquina" }], profiles: [ana, leo] });
  useSession.setState({
    ...emptyAccount,
    authUser: { uid, email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false },
    activeStoreId: "s1",
    selectedProfile: ana,
  });
  // Clearing localStorage makes the device forget its registration, but the cloud's records
  // outlive a test and have to be deleted separately.
  await withStore(backend, uid, (account) => {
    for (const [id] of account.list("notification_tokens")) account.delete("notification_tokens", id);
  });
});

const readDevices = async () =>
  (await withStore(backend, uid, (account) => account.list("notification_tokens"))).map(([, device]) => device);
/** Tells whether the device writes over it. */
const markRecord = () =>
  withStore(backend, uid, (account) => {
    for (const [id] of account.list("notification_tokens")) {
      // The two marks answer different questions: source shows whether the record was written at
      // all, createdAt whether it was written as a new one.
      account.update("notification_tokens", id, { source: "marked", createdAt: "marked" });
    }
  });

test("the cloud knows under which profile of which store a device is reached, and is told again when that changes", async () => {
  await registerDeviceForPush();
  expect(await readDevices()).toEqual([
    expect.objectContaining({
      enabled: true,
      userId: uid,
      accountOwnerUid: uid,
      accessType: "account",
      storeId: "s1",
      profileId: "ana",
      profileName: "Ana <[email]>",
      role: "master",
      permission: "granted",
      source: "notification_settings",
      createdAt: expect.anything(),
    }),
  ]);
  expect(usePushRegistration.getState().status).toMatchObject({ registered: true, explicit: true, disabledReason: "" });

  // Registering again with an unchanged signature writes nothing, so the mark stays. Forcing it
  // writes the record without createdAt, and the merge keeps that mark. Another profile changes
  // the signature, so createdAt is written afresh too.
  await markRecord();
  await registerDeviceForPush();
  expect(await readDevices()).toMatchObject([{ source: "marked" }]);
  await registerDeviceForPush({ force: true });
  expect(await readDevices()).toMatchObject([{ source: "notification_settings", createdAt: "marked" }]);
  useSession.setState({ selectedProfile: leo });
  await registerDeviceForPush({ source: "token_auto_refresh" });
  const [device] = await readDevices();
  expect(device).toMatchObject({ profileId: "leo", role: "sales", source: "token_auto_refresh" });
  expect(device?.createdAt).not.toBe("marked");
});

test("a device that is switched off hears nothing more, and hears again as soon as it is switched on", async () => {
  await registerDeviceForPush();
  await disableDevicePushNotifications();
  // The switch-off sends only its own fields and merges them, which is why storeId is still there.
  expect(await readDevices()).toMatchObject([
    { enabled: false, disabledReason: "user_disabled_device", storeId: "s1" },
  ]);
  expect(unsubscribe).toHaveBeenCalledTimes(1);
  expect(usePushRegistration.getState().status).toMatchObject({ enabled: false, explicit: false });
  // Force isn't needed: the switch-off replaced the remembered signature with "off", which no
  // longer matches the record's.
  await registerDeviceForPush();
  expect(await readDevices()).toMatchObject([{ enabled: true }]);
});

test("what was switched off without a network is off in the cloud too, as soon as there is one", async () => {
  await registerDeviceForPush();
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await disableDevicePushNotifications();
  // The cloud still has the old state, while the device has already marked itself as off. Because
  // the write didn't succeed, "off" isn't remembered as the written signature, and that is how
  // keepSwitchedOff knows there is something to repeat.
  expect(await readDevices()).toMatchObject([{ enabled: true }]);
  vi.restoreAllMocks();
  await registration.keepSwitchedOff();
  const devices = await readDevices();
  expect(devices).toMatchObject([{ enabled: false, disabledReason: "user_disabled_device" }]);
  // Now the signature is "off", so this call must write nothing. Another write would renew the
  // timestamps, and the comparison of whole records would fail.
  await registration.keepSwitchedOff();
  expect(await readDevices()).toEqual(devices);
});

test("whoever leaves takes their notices along, also without a network; who had switched them off, has them off", async () => {
  await registerDeviceForPush();
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await signDeviceOutOfPush();
  expect(unsubscribe).toHaveBeenCalledTimes(1);
  const { status } = usePushRegistration.getState();
  // The local mark is set before the cloud is told, and a failed write is only settled, not
  // thrown, so leaving works offline.
  expect(status).toMatchObject({ enabled: false, disabledReason: "signed_out" });
  vi.restoreAllMocks();

  await registerDeviceForPush();
  await disableDevicePushNotifications();
  // Signing out switches off only a device that is still enabled. Here it isn't, so the person's
  // own reason isn't overwritten by "signed_out".
  await signDeviceOutOfPush();
  expect(usePushRegistration.getState().status).toMatchObject({ disabledReason: "user_disabled_device" });
});

test("a registration that was on its way when somebody left is void", async () => {
  // Not awaited on purpose: the call runs up to fetching the token and has by then noted the count
  // of switch-offs. Signing out raises that count even if nothing is registered yet, so the
  // registration gives up before it writes to the cloud.
  const registering = registerDeviceForPush();
  await signDeviceOutOfPush();
  expect(await registering).toBeUndefined();
  expect(await readDevices()).toEqual([]);
});

test("a device that may show nothing isn't registered, and nobody is asked", async () => {
  vi.stubGlobal("Notification", { permission: "default" });
  await expect(registerDeviceForPush()).rejects.toThrow("notification-permission-not-granted");
  // The permission is still missing, yet this call resolves instead of rejecting, because the
  // store is looked up before a token is requested. Since somebody is signed in, the message asks
  // for a store and not for a sign-in.
  useSession.setState({ activeStoreId: "" });
  expect(await registerDeviceForPush()).toBeUndefined();
  expect(useNotices.getState().notification?.msg).toBe("Selecciona una tienda antes de activar notificaciones.");
  expect(await readDevices()).toEqual([]);
});

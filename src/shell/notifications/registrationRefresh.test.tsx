/*
 * Mounts the hook in an empty component on fake time and reads, from a mocked device module, which
 * registrations it asks for and in what order. State goes in through the session and collections
 * stores, the hook sets its timers, and wait() lets them fire. The hook's module remembers its
 * last run across tests, so each case signs in under a uid of its own.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { resetAccount } from "../state/resetAccount";
import { emptyAccount, useSession } from "../state/session";
import { usePushRegistrationRefresh } from "./registrationRefresh";

/**
 * Mock factories run before the imports, so what they use has to be hoisted with them.
 */
const device = vi.hoisted(() => ({
  registerDeviceForPush: vi.fn(async () => {}),
  keepSwitchedOff: vi.fn(async () => {}),
  refreshPushRegistrationStatus: vi.fn((): object => ({ enabled: true, disabledReason: "" })),
}));
vi.mock("./deviceRegistration", () => device);
const platform = vi.hoisted(() => ({ isAndroid: false }));
// The rest of the bridge stays real. The flag is read at each call, so a test can change the
// platform after loading.
vi.mock("../../core/native/nativeBridge", async (load) => ({
  ...(await load<object>()),
  isQuorviNativeAndroid: () => platform.isAndroid,
}));
vi.mock("../../core/native/pushRegistration", () => ({
  checkNativeNotificationPermission: async () => ({ granted: true }),
}));

const show = prepareTestPage();
const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master" };

function Refresh() {
  usePushRegistrationRefresh();
  return null;
}

beforeEach(() => {
  // Date is faked too, so the spans that the hook measures with Date.now() pass only as wait()
  // lets them.
  vi.useFakeTimers();
  vi.stubGlobal("Notification", { permission: "granted" });
  device.registerDeviceForPush.mockClear();
  device.keepSwitchedOff.mockClear();
  useCollections.setState({ stores: [{ id: "s1" }] });
});
const signIn = (uid: string) =>
  useSession.setState({
    ...emptyAccount,
    authUser: { uid, email: null, displayName: null, isAnonymous: false },
    isOnline: true,
    activeStoreId: "s1",
    selectedProfile: ana,
  });
/**
 * The async variant also lets promises settle between timers; refresh() awaits the permission
 * before it registers.
 */
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const sources = () =>
  device.registerDeviceForPush.mock.calls.map(([request]: { source?: string }[]) => request?.source);

test("a device registers anew after the start, when another profile opens, and when it is installed", async () => {
  signIn("first");
  show(<Refresh />);
  await wait(1_499);
  expect(sources()).toEqual([]);
  await wait(1);
  // Going offline and back starts the hook anew with the same identity. lastRun is then about two
  // seconds old, far below six hours, so nothing is registered again.
  act(() => useSession.setState({ isOnline: false }));
  act(() => useSession.setState({ isOnline: true }));
  await wait(2_000);
  expect(sources()).toEqual(["token_auto_refresh"]);

  act(() => useSession.setState({ selectedProfile: { ...ana, id: "leo" } }));
  await wait(1_500);
  // No wait is needed: an installation registers at once, without a timer.
  window.dispatchEvent(new Event("appinstalled"));
  expect(sources()).toEqual(["token_auto_refresh", "token_auto_refresh", "pwa_install"]);
});

test("whoever left and comes back registers again, once their store is there", async () => {
  signIn("back");
  show(<Refresh />);
  await wait(1_500);
  act(resetAccount);
  act(() => signIn("back"));
  await wait(1_500);
  // The reset took the store away, so the hook isn't ready and still shows only the first
  // registration. The new account epoch makes the same uid count as new afterwards.
  expect(sources()).toEqual(["token_auto_refresh"]);
  act(() => useCollections.setState({ stores: [{ id: "s1" }] }));
  await wait(1_500);
  expect(sources()).toEqual(["token_auto_refresh", "token_auto_refresh"]);
});

test.each([
  { why: "somebody switched it off there", reason: "user_disabled_device", registers: false },
  { why: "its person had left and is back", reason: "signed_out", registers: true },
  { why: "it may show nothing", permission: "default", registers: false },
])("a device registers by itself: $registers, as $why", async ({ reason = "", permission = "granted", registers }) => {
  vi.stubGlobal("Notification", { permission });
  device.refreshPushRegistrationStatus.mockReturnValue({ enabled: false, disabledReason: reason });
  signIn(`person-${reason}`);
  show(<Refresh />);
  await wait(1_500);
  expect(sources()).toEqual(registers ? ["token_auto_refresh"] : []);
  expect(device.keepSwitchedOff).toHaveBeenCalledTimes(reason === "user_disabled_device" ? 1 : 0);
});

test("inside the Android shell it also registers when its person comes back, and under each new token once", async () => {
  platform.isAndroid = true;
  // The previous cases left this mock saying "disabled", and clearing calls in beforeEach doesn't
  // undo that.
  device.refreshPushRegistrationStatus.mockReturnValue({ enabled: true, disabledReason: "" });
  signIn("android");
  show(<Refresh />);
  await wait(1_500);
  const isHidden = vi.spyOn(document, "hidden", "get");
  for (const hidden of [true, false]) {
    isHidden.mockReturnValue(hidden);
    document.dispatchEvent(new Event("visibilitychange"));
  }
  // The 250 is the hook's delay after a return, which registers although the last run was moments
  // ago.
  await wait(220 + 250);
  // The second is the same token once trimmed, 600 ms after the first and so within five seconds;
  // the empty one is ignored. Waiting each time shows that neither was merely replaced by a later
  // timer.
  for (const token of ["a", " a ", ""]) {
    window.dispatchEvent(new CustomEvent("quorvi:native-push-token-refresh", { detail: { token } }));
    await wait(600);
  }
  expect(sources()).toEqual(["token_auto_refresh", "token_resume_refresh", "native_token_refresh"]);
  expect(device.registerDeviceForPush).toHaveBeenLastCalledWith(expect.objectContaining({ nativeToken: "a" }));
  // The flag is shared by the whole file, and beforeEach doesn't set it back.
  platform.isAndroid = false;
});

// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { setNotification, useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { emptyAccount, initialBootStatus, useSession } from "../state/session";

/**
 * Hoisted because vi.mock factories are moved above the imports and would otherwise refer to an
 * object that doesn't exist yet.
 */
const device = vi.hoisted(() => ({
  registerDeviceForPush: vi.fn(async () => ({ token: "abc" })),
  keepSwitchedOff: vi.fn(async () => {}),
  refreshPushRegistrationStatus: vi.fn((): object => ({ enabled: false, disabledReason: "" })),
}));
vi.mock("./deviceRegistration", () => device);
/**
 * Changed in place by the tests: the mocked functions read both fields at each call, so a new
 * value counts without loading the modules again.
 */
const android = vi.hoisted(() => ({ isOpen: false, permission: {} }));
vi.mock("../../core/native/nativeBridge", async (load) => ({
  ...(await load<object>()),
  isQuorviNativeAndroid: () => android.isOpen,
}));
vi.mock("../../core/native/pushRegistration", () => ({
  checkNativeNotificationPermission: async () => android.permission,
}));

// Has to be in place before the two imports below, which are dynamic for that reason: static ones
// would be evaluated ahead of this line.
vi.stubGlobal("matchMedia", () => ({ matches: false }));
const { useInstallation } = await import("../install/installation");
const { NotificationPrompts } = await import("./NotificationPrompts");

const show = prepareTestPage();
const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master" };
/**
 * Grows through the whole run, so each test has a person of its own and no answer kept for an
 * earlier one can apply.
 */
let people = 0;

beforeEach(() => {
  vi.useFakeTimers();
  // Vitest runs with DEV on, and in that mode nothing is offered, as the test of `npm start`
  // shows.
  vi.stubEnv("DEV", false);
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  vi.stubGlobal("Notification", { permission: "default" });
  android.isOpen = false;
  device.refreshPushRegistrationStatus.mockReturnValue({ enabled: false, disabledReason: "" });
  device.registerDeviceForPush.mockClear();
  localStorage.clear();
  setNotification(null);
  useInstallation.setState({ dialogPlatform: null });
  useNavigation.setState({ activeTab: "pos" });
  const store = { id: "s1", businessType: "retail", businessOnboardingCompleted: true };
  useCollections.setState({ stores: [store], layaways: [] });
  const uid = `person-${people++}`;
  useSession.setState({
    ...emptyAccount,
    authUser: { uid, email: null, displayName: null, isAnonymous: false },
    authLoading: false,
    isOnline: true,
    currentUserData: { id: uid, uid, role: "master", storeId: "s1", name: "Ana" },
    bootCacheMissing: false,
    activeStoreId: "s1",
    selectedProfile: ana,
    localBootStatus: { ...initialBootStatus, source: "remote" },
  });
});
/**
 * The prompts stand beside a drawn page with its tab mark and heading, not in an empty document.
 */
const start = () =>
  show(
    <>
      <main data-quorvi-active-tab="pos">
        <h1>Ventas</h1>
      </main>
      <NotificationPrompts />
    </>,
  );
/**
 * Advances the fake clock inside act, so that state set by timers and promises is drawn before the
 * next expectation. With 0 it only lets pending work finish.
 */
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
/**
 * An empty string means that no dialog is open, whichever prompt it would have come from.
 */
const readCard = () => document.querySelector('[role="dialog"]')?.textContent ?? "";
/**
 * Collects the stored statuses whatever person, store or device the rest of the key names. An
 * empty list means that nothing has been settled.
 */
const readOutcomes = () =>
  Object.keys(localStorage)
    .filter((key) => key.startsWith("quorvi:notification-first-run-prompt:"))
    .map((key) => JSON.parse(localStorage.getItem(key) ?? "").status);

// Three obstacles take turns for two seconds each: the install dialog, a lost network, and another
// window's backdrop. A card that has come stays until it is answered, so the one check after the
// third turn covers all three. With the last obstacle gone, 900 ms are enough.
test("the card comes once nothing else is open, and its answer holds for good", async () => {
  useInstallation.setState({ dialogPlatform: "desktop-pwa" });
  start();
  await wait(2_000);
  act(() => useSession.setState({ isOnline: false }));
  act(() => useInstallation.setState({ dialogPlatform: null }));
  await wait(2_000);
  act(() => useSession.setState({ isOnline: true }));
  const otherDialog = document.body.appendChild(document.createElement("div"));
  otherDialog.setAttribute("data-quorvi-modal-backdrop", "true");
  await wait(2_000);
  expect(readCard()).toBe("");
  otherDialog.remove();
  await wait(900);
  expect(readCard()).toContain("Primer inicio en este dispositivo");

  click(findButton("Recordar despues"));
  expect(readOutcomes()).toEqual(["dismissed"]);
  // Losing and regaining the network makes the effect of the card run again, which would bring the
  // offer back if its answer weren't kept.
  act(() => useSession.setState({ isOnline: false }));
  act(() => useSession.setState({ isOnline: true }));
  await wait(2_000);
  expect(readCard()).toBe("");
});

// With the permission already granted, the button offers to register the device instead of asking
// for leave.
test("whoever takes the offer registers the device", async () => {
  vi.stubGlobal("Notification", { permission: "granted" });
  start();
  await wait(900);
  click(findButton("Registrar dispositivo"));
  await wait(0);
  expect(device.registerDeviceForPush).toHaveBeenCalledOnce();
  expect([readCard(), readOutcomes()]).toEqual(["", ["requested"]]);
});

// Each row settles the offer without a dialog, and still stores an outcome. A phone needs both
// halves of the permission: receiving granted but display denied counts as "denied". Where notices
// are allowed, registration happens at once, unless somebody switched them off on this device;
// that row ends as "ready" too, but with 0 registrations.
test.each([
  { place: "a device that is registered", status: { enabled: true }, outcome: "ready" },
  { place: "a browser that blocks notices", web: { permission: "denied" }, outcome: "denied" },
  { place: "a phone that allows them", native: { granted: true }, outcome: "ready", registers: 1 },
  { place: "a phone that blocks them", native: { receive: "granted", display: "denied" }, outcome: "denied" },
  {
    place: "a phone that allows them, and where somebody has switched them off",
    native: { granted: true },
    status: { disabledReason: "user_disabled_device" },
    outcome: "ready",
  },
])("on $place nobody is asked", async ({ status, web, native, outcome, registers = 0 }) => {
  if (status) device.refreshPushRegistrationStatus.mockReturnValue(status);
  if (web) vi.stubGlobal("Notification", web);
  // For the rows without a native permission this also switches the phone off, so they run as a
  // browser.
  Object.assign(android, { isOpen: Boolean(native), permission: native });
  start();
  await wait(900);
  expect([readCard(), readOutcomes()]).toEqual(["", [outcome]]);
  expect(device.registerDeviceForPush).toHaveBeenCalledTimes(registers);
});

test("`npm start`, where no device can register, offers nothing", async () => {
  vi.stubEnv("DEV", true);
  start();
  await wait(2_000);
  // Opening the page of chats would be the moment for its banner, so this covers both prompts.
  act(() => useNavigation.setState({ activeTab: "support" }));
  expect([readCard(), readOutcomes(), useNotices.getState().notification]).toEqual(["", [], null]);
});

test("what is due is told after the offer, and waits for its reader while the till is locked", async () => {
  const owed = { id: "owed", storeId: "s1", total: 90, customerName: "Marta", reminderDates: ["2026-03-05"] };
  // Months count from 0, so this is 5 March 2026 at nine, the day in reminderDates above.
  vi.setSystemTime(new Date(2026, 2, 5, 9));
  const [store] = useCollections.getState().stores;
  useCollections.setState({ stores: [{ ...store, id: "s1", fiadosEnabled: true }], layaways: [owed] });
  start();
  await wait(900);
  expect(readCard()).toContain("Primer inicio en este dispositivo");
  click(findButton("Recordar despues"));
  // The summary has a wait of its own, which can end only after the offer has been answered.
  await wait(900);
  expect(readCard()).toContain("Marta");

  // Locking takes the dialog away but leaves the summary in its store under "s1:ana". After
  // unlocking it is back with no time advanced, so it is the kept one and not a new one.
  act(() => useSession.setState({ selectedProfile: null, profileLockActive: true }));
  expect(readCard()).toBe("");
  act(() => useSession.setState({ selectedProfile: ana, profileLockActive: false }));
  expect(readCard()).toContain("Marta");
  click(findButton("Ver fiados"));
  expect([readCard(), useNavigation.getState().activeTab]).toEqual(["", "fiados"]);
});

// The first visit comes while the offer is unanswered and brings no banner. Only a new visit after
// the answer does, hence the way over "pos" and back.
test("the page of chats says once that notices can be had, after the card has had its answer", async () => {
  const open = (activeTab: "support" | "pos") => act(() => useNavigation.setState({ activeTab }));
  const readBanner = () => useNotices.getState().notification;
  start();
  open("support");
  await wait(900);
  expect(readBanner()).toBeNull();
  click(findButton("Recordar despues"));
  open("pos");
  open("support");
  expect(readBanner()).toMatchObject({
    msg: expect.stringContaining("chats, soporte"),
    action: { label: "Habilitar" },
  });
  expect(localStorage.getItem("quorvi-chat-notification-prompted")).toBe("1");

  // Only the answer to the request is "granted"; the permission field stays at "default".
  vi.stubGlobal("Notification", { permission: "default", requestPermission: async () => "granted" });
  await act(async () => readBanner()?.action?.onClick());
  expect(readBanner()?.msg).toContain("Notificaciones activadas.");
  expect(device.registerDeviceForPush).not.toHaveBeenCalled();
  act(() => setNotification(null));
  // The permission is open again, so what keeps the banner away on this visit is the mark in
  // localStorage.
  vi.stubGlobal("Notification", { permission: "default" });
  open("pos");
  open("support");
  expect(readBanner()).toBeNull();
});

// @vitest-environment jsdom
import { act, createElement } from "react";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { keepInstallOffer } from "../../core/startup/installOffer";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useNotices } from "../services/notices";
import { getInstallPlatform, isInstallNoticeDismissed } from "./installPlatform";

// jsdom has no matchMedia, and the installation store calls isStandalone as soon as its module
// loads. The stub therefore has to come before the import, which a static import would not allow.
vi.stubGlobal("matchMedia", () => ({ matches: false }));
const { install, openInstallDialog, useInstallation, useInstallationMark, useInstallInvitation } = await import(
  "./installation"
);

const show = prepareTestPage();

const ANDROID = "Mozilla/5.0 (Linux; Android 14)";

const readTold = () => useNotices.getState().notification?.msg;
/**
 * The dialog must open first, because install reads the platform from dialogPlatform. The empty
 * hint would be shown on iOS alone.
 */
const pressInstall = async () => {
  openInstallDialog();
  await install("");
};

beforeEach(() => {
  localStorage.clear();
  // An undefined isApkPublished means that the site hasn't answered yet. A leftover true would
  // turn "android-pwa" into "android-apk" in the next test.
  useInstallation.setState({ isInstalled: false, isApkPublished: undefined, dialogPlatform: null });
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  // Restoring mocks doesn't undo defineProperty. Deleting the own property brings back what the
  // prototype has, if anything.
  Reflect.deleteProperty(navigator, "maxTouchPoints");
});

// The last two rows share a user agent and differ in touch points: 5 makes it an iPad, 0 a
// computer.
test.each([
  { device: "an Android phone", agent: ANDROID, isApkPublished: true, platform: "android-apk" },
  { device: "an Android phone whose site has no APK", agent: ANDROID, platform: "android-pwa" },
  { device: "an iPhone", agent: "Mozilla/5.0 (iPhone; CPU iPhone OS 17_5)", platform: "ios-pwa" },
  { device: "an iPad that says it is a computer", agent: "(Macintosh)", touchPoints: 5, platform: "ios-pwa" },
  { device: "a computer", agent: "(Macintosh)", platform: "desktop-pwa" },
])("$device installs as $platform", ({ agent, touchPoints = 0, isApkPublished = false, platform }) => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(agent);
  Object.defineProperty(navigator, "maxTouchPoints", { configurable: true, value: touchPoints });
  expect(getInstallPlatform({ isInstalled: false, isApkPublished })).toBe(platform);
});

test.each([
  { device: "a computer", agent: "(Macintosh)" },
  { device: "an Android phone whose site has no APK", agent: ANDROID },
])("on $device the browser's offer to install is kept until somebody wants it, and used once", async ({ agent }) => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(agent);
  // No offer has been kept yet, so the press ends in the hint about the browser's menu.
  await pressInstall();
  expect(readTold()).toMatch(/^Si el navegador no muestra instalacion/);

  keepInstallOffer();
  const prompt = vi.fn(async () => {});
  // Without cancelable, preventDefault would have no effect and defaultPrevented would stay false.
  const offer = Object.assign(new Event("beforeinstallprompt", { cancelable: true }), { prompt });
  window.dispatchEvent(offer);
  expect([offer.defaultPrevented, prompt.mock.calls.length]).toEqual([true, 0]);
  // This press uses up the offer and sets isInstalled. The next opening therefore gives the notice
  // instead of a dialog, and prompt stays at one call.
  await pressInstall();
  openInstallDialog();
  expect(prompt).toHaveBeenCalledTimes(1);
  expect(readTold()).toBe("La app ya esta instalada en este dispositivo.");
  expect(useInstallation.getState().dialogPlatform).toBeNull();
});

test("whoever doesn't want to see the invitation again says so once, also while installing", async () => {
  openInstallDialog();
  // This has to follow the opening, which resets the tick from what the device has stored.
  useInstallation.setState({ neverShowAgain: true });
  await install("");
  expect(isInstallNoticeDismissed()).toBe(true);
});

/** Nobody is invited twice, so each test has a person of its own. */
function Shell({ uid }: { uid: string }) {
  useInstallationMark();
  useInstallInvitation(uid);
  return null;
}

const readInvitation = () => useInstallation.getState().dialogPlatform;

// The site's name serves as the uid, because the module remembers invited people by uid and
// platform for as long as it is loaded.
test.each([
  { site: "a shop's site", isDevelopment: false, invitation: "desktop-pwa" },
  { site: "the site of `npm start`", isDevelopment: true, invitation: null },
])("$site invites somebody new at a computer to $invitation", ({ site, isDevelopment, invitation }) => {
  vi.stubEnv("DEV", isDevelopment);
  // Only the timers are faked, so promises and dynamic imports go on as usual. The 5,000 ms below
  // are well past the invitation's delay of 600 ms.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  show(createElement(Shell, { uid: site }));
  act(() => void vi.advanceTimersByTime(5_000));
  expect(readInvitation()).toBe(invitation);
});

test("an Android phone on a slow line is invited to what its site has, as soon as that is known", async () => {
  vi.stubEnv("DEV", false);
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(ANDROID);
  // A placeholder until the promise below hands over its resolve; calling it later plays the slow
  // site's answer.
  let answer = (_file: Response) => {};
  const ask = vi.spyOn(globalThis, "fetch").mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  show(createElement(Shell, { uid: "ana" }));
  // The request comes after a dynamic import, so it isn't there yet right after rendering.
  await vi.waitFor(() => expect(ask).toHaveBeenCalled());
  vi.advanceTimersByTime(5_000);
  // Time alone isn't enough: while isApkPublished is undefined on Android, no invitation timer is
  // started.
  expect(readInvitation()).toBeNull();
  await act(async () => answer(new Response()));
  // The answer changes the platform to "android-apk" and starts the 600 ms anew. With fake timers,
  // vi.waitFor moves them on at each check, so the delay passes here.
  await vi.waitFor(() => expect(readInvitation()).toBe("android-apk"));
});

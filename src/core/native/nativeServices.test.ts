// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "./testing/androidShell";

// The neutral answer isn't the same for each service: a record, null, false or, for the camera,
// true.
test("in a browser every service gives its neutral answer", async () => {
  const { startNativeSyncGuard } = await import("./guards");
  const { getNativeAppBuildInfo, minimizeNativeAppIfAvailable } = await import("./nativeApp");
  const { checkNativeApkUpdate } = await import("./nativeUpdates");
  const { requestNativeCameraPermission } = await import("./permissions");
  expect(await startNativeSyncGuard()).toEqual({ supported: false, active: false });
  expect(await getNativeAppBuildInfo()).toBeNull();
  expect(await minimizeNativeAppIfAvailable()).toBe(false);
  expect(await checkNativeApkUpdate()).toBeNull();
  expect(await requestNativeCameraPermission()).toBe(true);
});

// The count is sent as a whole number of at least 1: 3.7 is cut to 3, and 0 becomes 1.
test.each([
  { asked: 0, sent: 1 },
  { asked: 3.7, sent: 3 },
])("the notice about $asked waiting operations counts $sent", async ({ asked, sent }) => {
  const { calls } = openAndroidShell({ QuorviSyncGuard: { start: { active: true } } });
  const { startNativeSyncGuard } = await import("./guards");
  // The plugin's own answer comes back as it is, without a supported field added.
  expect(await startNativeSyncGuard({ pendingCount: asked })).toEqual({ active: true });
  expect(calls).toEqual([{ plugin: "QuorviSyncGuard", method: "start", options: { pendingCount: sent } }]);
});

test("a notice that the shell never shows doesn't hold anything up", async () => {
  openAndroidShell({ QuorviSyncGuard: { start: () => new Promise(() => {}) } });
  const { startNativeSyncGuard } = await import("./guards");
  vi.useFakeTimers();
  const answer = startNativeSyncGuard();
  // After 2,500 ms without an answer the guard gives the same record as in a browser, so a caller
  // can't tell a hanging shell from a missing one.
  await vi.advanceTimersByTimeAsync(2_500);
  vi.useRealTimers();
  expect(await answer).toEqual({ supported: false, active: false });
});

test("the installed build is a whole number, 0 when the shell tells none", async () => {
  // Kept in a variable because the test changes the build in place later. The shell tells it as
  // text: 104 is read as a number, and a negative one gives 0.
  const app = { getInfo: { build: "104", version: "1.0.100", name: "Quorvi", id: "co.quorvi" } };
  openAndroidShell({ App: app });
  const { getNativeAppBuildInfo } = await import("./nativeApp");
  expect(await getNativeAppBuildInfo()).toEqual({ build: 104, version: "1.0.100", name: "Quorvi", id: "co.quorvi" });
  app.getInfo.build = "-3";
  expect(await getNativeAppBuildInfo()).toMatchObject({ build: 0 });
});

test("a press on back that the shell reports twice counts once, and none while a file picker is open", async () => {
  // A method listed with undefined exists and answers with nothing, unlike one that isn't listed.
  const shell = openAndroidShell({ App: { toggleBackButtonHandler: undefined } });
  const { installNativeBackButtonBridge } = await import("./backButton");
  const handlePress = vi.fn();
  const uninstall = await installNativeBackButtonBridge(handlePress);
  vi.useFakeTimers();
  shell.emit("App", "backButton");
  vi.advanceTimersByTime(30);
  // The same press by a second route, 30 ms after the first, so the handler isn't called again.
  window.dispatchEvent(new CustomEvent("quorvi:native-back-button", { detail: {} }));
  expect(handlePress).toHaveBeenCalledTimes(1);

  vi.advanceTimersByTime(150);
  window.__quorviNativeFilePickerOpen = true;
  // True tells the shell that the press was dealt with, although the handler never heard of it.
  // The two calls counted at the end are the first press and the last.
  expect(window.__quorviHandleNativeBackButton?.()).toBe(true);
  window.__quorviNativeFilePickerOpen = false;
  vi.advanceTimersByTime(150);
  // The clock jumps back by years. The time since the previous press is then negative, and that
  // must not pass for a repeat.
  vi.setSystemTime("2001-01-01");
  window.__quorviHandleNativeBackButton?.();
  expect(handlePress).toHaveBeenCalledTimes(2);
  vi.useRealTimers();

  uninstall();
  // The listener may be removed a little after uninstall returns, so the count is polled.
  await expect.poll(() => shell.listenerCount("App", "backButton")).toBe(0);
  expect(window.__quorviHandleNativeBackButton).toBeUndefined();
});

test("leaving the application is told at once, and a return only when it lasts", async () => {
  const shell = openAndroidShell({ App: {} });
  const { subscribeNativeAppState } = await import("./appState");
  const told: string[] = [];
  const unsubscribe = await subscribeNativeAppState(({ state, source }) => told.push(`${state} by ${source}`));
  vi.useFakeTimers();
  shell.emit("App", "pause");
  shell.emit("App", "resume");
  // One millisecond short of the 220 that a return has to last. The pause that follows cancels it,
  // and since inactive was already told, it isn't told again.
  vi.advanceTimersByTime(219);
  shell.emit("App", "pause");
  vi.advanceTimersByTime(500);
  expect(told).toEqual(["inactive by pause"]);
  shell.emit("App", "appStateChange", { isActive: true });
  vi.advanceTimersByTime(220);
  vi.useRealTimers();
  expect(told).toEqual(["inactive by pause", "active by appStateChange"]);

  unsubscribe();
  await expect.poll(() => shell.listenerCount("App", "pause")).toBe(0);
});

test("who starts to listen while the application is hidden hears of its return", async () => {
  const { subscribeNativeAppState } = await import("./appState");
  // Hidden before the subscription begins, so that the visible page later counts as a change. No
  // shell is open here: the document's own event carries the news.
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  const listener = vi.fn();
  const unsubscribe = await subscribeNativeAppState(listener);
  vi.useFakeTimers();
  hidden.mockRestore();
  document.dispatchEvent(new Event("visibilitychange"));
  vi.advanceTimersByTime(220);
  vi.useRealTimers();
  expect(listener).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ state: "active" }));
  unsubscribe();
});

test("the shell keeps a preference as text, unless it has no place for it", async () => {
  // Undefined is what this method answers, not a sign that it is missing, so the write counts as
  // done.
  const { calls } = openAndroidShell({ Preferences: { set: undefined } });
  expect(await (await import("./nativeStorage")).writeNativePreference("quorvi:storage-persisted", 1)).toBe(true);
  expect(calls[0]?.options).toEqual({ key: "quorvi:storage-persisted", value: "1" });

  // This shell has no plugins at all. The module is imported again so that it meets the new shell,
  // and the write reports false.
  openAndroidShell();
  expect(await (await import("./nativeStorage")).writeNativePreference("quorvi:storage-persisted", 1)).toBe(false);
});

test("the address that started the application is told once, later ones as they come", async () => {
  // Session storage outlives a module reset, so it is emptied before the launch address is
  // expected.
  sessionStorage.clear();
  // The spaces around the address are there to be trimmed.
  const shell = openAndroidShell({ App: { getLaunchUrl: { url: " quorvi://start " } } });
  const { subscribeNativeAppUrls } = await import("./nativeApp");
  const told: string[] = [];
  await subscribeNativeAppUrls(({ url, source }) => told.push(`first: ${source} ${url}`));
  // The launch address has gone to the first listener by now, so the second hears of later ones
  // only. The single event below reaches both, in the order they subscribed.
  await subscribeNativeAppUrls(({ url, source }) => told.push(`second: ${source} ${url}`));
  shell.emit("App", "appUrlOpen", { url: "quorvi://later" });
  expect(told).toEqual([
    "first: launch quorvi://start",
    "first: appUrlOpen quorvi://later",
    "second: appUrlOpen quorvi://later",
  ]);

  // A fresh module has lost its variables, as after a reload of the page. The launch address must
  // still count as told, so the list stays at three.
  vi.resetModules();
  const reloaded = await import("./nativeApp");
  await reloaded.subscribeNativeAppUrls(({ url }) => told.push(`loaded again: ${url}`));
  expect(told).toHaveLength(3);
});

/*
 * Runs reloadQuorvi as a person would meet it, first in a browser and then in the Android shell,
 * and checks the texts shown, the address loaded and what is left on the device. beforeEach fakes
 * location, caches, network and service worker around mocks and a set of cache names that all
 * tests share, so afterEach has to reset them. reloadFrom drives each run on the fake clock, whose
 * start at 5,000 ms reappears in the expected addresses.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { openAndroidShell } from "../native/testing/androidShell";

const replace = vi.fn();
const reload = vi.fn();
const unregister = vi.fn();
const cached = new Set<string>();

beforeEach(() => {
  vi.useFakeTimers({ now: 5_000 });
  vi.stubGlobal("location", { href: "http://localhost/", replace, reload });
  // The set outlives a single test, so it is refilled here and emptied afterwards. Of these names,
  // the shell and the invoice one must go, the latter in spite of its capitals.
  for (const name of ["quorvi-shell-1", "Quorvi-Invoice-ocr-1", "quorvi-inventory-media-v1", "other"]) cached.add(name);
  vi.stubGlobal("fetch", async () => new Response());
  vi.stubGlobal("caches", { keys: async () => [...cached], delete: async (name: string) => cached.delete(name) });
  const serviceWorker = { getRegistrations: async () => [{ active: { scriptURL: "/sw.js" }, unregister }] };
  Object.defineProperty(navigator, "serviceWorker", { configurable: true, value: serviceWorker });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  // Also drops the rejection that one test gives to unregister, which would otherwise fail in the
  // tests after it.
  vi.resetAllMocks();
  cached.clear();
  Reflect.deleteProperty(navigator, "serviceWorker");
});

/** What the person reads, one text after the other. */
async function reloadFrom(path: string): Promise<string[]> {
  const { reloadQuorvi } = await import("./recoveryActions");
  const texts: string[] = [];
  const recovery = reloadQuorvi(path, (text) => texts.push(text));
  // The timers must run before the result is awaited. The clock is fake, so a recovery that waits
  // between two questions would otherwise never finish.
  await vi.runAllTimersAsync();
  await recovery;
  return texts;
}

describe("in a browser", () => {
  // /login and /privacidad come back under their own path, while /beta is sent to the root with
  // open=app.
  test.each([
    { path: "/login", target: "/login?recovery=5000" },
    { path: "/privacidad", target: "/privacidad?recovery=5000" },
    { path: "/beta", target: "/?open=app&recovery=5000" },
  ])("$path comes back as $target, with fresh files and the same photos", async ({ path, target }) => {
    expect(await reloadFrom(path)).toEqual(["Buscando actualizacion segura..."]);
    expect(replace).toHaveBeenCalledExactlyOnceWith(target);
    expect([...cached]).toEqual(["quorvi-inventory-media-v1", "other"]);
    expect(unregister).toHaveBeenCalled();
    // Left in sessionStorage, which survives the reload within the same tab.
    expect(sessionStorage.getItem("quorvi-app-update-bypass-beforeunload")).toBe("1");
  });

  test("without a network it keeps the files that it can still open with", async () => {
    vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
    await reloadFrom("/login");
    expect(replace).toHaveBeenCalledWith("/login?recovery=5000");
    expect(cached).toContain("quorvi-shell-1");
    expect(unregister).not.toHaveBeenCalled();
    // Takes the spy off navigator.onLine, so that the next test is online again.
    vi.restoreAllMocks();
  });

  test("it reloads also when the browser lets nothing be emptied", async () => {
    unregister.mockRejectedValue(new Error("refused"));
    // Both ways of clearing fail here, the worker's and the caches', and the new address must be
    // loaded nevertheless.
    vi.stubGlobal("caches", { keys: () => Promise.reject(new Error("refused")) });
    await reloadFrom("/");
    expect(replace).toHaveBeenCalledWith("/?open=app&recovery=5000");
  });
});

/**
 * A function and not a ready promise, so each call gets its own rejection and none is left
 * unhandled before it is used.
 */
const fail = () => Promise.reject(new Error("broken"));

const SEARCH = "Buscando actualizacion segura...";
const APK_DOWNLOAD = "Descargando la nueva APK de Quorvi...";
const APK_WAITS = "La nueva APK sigue descargándose en segundo plano. Vuelve a abrir Quorvi cuando termine.";
const APK_INSTALL = "Abriendo el instalador de la nueva APK...";
const BUILD_DOWNLOAD = "Descargando actualizacion de Quorvi...";
const BUILD_SWAP = "Aplicando actualizacion de Quorvi...";
const BUNDLED = "Volviendo al paquete estable de Quorvi...";
const PLAIN_RELOAD = "Recargando Quorvi...";

const TO_NEW_BUILD = "/?open=app&nativeRecovery=5000";
/**
 * The word "bundled" before the time sets this return apart from a move to a newer build.
 */
const TO_BUNDLED = "/?open=app&nativeRecovery=bundled-5000";

describe("in the Android shell", () => {
  const newApk = { checkNativeUpdate: { updateAvailable: true } };
  // Also given to shells that handle the APK. Their texts name no build, which shows that a
  // started APK update ends the recovery before the build's turn.
  const newBuild = { downloadUpdate: { pendingVersion: "b2" }, activatePending: {} };

  // The rows follow the order of preference: a newer APK, then a newer build, then the bundled
  // one. A step that fails passes on to the next, but once a newer build was found and then lost,
  // the page is simply reloaded.
  test.each([
    {
      shell: "has nothing newer",
      distribution: { checkNativeUpdate: { updateAvailable: false } },
      liveUpdates: { downloadUpdate: {}, resetToBundled: {} },
      texts: [SEARCH, BUNDLED],
      target: TO_BUNDLED,
    },
    { shell: "knows none of this", distribution: {}, liveUpdates: {}, texts: [SEARCH, BUNDLED], target: TO_BUNDLED },
    {
      shell: "fails at every question",
      distribution: { checkNativeUpdate: fail },
      liveUpdates: { downloadUpdate: fail, resetToBundled: fail },
      texts: [SEARCH, BUNDLED],
      target: TO_BUNDLED,
    },
    {
      shell: "installs a newer APK",
      distribution: {
        ...newApk,
        openNativeUpdate: { downloaded: true },
        installNativeUpdate: { installerOpened: true },
      },
      liveUpdates: newBuild,
      texts: [SEARCH, APK_DOWNLOAD, APK_INSTALL],
    },
    {
      shell: "opened the store",
      distribution: { ...newApk, openNativeUpdate: { opened: true } },
      liveUpdates: newBuild,
      texts: [SEARCH, APK_DOWNLOAD],
    },
    {
      shell: "is still downloading the APK",
      distribution: { ...newApk, openNativeUpdate: { downloadPending: true } },
      liveUpdates: newBuild,
      texts: [SEARCH, APK_DOWNLOAD, APK_WAITS],
    },
    {
      shell: "can't install the APK but has a newer build",
      distribution: { ...newApk, openNativeUpdate: { readyToInstall: true }, installNativeUpdate: fail },
      liveUpdates: newBuild,
      texts: [SEARCH, APK_DOWNLOAD, APK_INSTALL, BUILD_SWAP],
      target: TO_NEW_BUILD,
    },
    {
      shell: "must download the newer build first",
      distribution: { ...newApk, openNativeUpdate: fail },
      liveUpdates: { ...newBuild, downloadUpdate: { status: "downloading" }, getStatus: { downloaded: true } },
      texts: [SEARCH, APK_DOWNLOAD, BUILD_DOWNLOAD, BUILD_SWAP],
      // The shell was asked once more, 700 ms later.
      target: "/?open=app&nativeRecovery=5700",
    },
    {
      shell: "loses the newer build while downloading",
      distribution: {},
      liveUpdates: { downloadUpdate: { downloadPending: true }, getStatus: fail },
      texts: [SEARCH, BUILD_DOWNLOAD, PLAIN_RELOAD],
      reloads: 1,
    },
    {
      shell: "can't swap the build",
      distribution: {},
      liveUpdates: { ...newBuild, activatePending: fail },
      texts: [SEARCH, BUILD_SWAP, PLAIN_RELOAD],
      reloads: 1,
    },
  ])("one that $shell leads to $target", async ({ distribution, liveUpdates, texts, target, reloads = 0 }) => {
    openAndroidShell({ QuorviDistribution: distribution, QuorviLiveUpdates: liveUpdates });
    expect(await reloadFrom("/")).toEqual(texts);
    // Rows without a target must not change the address: either the APK update has taken over and
    // the page stays as it is, or a plain reload is counted on the next line.
    expect(replace.mock.calls).toEqual(target ? [[target]] : []);
    expect(reload).toHaveBeenCalledTimes(reloads);
  });
});

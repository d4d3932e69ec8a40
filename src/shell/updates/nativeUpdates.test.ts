// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import type { SettingsChanges } from "../../admin/settings/keptDraft";
import type { AndroidPlugins } from "../../core/native/testing/androidBridge";
import { openAndroidShell } from "../../core/native/testing/androidShell";

vi.stubEnv("VITE_LOCAL_BACKEND_URL", "http://127.0.0.1:1");

const LAST_CHECK = "quorvi:native-update:last-auto-check:v2";
const CHECKED_BUILD = "quorvi:native-update:checked-native-build:v1";
const ON_NEXT_START = "quorvi:native-update:install-on-next-start:v1";
/**
 * The installed build is 100 throughout, so a site that offers 100 has nothing new and one that
 * offers 101 has.
 */
const policy = { schemaVersion: 1, distribution: "direct", binaryUpdates: "self_hosted_apk", nativeBuild: 100 };
const newer = { updateAvailable: true, buildId: "newer", nativeBuild: 100 };
const there = { nativeBuild: 100, pendingVersion: "newer", downloaded: true };

beforeEach(() => {
  // The clock starts at a fixed time but moves on with real time, so waits inside the code end
  // without being advanced by hand.
  vi.useFakeTimers({ now: new Date("2026-09-14T12:00:00Z"), shouldAdvanceTime: true });
  // The page of a test can't be left: that it was asked to is all there is to see.
  vi.spyOn(console, "error").mockImplementation(() => {});
  localStorage.clear();
  document.body.innerHTML = "";
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  // runAppUpdate returns without a word while this is true, so a value left behind would silence
  // the next test.
  window.__quorviAppUpdateInProgress = false;
});

/** A phone with our own APK, of which the site has this build. */
async function openPhone(liveUpdates: AndroidPlugins[string], { apkBuild = 100, status = 200 } = {}) {
  // The answers of a test are spread last and replace the defaults of the same name. An answer may
  // be a value or a function that gives one.
  const bridge = openAndroidShell({
    QuorviDistribution: { getPolicy: policy, resumeNativeUpdate: {} },
    QuorviLiveUpdates: { getStatus: { nativeBuild: 100 }, confirmReady: { nativeBuild: 100 }, ...liveUpdates },
  });
  vi.stubGlobal("fetch", async () => Response.json({ platform: "android", versionCode: apkBuild }, { status }));
  // The code under test reads the policy without waiting for it, so it has to be resolved
  // beforehand.
  await (await import("../../core/native/distributionPolicy")).resolveDistributionPolicy();
  const { useNotices } = await import("../services/notices");
  return {
    bridge,
    readTold: () => useNotices.getState().notification?.msg,
    readQuestion: () => useNotices.getState().confirmDialog,
    wasActivated: () => bridge.calls.some(({ method }) => method === "activatePending"),
  };
}

/**
 * Returns a function, so that the error arises when the shell is called and not while the table is
 * built.
 */
const fail = (message: string) => () => {
  throw new Error(message);
};

describe("Actualizar app", () => {
  // The last two rows differ only in the message: "Failed to fetch" matches the pattern in
  // runAppUpdate and leads on to the data check, "broken" doesn't.
  test.each([
    { offered: "a newer APK", apkBuild: 101, asks: "APK nueva disponible" },
    {
      offered: "a web build that needs one",
      shell: { check: { nativeUpdateRequired: true } },
      asks: "APK nueva disponible",
    },
    { offered: "no answer about the APK", status: 404, says: /^No se pudo comprobar la version de la APK/ },
    { offered: "nothing", shell: { check: {} }, says: /^Quorvi ya esta actualizado\. No se pudo completar/ },
    { offered: "no manifest", shell: { check: fail("Failed to fetch") }, says: /^No hay APK nueva\. No se pudo/ },
    { offered: "a failure", shell: { check: fail("broken") }, says: /^No se pudo revisar la actualizacion/ },
  ])("with $offered tells or asks what comes next", async ({ shell = {}, says, asks, ...site }) => {
    const { readTold, readQuestion } = await openPhone(shell, site);
    const { runAppUpdate } = await import("./runAppUpdate");
    await runAppUpdate();
    // Rows without asks expect undefined here, which means that no dialog was opened.
    expect(readQuestion()?.title).toBe(asks);
    if (says) expect(readTold()).toMatch(says);
  });

  test("downloads a newer web build, follows it, and changes to it", async () => {
    // Gives 70 percent once and the finished build ever after, so the test doesn't depend on how
    // often the shell is asked.
    const statuses = [{ downloadPending: true, progress: 70 }, there];
    const { wasActivated } = await openPhone({
      check: newer,
      downloadUpdate: { downloadPending: true, progress: 20 },
      getStatus: () => statuses.shift() ?? there,
      activatePending: {},
    });
    const { runAppUpdate } = await import("./runAppUpdate");
    const { useAppUpdate } = await import("./appUpdateState");
    const shown: (number | null)[] = [];
    useAppUpdate.subscribe(({ progress }) => shown.push(progress));
    await runAppUpdate();
    expect(wasActivated()).toBe(true);
    // Only the presence of both values counts; the list also holds the null that ends the run.
    expect(shown).toEqual(expect.arrayContaining([20, 70]));
  });

  test("lets whoever has opened a window meanwhile finish there", async () => {
    const { wasActivated, readTold } = await openPhone({ check: newer, downloadUpdate: there });
    // The window is open from the beginning, yet the run starts: dialogs are looked at only when
    // the build is about to be applied.
    document.body.innerHTML = '<div data-quorvi-modal-backdrop="true"></div>';
    await (await import("./runAppUpdate")).runAppUpdate();
    expect(wasActivated()).toBe(false);
    expect(readTold()).toMatch(/^Actualizacion lista\. Se aplicara cuando/);
  });

  test("waits while somebody types, has a form open or unsaved settings, or the guides are made", async () => {
    const { bridge, readTold } = await openPhone({ check: newer });
    const { runAppUpdate } = await import("./runAppUpdate");
    const { clearGuideJobProgress, startGuideJobProgress } = await import("../../core/runtime/guideJobProgress");
    // Two hindrances at once: the focused field is reported first, and the form only once the
    // field is gone.
    document.body.innerHTML = '<input><form data-quorvi-update-block="true"></form>';
    document.querySelector("input")?.focus();
    await runAppUpdate();
    expect(readTold()).toBe("Termina o guarda lo que estas editando antes de actualizar Quorvi.");
    document.querySelector("input")?.remove();
    await runAppUpdate();
    expect(readTold()).toBe("Espera a que Quorvi termine de guardar o sincronizar antes de actualizar.");
    document.querySelector("form")?.remove();
    const { useKeptForm } = await import("../../admin/settings/keptDraft");
    const { useSession } = await import("../state/session");
    useSession.setState({ currentUserData: { id: "ana", uid: "ana", role: "master", storeId: "s1", name: "Ana" } });
    // Unsaved means that the form differs from its baseline, here in the address: empty against
    // "Calle 1".
    const typed = { storeId: "s1", baseline: { address: "" }, form: { address: "Calle 1" } };
    useKeptForm.setState({ draft: typed as unknown as SettingsChanges });
    await runAppUpdate();
    expect(readTold()).toBe("Termina o guarda lo que estas editando antes de actualizar Quorvi.");
    // The draft is still unsaved, but the guides are asked about first, so their message wins.
    startGuideJobProgress("guides");
    await runAppUpdate();
    // Cleared before the expectation, so that a failing one leaves no job running.
    clearGuideJobProgress("guides");
    expect(readTold()).toMatch(/^Espera a que termine el PDF unificado/);
    // All four presses were turned away before the shell was asked about a web build.
    expect(bridge.calls.filter(({ plugin }) => plugin === "QuorviLiveUpdates")).toEqual([]);
  });
});

/**
 * An empty field with the cursor in it doesn't hold up a press of the button, but it does hold up
 * a takeover that nobody asked for.
 */
function focusSearchField(): void {
  document.body.innerHTML = '<input type="search">';
  document.querySelector("input")?.focus();
}

describe("a web build that is to be taken over by itself", () => {
  async function start({ prepare = () => {}, activatePending = {} as unknown, hasUserNavigated = false } = {}) {
    // Has to be stored before appUpdateState is loaded, because the store reads the mark once,
    // when it is created.
    localStorage.setItem(ON_NEXT_START, "1");
    const phone = await openPhone({ confirmReady: there, activatePending });
    prepare();
    const { followNativeUpdates } = await import("./appUpdateWiring");
    const { useNavigation } = await import("../state/navigation");
    useNavigation.setState({ hasUserNavigated });
    // The confirmed start reports a finished build; keeping that status wakes the subscriber that
    // installs it or puts it off.
    const stop = followNativeUpdates();
    await vi.advanceTimersByTimeAsync(100);
    stop();
    return phone;
  }

  test("is, at the start, when nobody has begun to work", async () => {
    const { wasActivated } = await start();
    expect(wasActivated()).toBe(true);
    // The mark is removed before the activation, so a successful one isn't repeated at the next
    // start.
    expect(localStorage.getItem(ON_NEXT_START)).toBeNull();
  });

  test.each([
    { meanwhile: "has gone to another page", hasUserNavigated: true },
    { meanwhile: "has a dialog open", prepare: () => document.body.setAttribute("data-quorvi-modal-backdrop", "true") },
    { meanwhile: "is about to search", prepare: focusSearchField },
  ])("waits for the next start when somebody $meanwhile", async (start_) => {
    const { wasActivated, readTold } = await start(start_);
    // Emptying the body between tests leaves its attributes, so this one is removed here, before
    // an expectation can fail.
    document.body.removeAttribute("data-quorvi-modal-backdrop");
    expect(wasActivated()).toBe(false);
    expect(readTold()).toMatch(/^Actualizacion descargada\. Se aplicara en el proximo inicio/);
    expect(localStorage.getItem(ON_NEXT_START)).toBe("1");
  });

  test("that can't be activated leaves the application open, and is tried again at the next start", async () => {
    const { readTold } = await start({ activatePending: fail("full") });
    expect(readTold()).toMatch(/^No se pudo aplicar la actualizacion/);
    // It was cleared before the attempt and is set again by the failure.
    expect(localStorage.getItem(ON_NEXT_START)).toBe("1");
    expect((await import("./appUpdateState")).useAppUpdate.getState().isApplying).toBe(false);
    // Otherwise a later press of "Actualizar app" would be ignored.
    expect(window.__quorviAppUpdateInProgress).toBe(false);
  });
});

describe("the automatic look", () => {
  // By default the build is the checked one and the last check is from this moment, so without
  // other arguments no look is due.
  async function look({ checkedBuild = "100", hoursAgo = 0, cancelAfterMs = 0, shell = {} as AndroidPlugins[string] }) {
    const lastCheck = String(Date.now() - hoursAgo * 3_600_000);
    localStorage.setItem(CHECKED_BUILD, checkedBuild);
    localStorage.setItem(LAST_CHECK, lastCheck);
    const phone = await openPhone({ check: newer, downloadUpdate: { downloadPending: true }, ...shell });
    const { scheduleNativeUpdateAutoCheck } = await import("./automaticCheck");
    const cancel = scheduleNativeUpdateAutoCheck();
    // Both times lie beyond the start delay of 1,200 ms: after 1,500 ms the look is already under
    // way when it is cancelled, and 3,000 ms let it finish.
    await vi.advanceTimersByTimeAsync(cancelAfterMs || 3_000);
    if (cancelAfterMs) cancel();
    const hasDownloaded = phone.bridge.calls.some(({ method }) => method === "downloadUpdate");
    // A removed entry counts as not noted; only a different time does.
    return { ...phone, hasDownloaded, isNoted: (localStorage.getItem(LAST_CHECK) ?? lastCheck) !== lastCheck };
  }

  test("is taken every 48 hours, and asks before it changes anything", async () => {
    expect(await look({ hoursAgo: 47 })).toMatchObject({ isNoted: false, hasDownloaded: false });
    const { readQuestion, hasDownloaded, isNoted } = await look({ hoursAgo: 48 });
    expect([readQuestion()?.title, hasDownloaded, isNoted]).toEqual(["Actualización disponible", false, true]);
    // "Después" marks the next start and begins the download, while isInstallDue stays false and
    // this start goes on undisturbed.
    await readQuestion()?.cancelAction?.();
    expect(localStorage.getItem(ON_NEXT_START)).toBe("1");
    expect((await import("./appUpdateState")).useAppUpdate.getState().isInstallDue).toBe(false);
  });

  test("comes also where the last one was noted under a date that is still to come", async () => {
    // A time 1,000 hours ahead gives a negative age, which is below 48 hours and could pass for a
    // recent check.
    expect(await look({ hoursAgo: -1_000 })).toMatchObject({ isNoted: true });
  });

  test("comes at once after another application was installed, and then downloads without a question", async () => {
    // 99 against the installed 100 outweighs a check made just now.
    const { readQuestion, hasDownloaded } = await look({ checkedBuild: "99" });
    expect([readQuestion(), hasDownloaded]).toEqual([null, true]);
  });

  // The first row never gets an answer, so only the abort can take the note back; the second goes
  // through the catch.
  test.each([
    { name: "was cancelled", cancelAfterMs: 1_500, shell: { check: () => new Promise(() => {}) } },
    { name: "failed", shell: { check: fail("broken") } },
  ])("that $name counts as none", async (circumstances) => {
    await look({ hoursAgo: 48, ...circumstances });
    // Both entries stood there before the look: they are removed, not set back to their old
    // values.
    expect([localStorage.getItem(LAST_CHECK), localStorage.getItem(CHECKED_BUILD)]).toEqual([null, null]);
  });
});

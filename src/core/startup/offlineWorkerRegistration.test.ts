// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { getDiagnosticEvents } from "../diagnostics/quorviLogger";
import { APP_BUILD_VERSION, SW_VERSION } from "../settings/buildInfo";
import { consumeAppUpdateNotice, flagAppUpdateAvailable } from "./appUpdateFlag";
import { activateWaitingServiceWorker, registerOfflineWorker } from "./offlineWorkerRegistration";
import { requestSoftAppRefresh } from "./softAppRefresh";
import { checkWebAppUpdate, reloadForUpdate } from "./webAppUpdate";

/**
 * The storage entry where flagAppUpdateAvailable is expected to leave the waiting version. The
 * tests read it straight from localStorage, so renaming the entry in the code breaks them here.
 */
const FLAG = "quorvi-app-update-available";
/**
 * Must differ from SW_VERSION, or offerUpdate would take the waiting worker for the page's own
 * build and stay silent.
 */
const NEW_BUILD = "quorvi-sw-build-0123456789ab";
const SKIP_WAITING = { type: "SKIP_WAITING" };
/**
 * One mock for every FakeRegistration, so its count covers the whole test, whichever registration
 * was asked. It has to return a promise, because the code under test chains a catch onto update().
 */
const askForUpdate = vi.fn(async () => {});

class FakeWorker extends EventTarget {
  state = "installing";
  scriptURL = "http://localhost/sw.js?v=1";
  /**
   * Answers only when a port comes along, as with GET_VERSION. SKIP_WAITING is posted without one
   * and gets no reply.
   */
  postMessage = vi.fn((_message: unknown, [port]: MessagePort[] = []) => port?.postMessage({ version: NEW_BUILD }));

  /**
   * The state is set before the event goes out, since the listeners read worker.state and not the
   * event.
   */
  become(state: string) {
    this.state = state;
    this.dispatchEvent(new Event("statechange"));
  }
}

class FakeRegistration extends EventTarget {
  active: FakeWorker | null = null;
  waiting: FakeWorker | null = null;
  installing: FakeWorker | null = null;
  update = askForUpdate;
  unregister = vi.fn(async () => true);

  /** A new build's worker arrives, and is left waiting by the browser. */
  install() {
    // Follows the order that followUpdates relies on: installing is filled when updatefound fires,
    // because the handler takes the worker from there to listen for its state.
    const worker = new FakeWorker();
    this.installing = worker;
    this.dispatchEvent(new Event("updatefound"));
    // The worker moves to waiting before it reports "installed". That report starts offerUpdate,
    // and on a buyers' page skipWaitingOnPublicRoute finds nothing to send its message to while
    // waiting is still null.
    Object.assign(this, { installing: null, waiting: worker });
    worker.become("installed");
    return worker;
  }
}

/** The browser's part, as far as a page sees it. */
function openBrowser({ controller = {} as object | null, cacheNames = [] as string[] } = {}) {
  const registration = new FakeRegistration();
  // A real EventTarget, so that tests can fire controllerchange on it. The same object is returned
  // to them, and replacing one of its methods later changes what the code under test calls.
  const container = Object.assign(new EventTarget(), {
    controller,
    register: vi.fn(async () => registration),
    getRegistration: async () => registration,
    getRegistrations: async () => [registration],
  });
  // Configurable, or afterEach couldn't delete the property again.
  Object.defineProperty(navigator, "serviceWorker", { configurable: true, value: container });
  const cached = new Set(cacheNames);
  // Deleting a cache removes its name from the set, so what is left in cached is what survived.
  // keys() hands out a copy, which stays whole during the deletions.
  vi.stubGlobal("caches", { keys: async () => [...cached], delete: async (name: string) => cached.delete(name) });
  return { registration, container, cached, worker: registration as unknown as ServiceWorkerRegistration };
}

// The clock stands still unless a test moves it, which makes timestamps in addresses and the
// 48-hour limit exact. Storage is emptied because the version, the last check and the update flag
// live there and would carry over.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-09-14T12:00:00Z") });
  localStorage.clear();
  sessionStorage.clear();
  askForUpdate.mockClear();
  vi.stubGlobal("fetch", async () => new Response());
});

// Listeners that registerOfflineWorker has put on window and document are not removed here and
// stay for the tests that follow.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  Reflect.deleteProperty(navigator, "serviceWorker");
  window.__quorviPublicStartupRouteKind = undefined;
});

/**
 * Cache names that must outlive a purge. They are compared as an ordered list, so tests put them
 * in last and in this order.
 */
const LASTING = [
  "quorvi-inventory-media-v1",
  "quorvi-invoice-ocr-1",
  "quorvi-public-catalog-data-1",
  "quorvi-public-catalog-media-1",
  "another-application",
];

test("the first load of a new build empties the caches of the old one, and only then", async () => {
  localStorage.setItem("velm-ork-app-version", "older");
  // The version noted under the former key differs from this build and no worker is active, so the
  // purge goes ahead. "Quorvi-Other" must go too: capitals don't protect a name.
  const { cached, container } = openBrowser({ cacheNames: ["quorvi-shell-1", "Quorvi-Other", ...LASTING] });
  await registerOfflineWorker();
  expect([...cached]).toEqual(LASTING);
  expect(localStorage.getItem("quorvi-app-version")).toBe(APP_BUILD_VERSION);
  expect(localStorage.getItem("velm-ork-app-version")).toBeNull();
  expect(container.register).toHaveBeenCalledWith(`/sw.js?v=${encodeURIComponent(APP_BUILD_VERSION)}`, {
    scope: "/",
    updateViaCache: "none",
  });

  // The version is noted by now, so purgeCachesOfOtherBuild returns before it looks at any cache,
  // and the added one stays.
  cached.add("quorvi-shell-2");
  await registerOfflineWorker();
  expect(cached).toContain("quorvi-shell-2");
});

test("a worker in charge keeps its files until the new build's worker has its own", async () => {
  const { registration, cached } = openBrowser({ cacheNames: ["quorvi-shell-1"] });
  // An active worker is the one condition that makes purgeCachesOfOtherBuild skip the deletion.
  // The build's version is noted all the same.
  registration.active = new FakeWorker();
  await registerOfflineWorker();
  expect(cached).toContain("quorvi-shell-1");
});

test("the browser is asked for a newer worker every 48 hours, also by a page that nobody ever leaves", async () => {
  openBrowser();
  await registerOfflineWorker();
  // Registering again and the focus event both find a check noted at this very moment, so the
  // count stays at one. Listeners left by earlier tests change nothing either, because the noted
  // time in localStorage is shared.
  await registerOfflineWorker();
  window.dispatchEvent(new Event("focus"));
  expect(askForUpdate).toHaveBeenCalledTimes(1);
  // The hourly reminder asks by itself here: at its 48th tick the difference equals the limit and
  // is no longer below it. The two events after it then find a fresh note, which makes two
  // requests and not four.
  vi.advanceTimersByTime(48 * 60 * 60_000);
  window.dispatchEvent(new Event("focus"));
  document.dispatchEvent(new Event("visibilitychange"));
  expect(askForUpdate).toHaveBeenCalledTimes(2);

  // The clock was wrong until now.
  vi.setSystemTime(new Date("2020-01-01T12:00:00Z"));
  // The noted time now lies years ahead. Only the absolute difference exceeds 48 hours; a plain
  // subtraction would be negative and block every check until the clock caught up.
  window.dispatchEvent(new Event("focus"));
  expect(askForUpdate).toHaveBeenCalledTimes(3);
});

describe("a new build's worker", () => {
  test.each([
    { page: "staff", arrival: "while the page is open", told: true, takesOver: false },
    { page: "staff", arrival: "before the page", told: true, takesOver: false },
    { page: "catalog", arrival: "while the page is open", told: false, takesOver: true },
    { page: "catalog", arrival: "before the page", told: false, takesOver: true },
  ])(
    "arriving $arrival: $page is told $told, changes at once $takesOver",
    async ({ page, arrival, told, takesOver }) => {
      // Set before registration, since offerUpdate reads it as soon as it runs.
      if (page === "catalog") window.__quorviPublicStartupRouteKind = "catalog";
      const { registration, container } = openBrowser();
      const heard = vi.fn();
      window.addEventListener("quorvi:app-update-available", (event) => heard((event as CustomEvent).detail), {
        once: true,
      });

      // With a worker already waiting, registerOfflineWorker offers it directly. In the other
      // cases install() comes after registration and goes through updatefound and statechange.
      if (arrival === "before the page") registration.install();
      await registerOfflineWorker();
      const worker = registration.waiting ?? registration.install();

      // The version arrives over a message port, so the announcement comes some turns later and
      // has to be waited for.
      await vi.waitFor(() => expect(heard.mock.calls).toEqual(told ? [[{ version: NEW_BUILD }]] : []));
      expect(localStorage.getItem(FLAG)).toBe(told ? NEW_BUILD : null);
      const messages = worker.postMessage.mock.calls.map(([message]) => message);
      // Exactly one message each. A buyers' page sends SKIP_WAITING and never asks for the
      // version; a staff page asks for it and leaves the worker waiting.
      expect(messages).toEqual([takesOver ? SKIP_WAITING : { type: "GET_VERSION" }]);

      // Another worker has taken charge, so the stored notice is out of date and must go.
      container.dispatchEvent(new Event("controllerchange"));
      expect(localStorage.getItem(FLAG)).toBeNull();
    },
  );

  test("is no update when it is the device's first", async () => {
    // Without a controller no earlier worker serves this page, so the statechange handler returns
    // although the worker reaches "installed".
    const { registration } = openBrowser({ controller: null });
    await registerOfflineWorker();
    registration.install();
    expect(localStorage.getItem(FLAG)).toBeNull();
  });
});

test("a refused registration is reported, and the caches aren't emptied again for it", async () => {
  const { container } = openBrowser();
  // The purge comes before the registration, so this build's version is noted even though
  // register() fails, and the next load has no reason to purge again.
  container.register.mockRejectedValue(new Error("refused"));
  await registerOfflineWorker();
  expect(getDiagnosticEvents().at(-1)).toMatchObject({ level: "warn", message: "refused" });
  expect(localStorage.getItem("quorvi-app-version")).toBe(APP_BUILD_VERSION);
});

test("each waiting build is announced once, and the page's own never", () => {
  expect(consumeAppUpdateNotice()).toBe(false);
  flagAppUpdateAvailable(SW_VERSION);
  expect(consumeAppUpdateNotice()).toBe(false);
  // Reading the notice uses it up, so the second call gives false. Version "2" gives true again
  // because it is another build than the one already announced.
  for (const version of ["1", "2"]) {
    flagAppUpdateAvailable(version);
    expect([consumeAppUpdateNotice(), consumeAppUpdateNotice()]).toEqual([true, false]);
  }
});

describe("activating the waiting worker", () => {
  test("ends when it has taken over", async () => {
    const { registration, worker } = openBrowser();
    const waiting = registration.install();
    // The worker turns active while the message is being posted. No timer is advanced in this
    // test, so the wait has to end through the state change and not through its limit.
    waiting.postMessage.mockImplementation(() => waiting.become("activated"));
    expect(await activateWaitingServiceWorker({ registration: worker })).toBe(true);
    expect(waiting.postMessage).toHaveBeenCalledWith(SKIP_WAITING);
  });

  test("waits for one that never answers no longer than allowed", async () => {
    const { registration, worker } = openBrowser();
    registration.install();
    // A second worker that never finishes installing makes both waits run out. Each gets half of
    // the 6,000 ms: 3,000 for the installation, then 3,000 for the takeover. The result is still
    // true, because the waiting worker was told.
    registration.installing = new FakeWorker();
    const activation = activateWaitingServiceWorker({ registration: worker, timeoutMs: 6_000 });
    await vi.advanceTimersByTimeAsync(6_000);
    expect(await activation).toBe(true);
  });

  test("does nothing without one", async () => {
    expect(await activateWaitingServiceWorker({ registration: openBrowser().worker })).toBe(false);
  });
});

describe("looking for a newer build", () => {
  test.each([
    { case: "nothing new", site: "", isWaiting: false, isNew: false },
    { case: "one that waits on the device, also without a network", site: null, isWaiting: true, isNew: true },
    { case: "one that another window has taken over", site: "0123456789ab", isWaiting: false, isNew: true },
    { case: "nothing where the site's didn't start", site: "0123456789ab", opensHere: false, isNew: false },
  ])("finds $case, and changes nothing", async ({ site, isWaiting = false, opensHere = true, isNew }) => {
    // The worker in charge answers every question that brings a port with opensHere. In the last
    // case it says false, and the site's other build must then not count as new.
    const controller = { postMessage: (_: unknown, [port]: MessagePort[]) => port?.postMessage(opensHere) };
    const { registration } = openBrowser({ controller });
    const waiting = isWaiting ? registration.install() : undefined;
    // A null site is a network that fails. The waiting worker must be enough for the answer then.
    vi.stubGlobal("fetch", async () =>
      site === null ? Promise.reject(new Error()) : Response.json({ buildId: site }),
    );
    expect(await checkWebAppUpdate()).toBe(isNew);
    // Asked twice, because a look must not leave anything behind that changes the next answer.
    expect(await checkWebAppUpdate()).toBe(isNew);
    expect(waiting?.postMessage ?? vi.fn()).not.toHaveBeenCalledWith(SKIP_WAITING);
  });

  test.each([
    { from: "/", to: "/?open=app&reload=now" },
    { from: "/?open=orders#top", to: "/?open=orders&reload=now#top" },
    { from: "/login", to: "/login?reload=now" },
  ])("and taking it over loads $from anew as $to", ({ from, to }) => {
    const replace = vi.fn();
    reloadForUpdate({ href: `http://localhost${from}`, replace });
    // The word "now" in the expected address becomes the frozen clock's time. The parameter joins
    // an existing query and stays in front of the fragment.
    expect(replace).toHaveBeenCalledWith(`http://localhost${to.replace("now", String(Date.now()))}`);
    expect(window.__quorviAppUpdateInProgress).toBe(true);
    // A page that is still there two minutes later must not remain marked as updating.
    vi.advanceTimersByTime(120_000);
    expect(window.__quorviAppUpdateInProgress).toBe(false);
  });
});

describe("refreshing the application's files", () => {
  // Each target ends in "?" or "&", so that the reload parameter can be appended as it is. /beta
  // keeps its path, while /inventario goes back to the root with open=app.
  test.each([
    { path: "/beta", target: "/beta?" },
    { path: "/inventario", target: "/?open=app&" },
  ])("from $path loads $target anew and keeps what is the shop's", async ({ path, target }) => {
    const { registration, cached } = openBrowser({ cacheNames: ["quorvi-shell-1", ...LASTING] });
    registration.active = new FakeWorker();
    const replace = vi.fn();
    await requestSoftAppRefresh(path, { replace });
    expect(registration.unregister).toHaveBeenCalled();
    expect([...cached]).toEqual(LASTING);
    expect(replace).toHaveBeenCalledWith(`${target}reload=${Date.now()}`);
    expect(window.__quorviBypassBeforeUnload).toBe(true);
  });

  test("takes nothing away without a network", async () => {
    // The spy is taken off again by restoreAllMocks in afterEach.
    vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
    const { registration, cached } = openBrowser({ cacheNames: ["quorvi-shell-1"] });
    registration.active = new FakeWorker();
    const replace = vi.fn();
    await requestSoftAppRefresh("/", { replace });
    expect(registration.unregister).not.toHaveBeenCalled();
    expect(cached).toContain("quorvi-shell-1");
    expect(replace).toHaveBeenCalled();
  });

  test("reloads also when the browser refuses", async () => {
    const { container } = openBrowser();
    // Replaces the method on the object that navigator.serviceWorker returns, so the refusal
    // reaches the code under test. The reload must not depend on the clean-up.
    container.getRegistrations = () => Promise.reject(new Error("refused"));
    const replace = vi.fn();
    await requestSoftAppRefresh("/", { replace });
    expect(replace).toHaveBeenCalled();
  });
});

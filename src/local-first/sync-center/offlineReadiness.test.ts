/*
 * Follows a device from knowing nothing to being prepared: reminder levels for backups, the
 * caching of files, the report made from the result, and the checklist kept per store. `openSite`
 * replaces `caches` and `fetch` with a map and a scripted answer, so preparing writes to the same
 * map that a later check reads. A test that prepares must call it first.
 */
import { afterEach, expect, test, vi } from "vitest";
import { BUILD_ID } from "../../core/settings/buildInfo";
import { isOfflineChecklistComplete, readOfflineChecklist, toggleOfflineChecklistStep } from "./offlineChecklist";
import { cacheOfflineAssets, checkOfflineReadiness, prepareOfflineUse } from "./offlinePreparation";
import { buildOfflineReadinessReport, getBackupReminderState, getPwaInstallState } from "./offlineReadiness";

/**
 * A fixed clock makes the ages exact: `daysAgo(7)` lies seven full days back, right on the limit.
 */
const now = Date.parse("2026-09-14T12:00:00Z");
const daysAgo = (days: number) => new Date(now - days * 24 * 60 * 60_000).toISOString();

// Takes away the `caches` and `fetch` of `openSite`, so that no test finds the files another one
// stored.
afterEach(() => vi.unstubAllGlobals());

// The rows sit on the limits. Seven days is not yet stale, so that row has just the alert about
// unknown persistence and ends as `info`; eight days is stale. Three days is fresh enough by
// itself, but with pending changes it becomes `missing`. Without a copy, one pending change gives
// two alerts.
test.each([
  { manual: 0, pending: 3, persisted: true, severity: "ok", alerts: 0, age: 0 },
  { manual: 3, pending: 3, persisted: true, severity: "missing", alerts: 1, age: 3 },
  { manual: 8, pending: 0, persisted: false, severity: "warning", alerts: 2, age: 8 },
  { manual: 7, pending: 0, persisted: null, severity: "info", alerts: 1, age: 7 },
  { manual: null, pending: 1, persisted: true, severity: "missing", alerts: 2, age: null },
])("a copy of $manual days with $pending changes asks: $severity", ({ manual, pending, persisted, ...expected }) => {
  const backupStatus = manual === null ? null : { lastManualBackupAt: daysAgo(manual) };
  const state = getBackupReminderState({ backupStatus, pendingCount: pending, storagePersisted: persisted, now });
  expect({ severity: state.severity, alerts: state.alerts.length, age: state.manualAgeDays }).toEqual(expected);
});

/** The device's stored files, and a site that has some of them. */
function openSite(files: Record<string, string>) {
  const kept = new Map<string, Response>();
  const cache = {
    match: async (path: string) => kept.get(path),
    put: async (path: string, response: Response) => void kept.set(path, response),
  };
  // Both ways of asking, through an opened cache and through `caches.match`, look into the same
  // map.
  vi.stubGlobal("caches", { open: async () => cache, match: cache.match });
  const answer = vi.fn(async (path: string) => {
    const type = files[path];
    // A path that isn't listed gets a 404, still with an HTML type.
    return new Response("", { status: type ? 200 : 404, headers: { "Content-Type": type ?? "text/html" } });
  });
  vi.stubGlobal("fetch", answer);
  return { answer };
}

test("a device is prepared with the files that the site has, and stays so when the line is gone", async () => {
  const { answer } = openSite({ "/": "text/html", "/index.html": "text/html", "/sw.js": "text/javascript" });
  const store = { storeId: "store-1", hasBootState: true };
  expect(await checkOfflineReadiness(store)).toMatchObject({
    appShellReady: false,
    criticalRoutes: { cachedCount: 0 },
  });
  const prepared = await prepareOfflineUse(store);
  expect(prepared).toMatchObject({ appShellReady: true, dataReady: true, cachedUrls: ["/", "/index.html", "/sw.js"] });
  // Files the site doesn't have are reported and don't reject the preparation, nor do they keep
  // `appShellReady` from being true.
  expect(prepared.failedUrls).toHaveLength(8);

  // From here on requests reject. `/` is still reported as cached, because the earlier preparation
  // left it in the map, and it appears once though it was asked for twice. `/new.js` has no stored
  // copy and fails.
  answer.mockRejectedValue(new TypeError("Failed to fetch"));
  expect(await cacheOfflineAssets(["/", "/", "/new.js"])).toEqual({
    supported: true,
    cached: ["/"],
    failed: ["/new.js"],
  });
  expect(await checkOfflineReadiness(store)).toMatchObject({ appShellReady: true, criticalRoutes: { cachedCount: 3 } });
});

test("a page that nobody has opened here is missing until the device is prepared", async () => {
  const { answer } = openSite({ "/assets/finanzas.js": "text/javascript" });
  const list = { buildId: BUILD_ID, firstScreens: [], otherScreens: ["/assets/finanzas.js"] };
  // Taken before the mock is changed. Asked for inside the new function, it would return that
  // function itself and call it without end.
  const answerFile = answer.getMockImplementation() as (path: string) => Promise<Response>;
  answer.mockImplementation(async (path) => (path === "/app-files.json" ? Response.json(list) : answerFile(path)));
  const store = { storeId: "store-1", hasBootState: true };
  expect((await checkOfflineReadiness(store)).criticalRoutes.missing).toContain("/assets/finanzas.js");
  expect((await prepareOfflineUse(store)).cachedUrls).toEqual(["/assets/finanzas.js"]);
  expect((await checkOfflineReadiness(store)).criticalRoutes.missing).not.toContain("/assets/finanzas.js");
});

test("the site's page in the place of a missing file prepares nothing", async () => {
  // The answer has status 200, so it is the HTML type under an icon's address that gives the wrong
  // file away.
  openSite({ "/favicon.ico": "text/html" });
  expect(await cacheOfflineAssets(["/favicon.ico"])).toMatchObject({ cached: [], failed: ["/favicon.ico"] });
});

test("the report names what is missing, and its score grows with what is ready", async () => {
  // With no sources there are still 14 items, because findings that aren't there yet get a status
  // of their own.
  const unknown = buildOfflineReadinessReport({ now });
  expect(unknown.items).toHaveLength(14);
  expect(unknown).toMatchObject({ status: "warning", cachedRoutes: 0 });

  openSite({ "/": "text/html", "/index.html": "text/html", "/sw.js": "text/javascript" });
  const lastResult = await prepareOfflineUse({ storeId: "store-1", hasBootState: true });
  const ready = buildOfflineReadinessReport({
    offlinePreparationState: { lastResult, storageHealth: { ...lastResult.storage, persisted: true } },
    backupStatus: { lastManualBackupAt: daysAgo(0), lastAutoBackupAt: daysAgo(0) },
    pwaInstallState: getPwaInstallState({ standalone: true }),
    localDataCounts: { inventory: 4, customers: 2, orders: 1, sales: 2 },
    pendingCount: 2,
    now,
  });
  expect(ready.score).toBeGreaterThan(unknown.score);
  const statuses = Object.fromEntries(ready.items.map(({ id, status }) => [id, status]));
  expect(statuses).toMatchObject({ "app-shell": "ok", boot: "ok", outbox: "warning", "critical-routes": "warning" });
  // `isOnline` is left out and counts as true, hence `info`. The worker is `unsupported` because
  // `navigator` has no container here.
  expect(statuses).toMatchObject({ "service-worker": "unsupported", "online-only": "info", persistence: "ok" });
});

test("each store has its own trial of a day without a network", () => {
  // A stored text that isn't valid JSON reads as seven steps not done, and it belongs to the other
  // store, so ticking a step for `store-1` is unaffected.
  localStorage.setItem("quorvi-offline-airplane-checklist-store-2", "{broken");
  const first = toggleOfflineChecklistStep("store-1", readOfflineChecklist("store-1"), "airplane");
  expect(first.airplane).toBe(true);
  expect(readOfflineChecklist("store-1")).toEqual(first);
  expect(Object.values(readOfflineChecklist("store-2"))).toEqual(Array(7).fill(false));
  expect(isOfflineChecklistComplete(first)).toBe(false);
});

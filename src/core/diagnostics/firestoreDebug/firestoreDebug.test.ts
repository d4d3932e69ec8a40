/*
 * Checks the debug counters from outside: calls go to the trackers, and the results are read from
 * the metrics or the summary. The counters depend on a switch in localStorage and live on the
 * window, so both are reset around the tests; without that, totals would run on from one test to
 * the next. The exact numbers expected here fix the rules for limits, cleaned names and
 * duplicates.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { trackLocalFirstCacheRead, trackLocalFirstRefresh, trackLocalSummaryUpdate } from "./dataTrackers";
import { trackFirestoreListenerClose, trackFirestoreListenerOpen, trackFirestoreSnapshot } from "./listenerTrackers";
import { getFirestoreDebugMetrics } from "./metrics";
import { trackLocalBackup, trackOfflineHealth, trackRestorePreview } from "./offlineTrackers";
import { trackBackOfficePanel, trackSyncCenter } from "./panelTrackers";
import { getFirestoreDebugSummary } from "./summary";

beforeEach(() => localStorage.setItem("QUORVI_DEBUG_FIRESTORE", "true"));
afterEach(() => {
  localStorage.clear();
  delete window.__QUORVI_FIRESTORE_DEBUG_METRICS__;
  vi.restoreAllMocks();
});

test("nothing is counted until support switches the counters on", () => {
  // Undoes the switch that beforeEach has just set.
  localStorage.clear();
  trackFirestoreListenerOpen({ key: "sales" });
  expect(window.__QUORVI_FIRESTORE_DEBUG_METRICS__).toBeUndefined();
  expect(getFirestoreDebugSummary()).toBeUndefined();
});

test("a listener opened twice is told of, and stays until both are closed", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  // activeListeners is fetched once and looked at again after later calls, so the trackers have to
  // change that same object. The warnings are fetched anew.
  const { activeListeners, duplicateWarnings } = getFirestoreDebugMetrics();
  expect(duplicateWarnings).toEqual([]);
  trackFirestoreListenerOpen({ key: "ventas de hoy/ñ", module: "shell", collectionPath: "sales" });
  trackFirestoreListenerOpen({ key: "ventas de hoy/ñ", module: "shell", collectionPath: "sales" });
  // Characters outside the permitted ones become an underscore, while the slash stays.
  const key = "ventas_de_hoy/_";
  expect(activeListeners[key]).toMatchObject({ activeCount: 2, duplicates: 1 });
  // The warning tells how many were open before the second opening, 1, while the listener itself
  // already stands at 2.
  expect(getFirestoreDebugMetrics().duplicateWarnings).toMatchObject([{ key, activeCount: 1 }]);
  expect(warn).toHaveBeenCalledOnce();

  trackFirestoreListenerClose({ key: "ventas de hoy/ñ" });
  // The first closing sets a time although one is still open; the entry goes with the second.
  expect(activeListeners[key]).toMatchObject({ activeCount: 1, closedAt: expect.stringMatching(/^20/) });
  trackFirestoreListenerClose({ key: "ventas de hoy/ñ" });
  expect(activeListeners[key]).toBeUndefined();
});

test("every document of a snapshot counts as a read, and the largest readers come first", () => {
  // Keeps what the summary prints out of the test's output.
  vi.spyOn(console, "groupCollapsed").mockImplementation(() => {});
  vi.spyOn(console, "table").mockImplementation(() => {});
  vi.spyOn(console, "info").mockImplementation(() => {});
  trackFirestoreSnapshot({ key: "customers", size: 3 });
  trackFirestoreSnapshot({ key: "sales", size: 4 });
  trackFirestoreSnapshot({ key: "sales", size: 5 });
  const summary = getFirestoreDebugSummary();
  // 3 + 4 + 5 documents. Sales leads with 4 + 5 = 9 in two snapshots, although customers was heard
  // from first.
  expect(summary?.totalEstimatedReads).toBe(12);
  expect(summary?.listenerTotals.map(({ key, estimatedReads, snapshots }) => [key, estimatedReads, snapshots])).toEqual(
    [
      ["sales", 9, 2],
      ["customers", 3, 1],
    ],
  );
});

test("each tracker counts by its own rule", () => {
  // The calls stray from the ordinary on purpose: an unknown result, a score above 100, a negative
  // size, nine warnings where eight are kept.
  trackLocalFirstCacheRead({ module: "pos", storeName: "products", storeId: "s1", result: "expired", count: 7 });
  trackLocalFirstRefresh({ reason: "manual", status: "finished" });
  trackLocalFirstRefresh({});
  trackLocalSummaryUpdate({ module: "sales", operation: "reversal-conflict", count: 2 });
  trackOfflineHealth({ score: 250 });
  // An automatic backup raises the count but leaves the time of the last manual one empty.
  trackLocalBackup({ type: "auto", sizeBytes: -5 });
  trackRestorePreview({ warnings: Array.from({ length: 9 }, (_, index) => `aviso ${index}`) });
  // Retrying isn't opening, so syncCenterOpened stays at 0. In the module's name, the space and
  // the ñ together become a single underscore.
  trackSyncCenter({ operation: "retry-failed", pending: 3, byModule: { "ventas ñ": 2 } });
  trackBackOfficePanel({ operation: "refresh", remoteReadsEstimated: 4, queryMode: "recent" });
  // Gives neither reads nor a query mode, and the values from the refresh before it must survive:
  // 4 and "recent".
  trackBackOfficePanel({ operation: "export" });

  const metrics = getFirestoreDebugMetrics();
  expect(metrics).toMatchObject({
    totalCacheHits: 1,
    totalManualRefreshes: 1,
    failedReversals: 2,
    salesSummarySource: "reversal-conflict",
    offlineReadinessScore: 100,
    backupCount: 1,
    lastBackupSize: 0,
    lastManualBackupAt: "",
    syncCenterOpened: 0,
    syncRetryFailed: 1,
    syncCenterPending: 3,
    outboxByModule: { ventas_: 2 },
    commercialPanelRemoteReadsEstimated: 4,
    commercialPanelExportCount: 1,
    commercialPanelQueryMode: "recent",
  });
  expect(metrics.localFirstTotals["pos:products:s1"]).toMatchObject({ hits: 1, recordsLoaded: 7 });
  expect(metrics.restoreWarnings).toHaveLength(8);
  // The newest event comes first, so the export is at 0 and the sync center, two calls earlier, at
  // 2.
  expect(metrics.events[0]).toMatchObject({ type: "commercial-panel", operation: "export" });
  expect(metrics.events[2]).toMatchObject({ type: "local-sync-center", byModule: { ventas_: 2 } });
});

/*
 * Holds the shape of the debug counters, their one shared copy, and the rules that clean what goes
 * into them. The copy sits on `window`, is made at the first request and is then changed in place,
 * so the trackers and the summary work on the same figures. Whether counting is on is for the
 * caller to ask through `isFirestoreDebugEnabled`, since neither reading the counters nor
 * recording an event checks it. Times are ISO texts.
 */
import { toText } from "../../rules/text";
import { readStored } from "../../runtime/deviceStorage";

/**
 * Counters of what the application reads and writes in the cloud and on the device. They count only while support
 * switches them on, live as long as the page, and leave it only when a person copies them.
 */
export interface FirestoreDebugMetrics {
  /**
   * Shows what is open now, by cleaned listener key: the last close removes the entry, and only
   * the totals below remember it.
   */
  activeListeners: Record<string, ActiveListener>;
  listenerTotals: Record<string, ListenerTotal>;
  writeTotals: Record<string, WriteTotal>;
  localFirstTotals: Record<string, CacheReadTotal>;
  localFirstSyncTotals: Record<string, RemoteSyncTotal>;
  localFirstRefreshTotals: Record<string, RefreshTotal>;
  localSummaryTotals: Record<string, SummaryTotal>;

  /**
   * The sum of snapshot sizes over all listeners: snapshots of 20 and 5 documents make 25.
   */
  totalEstimatedReads: number;
  totalWrites: number;
  totalCacheHits: number;
  totalCacheMisses: number;
  totalCacheStale: number;
  totalRemoteSyncs: number;
  totalManualRefreshes: number;
  totalSummaryRebuilds: number;

  summaryMutationsApplied: number;
  summaryMutationsSkippedDuplicate: number;
  summaryReversalsApplied: number;
  summaryReversalsSkippedDuplicate: number;
  pendingReversals: number;
  syncedReversals: number;
  failedReversals: number;
  lastSummaryUpdateAt: string;
  financeSummarySource: string;
  salesSummarySource: string;
  orderSummarySource: string;

  reversalPanelOpened: number;
  /**
   * The item, pending, manual review and failed figures are overwritten with each report, whereas
   * the opened and retry counters add up.
   */
  reversalPanelItems: number;
  reversalPanelPending: number;
  reversalPanelManualReview: number;
  reversalPanelFailed: number;
  reversalRetryAttempts: number;
  reversalRetrySuccess: number;
  reversalRetryFailed: number;

  syncCenterOpened: number;
  syncCenterItems: number;
  syncCenterPending: number;
  syncCenterFailed: number;
  syncCenterManualReview: number;
  syncCenterBlocked: number;
  syncRetryAttempts: number;
  syncRetrySuccess: number;
  syncRetryFailed: number;
  /**
   * Replaced as a whole by each report, so a module that is absent from the latest one disappears.
   */
  outboxByModule: Record<string, number>;
  outboxOldestPendingAt: string;

  pendingExportCount: number;
  lastPendingExportAt: string;
  lastExportFormat: string;
  diagnosticBundleGenerated: number;
  /**
   * The size of the latest export, not a sum over exports.
   */
  exportedItemsCount: number;

  /**
   * Null until a first report, which keeps "not measured" apart from a usage of 0.
   * `trackOfflineHealth` renews `storageUsage` and `storageQuota` but not this pair, so the two
   * can differ.
   */
  storageEstimate: { usage: number; quota: number } | null;
  storagePersisted: boolean | null;
  storageUsage: number;
  storageQuota: number;
  lastOfflinePreparationAt: string;
  appShellReady: boolean;
  pwaInstalledMode: string;
  offlineHealthStatus: string;
  /**
   * Stays between 0 and 100: `trackOfflineHealth` caps it above and the cleaning in `track` bounds
   * it below.
   */
  offlineReadinessScore: number;
  backupStale: boolean;
  offlineChecklistCompleted: boolean;
  pwaCriticalRoutesCached: number;
  pwaCriticalRoutesMissing: number;

  commercialPanelOpenedCount: number;
  commercialPanelLastRefreshAt: string;
  commercialPanelLastResultCount: number;
  commercialPanelQueryMode: string;
  commercialPanelExportCount: number;
  commercialPanelDetectedRisks: number;
  /**
   * Adds up over refreshes, unlike the result and risk figures, which hold the latest report.
   */
  commercialPanelRemoteReadsEstimated: number;

  notificationModuleDispatchCount: number;
  notificationLastDispatchAt: string;
  notificationLastEventType: string;
  notificationLastRecipientCount: number;
  notificationLastSkippedReason: string;

  backupCount: number;
  lastAutoBackupAt: string;
  lastManualBackupAt: string;
  lastBackupSize: number;
  lastRestorePreviewAt: string;
  /**
   * At most eight cleaned texts, from the latest preview only.
   */
  restoreWarnings: string[];

  /**
   * Newest first, and cut to the limit set in the listener trackers.
   */
  duplicateWarnings: DuplicateWarning[];
  /** Newest first. */
  events: DebugEvent[];
}

export interface ActiveListener {
  key: string;
  module: string;
  collectionPath: string;
  openedAt: string;
  /**
   * Openings minus closings under this key. A stored entry has at least 1, because the close that
   * would bring it to 0 deletes the entry.
   */
  activeCount: number;
  /**
   * Openings that came while the key was already open. Closing doesn't lower it.
   */
  duplicates: number;
  lastSnapshotSize: number;
  lastSnapshotAt: string;
  estimatedReads: number;
  /**
   * Set when one of several openings is closed. The entry is still open then, so a time here
   * doesn't mean that the listener is gone.
   */
  closedAt: string;
}

interface ListenerTotal {
  key: string;
  module: string;
  collectionPath: string;
  estimatedReads: number;
  snapshots: number;
  lastSnapshotSize: number;
  lastSnapshotAt: string;
}

interface WriteTotal {
  key: string;
  module: string;
  operation: string;
  collectionPath: string;
  count: number;
  lastAt: string;
}

interface CacheReadTotal {
  key: string;
  module: string;
  storeName: string;
  storeId: string;
  hits: number;
  misses: number;
  stale: number;
  recordsLoaded: number;
  lastResult: string;
  lastAgeMs: number | null;
  lastTtlMs: number | null;
  lastAt: string;
}

interface RemoteSyncTotal {
  key: string;
  module: string;
  storeName: string;
  operation: string;
  count: number;
  records: number;
  reason: string;
  lastAt: string;
}

interface RefreshTotal {
  key: string;
  reason: string;
  module: string;
  status: string;
  count: number;
  records: number;
  storeId: string;
  lastAt: string;
}

interface SummaryTotal {
  key: string;
  module: string;
  operation: string;
  storeId: string;
  count: number;
  records: number;
  lastAt: string;
}

interface DuplicateWarning {
  at: string;
  key: string;
  module: string;
  collectionPath: string;
  activeCount: number;
}

interface DebugEvent {
  at: string;
  type: string;
  /**
   * The cleaned arguments of the logged call stand beside `at` and `type`, so the fields differ
   * from one type to the next.
   */
  [field: string]: unknown;
}

declare global {
  interface Window {
    __QUORVI_FIRESTORE_DEBUG_METRICS__?: FirestoreDebugMetrics;
  }
}

const MAX_EVENTS = 120;
const MAX_KEY_LENGTH = 140;

export function isFirestoreDebugEnabled(): boolean {
  // Outside a browser there is no `location` to read, so this check has to come first.
  if (typeof window === "undefined") return false;
  // Either source is enough, and the stored text must be exactly `true`. Both are read at each
  // call, so a change takes effect with the next tracked call.
  return readStored("QUORVI_DEBUG_FIRESTORE") === "true" || location.search.includes("debugFirestore=1");
}

export function getFirestoreDebugMetrics(): FirestoreDebugMetrics {
  // Without a `window`, each request gets a fresh set that is not kept, so counts made there don't
  // add up.
  if (typeof window === "undefined") return createMetrics();
  window.__QUORVI_FIRESTORE_DEBUG_METRICS__ ??= createMetrics();
  return window.__QUORVI_FIRESTORE_DEBUG_METRICS__;
}

export function recordDebugEvent(event: { type: string } & Record<string, unknown>): FirestoreDebugMetrics {
  const metrics = getFirestoreDebugMetrics();
  // The event is spread last, so its own `at` replaces the one made here; `track` relies on this
  // to give counters and event the same time. With 120 events held, a new one pushes out the
  // oldest.
  metrics.events = [{ at: new Date().toISOString(), ...event }, ...metrics.events].slice(0, MAX_EVENTS);
  return metrics;
}

/**
 * Each run of characters other than ASCII letters, digits and `_ : / . -` becomes one underscore,
 * so `Café 1` turns into `Caf_1`. Texts that agree in their first 140 cleaned characters end up as
 * the same key.
 */
export function sanitizeDebugKey(value: unknown): string {
  return toText(value)
    .replace(/[^\w:/.-]+/g, "_")
    .slice(0, MAX_KEY_LENGTH);
}

/** Counts, sizes and amounts are never below nothing. */
export function clampAmount(value: unknown): number {
  // The text `7` gives 7, while -3, NaN and `abc` give 0. Infinity passes unchanged.
  return Math.max(0, Number(value) || 0);
}

/**
 * Builds new maps and lists at each call, so two sets of counters never share one. An empty text
 * stands for a time or status that nobody has reported yet.
 */
function createMetrics(): FirestoreDebugMetrics {
  return {
    activeListeners: {},
    listenerTotals: {},
    writeTotals: {},
    localFirstTotals: {},
    localFirstSyncTotals: {},
    localFirstRefreshTotals: {},
    localSummaryTotals: {},
    totalEstimatedReads: 0,
    totalWrites: 0,
    totalCacheHits: 0,
    totalCacheMisses: 0,
    totalCacheStale: 0,
    totalRemoteSyncs: 0,
    totalManualRefreshes: 0,
    totalSummaryRebuilds: 0,
    summaryMutationsApplied: 0,
    summaryMutationsSkippedDuplicate: 0,
    summaryReversalsApplied: 0,
    summaryReversalsSkippedDuplicate: 0,
    pendingReversals: 0,
    syncedReversals: 0,
    failedReversals: 0,
    lastSummaryUpdateAt: "",
    financeSummarySource: "",
    salesSummarySource: "",
    orderSummarySource: "",
    reversalPanelOpened: 0,
    reversalPanelItems: 0,
    reversalPanelPending: 0,
    reversalPanelManualReview: 0,
    reversalPanelFailed: 0,
    reversalRetryAttempts: 0,
    reversalRetrySuccess: 0,
    reversalRetryFailed: 0,
    syncCenterOpened: 0,
    syncCenterItems: 0,
    syncCenterPending: 0,
    syncCenterFailed: 0,
    syncCenterManualReview: 0,
    syncCenterBlocked: 0,
    syncRetryAttempts: 0,
    syncRetrySuccess: 0,
    syncRetryFailed: 0,
    outboxByModule: {},
    outboxOldestPendingAt: "",
    pendingExportCount: 0,
    lastPendingExportAt: "",
    lastExportFormat: "",
    diagnosticBundleGenerated: 0,
    exportedItemsCount: 0,
    storageEstimate: null,
    storagePersisted: null,
    storageUsage: 0,
    storageQuota: 0,
    lastOfflinePreparationAt: "",
    appShellReady: false,
    pwaInstalledMode: "",
    offlineHealthStatus: "",
    offlineReadinessScore: 0,
    backupStale: false,
    offlineChecklistCompleted: false,
    pwaCriticalRoutesCached: 0,
    pwaCriticalRoutesMissing: 0,
    commercialPanelOpenedCount: 0,
    commercialPanelLastRefreshAt: "",
    commercialPanelLastResultCount: 0,
    commercialPanelQueryMode: "",
    commercialPanelExportCount: 0,
    commercialPanelDetectedRisks: 0,
    commercialPanelRemoteReadsEstimated: 0,
    notificationModuleDispatchCount: 0,
    notificationLastDispatchAt: "",
    notificationLastEventType: "",
    notificationLastRecipientCount: 0,
    notificationLastSkippedReason: "",
    backupCount: 0,
    lastAutoBackupAt: "",
    lastManualBackupAt: "",
    lastBackupSize: 0,
    lastRestorePreviewAt: "",
    restoreWarnings: [],
    duplicateWarnings: [],
    events: [],
  };
}

/*
 * Counts what the app does with its data, for the summary that support reads. The trackers share
 * one course: they fill in missing values, hand track an event name with the call, and in the
 * callback raise the totals in the shared metrics. There entryOf finds the running total for a
 * group of names, or starts it from the values given, and the callback then raises it. What isn't
 * part of the group's names, such as a reason, just shows the latest call.
 */
import type { FirestoreDebugMetrics } from "./metrics";
import { entryOf, track } from "./track";

/** Writes to the cloud, and the reads, refreshes and summaries of the device's own copy. */
export function trackFirestoreWrite({ module = "unknown", operation = "write", collectionPath = "" }): void {
  track("write", { module, operation, collectionPath }, (metrics, call, at) => {
    const names = [call.module, call.operation, call.collectionPath];
    const total = entryOf(metrics.writeTotals, names, { ...call, count: 0, lastAt: "" });
    total.count++;
    total.lastAt = at;
    metrics.totalWrites++;
  });
}

type CacheResult = "hit" | "miss" | "stale";

/**
 * Links a result to two counters: one in the total of a store's data, one over everything.
 */
const CACHE_COUNTERS = {
  hit: { entry: "hits", total: "totalCacheHits" },
  miss: { entry: "misses", total: "totalCacheMisses" },
  stale: { entry: "stale", total: "totalCacheStale" },
} as const;

export function trackLocalFirstCacheRead({
  module = "unknown",
  storeName = "unknown",
  storeId = "",
  result = "hit" as string,
  count = 0,
  ageMs = null as number | null,
  ttlMs = null as number | null,
}): void {
  // An unknown result counts as a hit: "expired" with 7 records adds one hit and 7 loaded records.
  const knownResult: CacheResult = result === "miss" || result === "stale" ? result : "hit";
  const call = { module, storeName, storeId, result: knownResult, count, ageMs, ttlMs };
  // The names that form the group are taken out, and read keeps the rest, of which the count, age
  // and limit are used.
  track(`local-first-cache-${knownResult}`, call, (metrics, { module, storeName, storeId, ...read }, at) => {
    const total = entryOf(metrics.localFirstTotals, [module, storeName, storeId], {
      module,
      storeName,
      storeId,
      hits: 0,
      misses: 0,
      stale: 0,
      recordsLoaded: 0,
      lastResult: "",
      lastAgeMs: null,
      lastTtlMs: null,
      lastAt: "",
    });
    total[CACHE_COUNTERS[knownResult].entry]++;
    total.recordsLoaded += read.count;
    Object.assign(total, { lastResult: knownResult, lastAgeMs: read.ageMs, lastTtlMs: read.ttlMs, lastAt: at });
    metrics[CACHE_COUNTERS[knownResult].total]++;
  });
}

export function trackLocalFirstRemoteSync({
  module = "unknown",
  storeName = "unknown",
  operation = "refresh",
  reason = "",
  count = 0,
}): void {
  const call = { module, storeName, operation, reason, count };
  track("local-first-remote-sync", call, (metrics, { module, storeName, operation, reason, count }, at) => {
    // The reason isn't among the names, so refreshes for different reasons share a total, which
    // shows the last one. Here count is the number of syncs and records the documents they
    // brought.
    const total = entryOf(metrics.localFirstSyncTotals, [module, storeName, operation], {
      module,
      storeName,
      operation,
      count: 0,
      records: 0,
      reason,
      lastAt: at,
    });
    total.count++;
    total.records += count;
    Object.assign(total, { reason, lastAt: at });
    metrics.totalRemoteSyncs++;
  });
}

export function trackLocalFirstRefresh({
  storeId = "",
  reason = "manual",
  module = "global",
  status = "started",
  count = 0,
}): void {
  const call = { storeId, reason, module, status, count };
  track("local-first-refresh", call, (metrics, { storeId, reason, module, status, count }, at) => {
    // Stores share these totals too: storeId is that of the latest refresh.
    const total = entryOf(metrics.localFirstRefreshTotals, [reason, module, status], {
      reason,
      module,
      status,
      count: 0,
      records: 0,
      storeId,
      lastAt: at,
    });
    total.count++;
    total.records += count;
    Object.assign(total, { storeId, lastAt: at });
    // A refresh may be reported again under another status, so just its start counts. One call
    // with "finished" and one with the defaults give 1.
    if (reason === "manual" && status === "started") metrics.totalManualRefreshes++;
  });
}

type SummaryCounter =
  | "summaryMutationsApplied"
  | "summaryMutationsSkippedDuplicate"
  | "summaryReversalsApplied"
  | "summaryReversalsSkippedDuplicate"
  | "pendingReversals"
  | "syncedReversals"
  | "failedReversals";

/**
 * A conflict counts as a failed reversal. Operations without an entry, such as "rebuild", touch
 * none of these counters.
 */
const SUMMARY_COUNTERS: Partial<Record<string, SummaryCounter>> = {
  "mutation-applied": "summaryMutationsApplied",
  "mutation-duplicate": "summaryMutationsSkippedDuplicate",
  "reversal-applied": "summaryReversalsApplied",
  "reversal-duplicate": "summaryReversalsSkippedDuplicate",
  "reversal-pending": "pendingReversals",
  "reversal-synced": "syncedReversals",
  "reversal-failed": "failedReversals",
  "reversal-conflict": "failedReversals",
};

const SUMMARY_SOURCES: Partial<Record<string, keyof FirestoreDebugMetrics>> = {
  finance: "financeSummarySource",
  sales: "salesSummarySource",
  orders: "orderSummarySource",
};

export function trackLocalSummaryUpdate({ storeId = "", module = "finance", operation = "rebuild", count = 0 }): void {
  track("local-summary", { storeId, module, operation, count }, (metrics, call, at) => {
    const { storeId, module, operation, count } = call;
    const total = entryOf(metrics.localSummaryTotals, [module, operation, storeId], {
      module,
      operation,
      storeId,
      count: 0,
      records: 0,
      lastAt: at,
    });
    total.count++;
    total.records += count;
    total.lastAt = at;

    if (operation === "rebuild") metrics.totalSummaryRebuilds++;
    const counter = SUMMARY_COUNTERS[operation];
    // Grows by the number of records, not by one per call: a conflict with a count of 2 adds 2,
    // and a call without a count adds nothing here, though total.count still rises.
    if (counter) metrics[counter] += count;
    const source = SUMMARY_SOURCES[module];
    // For a module without a source field the spread adds nothing. For "sales" it sets
    // salesSummarySource to the operation, for example "reversal-conflict".
    Object.assign(metrics, { lastSummaryUpdateAt: at, ...(source && { [source]: operation }) });
  });
}

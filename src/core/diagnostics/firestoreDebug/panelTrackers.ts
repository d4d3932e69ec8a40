/*
 * Keeps what the panels last showed, and how often they were opened, retried or exported, in the
 * debug counters. Each function passes its arguments to `track`, whose callback gets them cleaned.
 * Two kinds of field live side by side: counters that grow with matching calls, and figures that
 * each call overwrites. Which counter grows is mostly decided by the `operation` text, and one
 * that matches no case raises none but still overwrites figures and is logged.
 */
import { track } from "./track";

/** What the panels for support, synchronisation, exports and the back office showed, and the notices that went out. */
export function trackReversalPanel({
  storeId = "",
  operation = "opened",
  total = 0,
  pending = 0,
  manualReview = 0,
  failed = 0,
}): void {
  const call = { storeId, operation, total, pending, manualReview, failed };
  track("reversal-panel", call, (metrics, figures) => {
    // `opened` is also the default, so a call without an operation counts as an opening.
    if (figures.operation === "opened") metrics.reversalPanelOpened++;
    if (figures.operation === "retry-attempt") metrics.reversalRetryAttempts++;
    if (figures.operation === "retry-success") metrics.reversalRetrySuccess++;
    if (figures.operation === "retry-failed") metrics.reversalRetryFailed++;
    // These lines run for every operation. A caller that reports a retry has to pass the current
    // figures too, or the defaults set them to 0.
    metrics.reversalPanelItems = figures.total;
    metrics.reversalPanelPending = figures.pending;
    metrics.reversalPanelManualReview = figures.manualReview;
    metrics.reversalPanelFailed = figures.failed;
  });
}

export function trackSyncCenter({
  storeId = "",
  operation = "opened",
  total = 0,
  pending = 0,
  failed = 0,
  manualReview = 0,
  blocked = 0,
  byModule = {} as Record<string, number>,
  oldestPendingAt = "",
}): void {
  const call = { storeId, operation, total, pending, failed, manualReview, blocked, byModule, oldestPendingAt };
  track("local-sync-center", call, (metrics, figures) => {
    if (figures.operation === "opened") metrics.syncCenterOpened++;
    if (figures.operation === "retry-attempt") metrics.syncRetryAttempts++;
    if (figures.operation === "retry-success") metrics.syncRetrySuccess++;
    if (figures.operation === "retry-failed") metrics.syncRetryFailed++;
    metrics.syncCenterItems = figures.total;
    metrics.syncCenterPending = figures.pending;
    metrics.syncCenterFailed = figures.failed;
    metrics.syncCenterManualReview = figures.manualReview;
    metrics.syncCenterBlocked = figures.blocked;
    // This is the cleaned copy, not the caller's object: module names follow the key rule and
    // negative numbers become 0. Of two names that clean to the same text, the later one stays.
    metrics.outboxByModule = figures.byModule;
    metrics.outboxOldestPendingAt = figures.oldestPendingAt;
  });
}

export function trackPendingExport({ format = "json", itemCount = 0, diagnostic = false }): void {
  track("local-pending-export", { format, itemCount, diagnostic }, (metrics, call, at) => {
    metrics.pendingExportCount++;
    metrics.lastPendingExportAt = at;
    metrics.lastExportFormat = call.format;
    if (call.diagnostic) metrics.diagnosticBundleGenerated++;
    // Describes this export alone: after exports of 5 and 3 items it reads 3, with
    // `pendingExportCount` at 2.
    metrics.exportedItemsCount = call.itemCount;
  });
}

export function trackBackOfficePanel({
  operation = "opened",
  resultCount = 0,
  riskCount = 0,
  remoteReadsEstimated = 0,
  queryMode = "",
  exportFormat = "",
}): void {
  const call = { operation, resultCount, riskCount, remoteReadsEstimated, queryMode, exportFormat };
  track("commercial-panel", call, (metrics, figures, at) => {
    if (figures.operation === "opened") metrics.commercialPanelOpenedCount++;
    if (figures.operation === "export") metrics.commercialPanelExportCount++;
    if (figures.operation === "refresh") {
      metrics.commercialPanelLastRefreshAt = at;
      // Estimates add up over refreshes, so 40 and then 25 make 65. An estimate sent with another
      // operation appears only in the event.
      metrics.commercialPanelRemoteReadsEstimated += figures.remoteReadsEstimated;
    }
    metrics.commercialPanelLastResultCount = figures.resultCount;
    metrics.commercialPanelDetectedRisks = figures.riskCount;
    // An empty mode keeps the earlier one, whereas the result and risk figures above fall to 0
    // when a call leaves them out.
    metrics.commercialPanelQueryMode = figures.queryMode || metrics.commercialPanelQueryMode;
  });
}

export function trackNotificationDispatch({
  eventType = "",
  recipientCount = 0,
  tokenCount = 0,
  skippedReason = "",
  sourceModule = "",
}): void {
  const call = { eventType, recipientCount, tokenCount, skippedReason, sourceModule };
  track("notification-module-dispatch", call, (metrics, dispatch, at) => {
    // Skipped dispatches count as well. `tokenCount` and `sourceModule` have no counter and can be
    // found only in the logged event.
    metrics.notificationModuleDispatchCount++;
    metrics.notificationLastDispatchAt = at;
    metrics.notificationLastEventType = dispatch.eventType;
    metrics.notificationLastRecipientCount = dispatch.recipientCount;
    // An empty reason replaces an earlier one, so this speaks of the latest dispatch alone.
    metrics.notificationLastSkippedReason = dispatch.skippedReason;
  });
}

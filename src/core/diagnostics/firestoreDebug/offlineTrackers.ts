/*
 * Records the latest figures on storage, prepared pages, backups and restore previews in the debug
 * counters. Each function hands its arguments to `track`, and the callback works with the cleaned
 * copy it gets back. Some fields, such as `storagePersisted` and the route counts, are written by
 * more than one function, so they show whichever reported last. Only `backupCount` adds up.
 */
import { asArray } from "../../rules/text";
import { sanitizeDebugKey } from "./metrics";
import { track } from "./track";

/** How well the device is prepared to work alone: storage, stored pages, backups. */
export function trackStoragePersistence({ persisted = null as boolean | null, usage = 0, quota = 0 }): void {
  track("storage-persistence", { persisted, usage, quota }, (metrics, { persisted, usage, quota }) => {
    Object.assign(metrics, {
      storageEstimate: { usage, quota },
      storageUsage: usage,
      storageQuota: quota,
      storagePersisted: persisted,
    });
  });
}

export function trackOfflinePreparation({
  storeId = "",
  appShellReady = false,
  cachedCount = 0,
  failedCount = 0,
  persisted = null as boolean | null,
  cachedRoutes = null as number | null,
  missingRoutes = null as number | null,
}): void {
  const call = { storeId, appShellReady, cachedCount, failedCount, persisted, cachedRoutes, missingRoutes };
  track("offline-preparation", call, (metrics, preparation, at) => {
    metrics.lastOfflinePreparationAt = at;
    metrics.appShellReady = preparation.appShellReady;
    metrics.storagePersisted = preparation.persisted;
    // `??` falls back only where no route count was given: null with a `cachedCount` of 12 gives
    // 12, while a `cachedRoutes` of 0 stays 0.
    metrics.pwaCriticalRoutesCached = preparation.cachedRoutes ?? preparation.cachedCount;
    metrics.pwaCriticalRoutesMissing = preparation.missingRoutes ?? preparation.failedCount;
  });
}

export function trackOfflineHealth({
  mode = "",
  status = "",
  score = 0,
  storagePersisted = null as boolean | null,
  storageUsage = 0,
  storageQuota = 0,
  backupStale = false,
  checklistCompleted = false,
  cachedRoutes = 0,
  missingRoutes = 0,
}): void {
  // The score is capped here because the cleaning in `track` bounds amounts only from below: 130
  // becomes 100 now, and -5 becomes 0 later.
  const call = {
    mode,
    status,
    score: Math.min(100, score),
    storagePersisted,
    storageUsage,
    storageQuota,
    backupStale,
    checklistCompleted,
    cachedRoutes,
    missingRoutes,
  };
  track("pwa-offline-health", call, (metrics, health) => {
    metrics.pwaInstalledMode = health.mode;
    metrics.offlineHealthStatus = health.status;
    metrics.offlineReadinessScore = health.score;
    metrics.storagePersisted = health.storagePersisted;
    metrics.storageUsage = health.storageUsage;
    metrics.storageQuota = health.storageQuota;
    metrics.backupStale = health.backupStale;
    metrics.offlineChecklistCompleted = health.checklistCompleted;
    metrics.pwaCriticalRoutesCached = health.cachedRoutes;
    metrics.pwaCriticalRoutesMissing = health.missingRoutes;
  });
}

export function trackLocalBackup({ storeId = "", type = "manual", sizeBytes = 0, count = 0 }): void {
  // The type travels as `backupType`, because `track` spreads the arguments over its event and one
  // named `type` would replace the event's own type.
  track("local-backup", { storeId, backupType: type, sizeBytes, count }, (metrics, backup, at) => {
    metrics.backupCount++;
    metrics.lastBackupSize = backup.sizeBytes;
    // Any type other than `auto` counts as manual.
    if (backup.backupType === "auto") metrics.lastAutoBackupAt = at;
    else metrics.lastManualBackupAt = at;
  });
}

export function trackRestorePreview({
  storeId = "",
  operation = "preview",
  warnings = [] as unknown,
  sizeBytes = 0,
  restoredCount = 0,
}): void {
  const list = asArray(warnings);
  // The event carries only the number of warnings. The list stays out of the call, since the
  // cleaning would turn an array into a plain object.
  const call = { storeId, operation, warnings: list.length, sizeBytes, restoredCount };
  track("restore-preview", call, (metrics, _, at) => {
    metrics.lastRestorePreviewAt = at;
    // These texts didn't pass through the cleaning in `track`, so they get the key rule here.
    metrics.restoreWarnings = list.slice(0, 8).map(sanitizeDebugKey);
  });
}

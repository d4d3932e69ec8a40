/*
 * Judges whether a store's cached records are recent enough to show without asking the cloud
 * again. The newest readable time among the records gives one age for the whole list, which is
 * compared with the store's time limit. A single record with localForceStale overrides that age.
 * The records come from the caller, who may also pass the clock.
 */
import type { LocalStoreName } from "./localDatabaseSchema";
import type { CachedRecordStamps } from "./recordStamps";

const MINUTE_MS = 60_000;
const DEFAULT_TTL_MINUTES = 15;

/** How long a store's copy on the device is shown without asking the cloud again. */
const TTL_MINUTES: Partial<Record<LocalStoreName, number>> = {
  storeSnapshot: 60,
  inventory: 30,
  customers: 30,
  finances: 30,
  ordersPending: 1_440,
  salesPending: 1_440,
  carts: 60,
  categories: 60,
  shifts: 30,
  authorization_logs: 30,
  layaways: 30,
  support_chats: 5,
  internal_chats: 5,
  suppliers: 30,
  supplier_purchases: 30,
  supplier_payables: 30,
  supplier_payments: 30,
  settings: 60,
};

export function getLocalFirstCacheTtlMs(storeName: LocalStoreName): number {
  return (TTL_MINUTES[storeName] ?? DEFAULT_TTL_MINUTES) * MINUTE_MS;
}

interface TimedRecord extends CachedRecordStamps {
  updatedAt?: unknown;
  createdAt?: unknown;
}

/** The newest of a record's times, in milliseconds; 0 when it has none that can be read. */
function getLocalFirstRecordTimestamp(record: TimedRecord): number {
  const { updatedAtLocal, cachedAtLocal, lastSyncedAtLocal, updatedAt, createdAt } = record;
  const times = [updatedAtLocal, cachedAtLocal, lastSyncedAtLocal, updatedAt, createdAt];
  // A missing or unreadable time parses to NaN, which would spoil the whole maximum, so it counts
  // as 0.
  return Math.max(...times.map((time) => Date.parse(String(time)) || 0));
}

export interface CacheFreshness {
  storeName: LocalStoreName;
  count: number;
  hasRecords: boolean;
  isFresh: boolean;
  isStale: boolean;
  forcedStale: boolean;
  /** Null when no record tells a time. */
  ageMs: number | null;
  ttlMs: number;
  newestAt: number;
  newestAtIso: string;
}

export function getLocalFirstRecordsFreshness(
  records: TimedRecord[],
  storeName: LocalStoreName,
  now = Date.now(),
): CacheFreshness {
  const ttlMs = getLocalFirstCacheTtlMs(storeName);
  const newestAt = records.reduce((newest, record) => Math.max(newest, getLocalFirstRecordTimestamp(record)), 0);
  // A time ahead of the device's clock gives age 0, not a negative one.
  const ageMs = newestAt ? Math.max(0, now - newestAt) : null;
  const forcedStale = records.some(({ localForceStale }) => localForceStale === true);
  const hasRecords = records.length > 0;
  // The limit itself is still fresh: inventory passes at 1,800,000 ms and is stale one millisecond
  // later. Records without a time are stale, while an empty list is neither fresh nor stale.
  const isFresh = hasRecords && !forcedStale && ageMs !== null && ageMs <= ttlMs;
  return {
    storeName,
    count: records.length,
    hasRecords,
    isFresh,
    isStale: hasRecords && !isFresh,
    forcedStale,
    ageMs,
    ttlMs,
    newestAt,
    newestAtIso: newestAt ? new Date(newestAt).toISOString() : "",
  };
}

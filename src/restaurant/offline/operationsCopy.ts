/*
 * Keeps two kinds of copy for each store and profile among the device's "settings" records: orders
 * with their kitchen stations, and tables. Both kinds pass through writeRestaurantCache and
 * readRestaurantCache, which share one key format and one version number. The readers normalize
 * the stored data again before handing it out, so its shape on disk is not relied on. Age only
 * sets the `stale` flag; old data is still returned, and the caller decides what to do with it.
 * occupyCachedTable reads the tables, changes one of them and writes the whole list back.
 */
import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { type KitchenStation, MOST_STATIONS, normalizeKitchenStations } from "../kitchen/stations";
import type { RestaurantTable } from "../operations/operationsState";
import { readRestaurantTables } from "../operations/restaurantTables";
import { type RestaurantOrder, readRestaurantOrder } from "../orders/restaurantOrder";
import { normalizeCachedRestaurantOrder } from "./cachedOrder";
import { sanitizeRestaurantId } from "./cleanValues";

/** Whose copy it is. Each profile has its own, since it may see less than another. */
export interface CopyScope {
  storeId: string;
  profileId: string;
}

type CopyType = "operations" | "tables";

/** What a device keeps of a restaurant, among its settings, to go on without a network. */
interface RestaurantCopy {
  key: string;
  storeId: string;
  profileId: string;
  restaurantCacheType: CopyType;
  cacheVersion: number;
  cachedAt: string;
  data: unknown;
}

interface ReadCopy {
  cachedAt: string;
  /** Too old to be trusted without a look. */
  stale: boolean;
}

/**
 * A record with another version is read as if there were no copy, so raising this number drops
 * what devices hold until the next write.
 */
const COPY_VERSION = 1;
const MOST_ROWS = 200;
const HOUR_MS = 3_600_000;
const OPERATIONS_AGE_MS = 24 * HOUR_MS;
const TABLES_AGE_MS = 7 * 24 * HOUR_MS;

export function restaurantCacheKey(type: CopyType, { storeId, profileId }: CopyScope): string {
  // An empty profile id falls back to "shared", so the key keeps four parts after cleaning. Type
  // "tables" with store "s1" and profile "ana" gives "restaurant-cache-v1:tables:s1:ana".
  const ids = [sanitizeRestaurantId(storeId), sanitizeRestaurantId(profileId) || "shared"];
  return ["restaurant-cache-v1", type, ...ids].join(":");
}

export async function writeRestaurantCache(
  type: CopyType,
  scope: CopyScope,
  data: unknown,
  cachedAt = new Date().toISOString(),
): Promise<RestaurantCopy> {
  const storeId = sanitizeRestaurantId(scope.storeId);
  // Without a store id, the copies of different restaurants would land under the same key and
  // overwrite each other.
  if (!storeId) throw new Error("restaurant-cache-scope-required");
  return putLocalDbRecord<RestaurantCopy>("settings", {
    key: restaurantCacheKey(type, scope),
    storeId,
    profileId: sanitizeRestaurantId(scope.profileId),
    restaurantCacheType: type,
    cacheVersion: COPY_VERSION,
    cachedAt,
    data,
  });
}

export async function readRestaurantCache(
  type: CopyType,
  scope: CopyScope,
  maxAgeMs: number,
): Promise<(ReadCopy & { data: unknown }) | null> {
  const record = await getLocalDbRecord<RestaurantCopy>("settings", restaurantCacheKey(type, scope));
  if (record?.cacheVersion !== COPY_VERSION) return null;
  const cachedAt = toText(record.cachedAt);
  // The test asks for freshness rather than for age: an unreadable time parses to NaN, the
  // comparison is then false, and the copy counts as stale instead of fresh.
  const isFresh = Date.now() - Date.parse(cachedAt) <= maxAgeMs;
  return { data: record.data, cachedAt, stale: !isFresh };
}

export interface OperationsCopy {
  orders: readonly RestaurantOrder[];
  stations: readonly KitchenStation[];
  advancedOperationsEnabled: boolean;
}

/**
 * Orders without an id are dropped before the cut, so they don't use up any of the 200 places. The
 * first rows in the caller's order are the ones that stay.
 */
export const cacheRestaurantOperations = (scope: CopyScope, copy: OperationsCopy, cachedAt?: string) =>
  writeRestaurantCache(
    "operations",
    scope,
    {
      orders: copy.orders
        .map(normalizeCachedRestaurantOrder)
        .filter(({ id }) => id)
        .slice(0, MOST_ROWS),
      stations: copy.stations.slice(0, MOST_STATIONS),
      advancedOperationsEnabled: copy.advancedOperationsEnabled,
    },
    cachedAt,
  );

export async function readCachedRestaurantOperations(scope: CopyScope): Promise<(ReadCopy & OperationsCopy) | null> {
  const copy = await readRestaurantCache("operations", scope, OPERATIONS_AGE_MS);
  if (!copy) return null;
  const { orders, stations: storedStations, advancedOperationsEnabled } = toFields(copy.data);
  // Stations have to be normalized before the orders, because each order is read against them.
  const stations = normalizeKitchenStations(storedStations);
  return {
    cachedAt: copy.cachedAt,
    stale: copy.stale,
    orders: asArray(orders)
      .map((order) => readRestaurantOrder(order, stations))
      .filter(({ id }) => id),
    stations,
    advancedOperationsEnabled: advancedOperationsEnabled === true,
  };
}

export const cacheRestaurantTables = (scope: CopyScope, tables: readonly RestaurantTable[], cachedAt?: string) =>
  writeRestaurantCache("tables", scope, readRestaurantTables(tables).slice(0, MOST_ROWS), cachedAt);

export async function readCachedRestaurantTables(
  scope: CopyScope,
): Promise<(ReadCopy & { tables: RestaurantTable[] }) | null> {
  const copy = await readRestaurantCache("tables", scope, TABLES_AGE_MS);
  return copy && { cachedAt: copy.cachedAt, stale: copy.stale, tables: readRestaurantTables(copy.data) };
}

/**
 * Marks a table as taken after an order, until the next reading of the tables. Orders that are taken there without a
 * network name its account, if the cloud has told it.
 */
export async function occupyCachedTable(
  scope: CopyScope,
  { tableId, guestCount, accountId }: { tableId: string; guestCount: number; accountId: string },
): Promise<void> {
  const copy = await readCachedRestaurantTables(scope);
  const known = copy?.tables.find(({ id }) => id === tableId);
  // Nothing is written without a copy, for an unknown table, or when a table that isn't free
  // already has this account.
  if (!copy || !known || (known.operationalStatus !== "free" && known.accountId === accountId)) return;
  const seated = { operationalStatus: "occupied", declaredGuestCount: guestCount } as const;
  // A free table with a guestCount of 3 becomes occupied with 3 declared guests and gets the
  // account. One that is already taken keeps its status and guests, since spreading `false` adds
  // nothing, and only its account changes.
  const taken = { ...known, ...(known.operationalStatus === "free" && seated), accountId };
  const tables = copy.tables.map((table) => (table === known ? taken : table));
  // The old time is passed on, because this mark isn't a reading from the cloud: a new time would
  // make the other tables look fresher than they are.
  await cacheRestaurantTables(scope, tables, copy.cachedAt);
}

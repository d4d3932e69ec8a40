import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { forgetKeptDesigns, getPremiumBuilderHistoryKey, keepDesign, type PremiumHistoryScope } from "./keptDesigns";
import { normalizePremiumRestorePoints, type PremiumRestorePoint } from "./restorePoints";

/*
 * Keeps restore points on the device: a short list for each store, which is available as soon as the designer opens. Those
 * that are too large for it are stored in the device's database. They never reach the cloud.
 */
export const MAX_STORED_POINTS = 8;
/** Browsers give a site a few million characters for everything that it stores this way. */
const MAX_STORED_CHARACTERS = 180_000;

type RestorePointStorage = Pick<Storage, "getItem" | "setItem" | "removeItem">;

/** Returns null when there is no storage. Browsers may throw an error even when it is only looked up. */
function resolveRestorePointStorage(storage?: RestorePointStorage | null): RestorePointStorage | null {
  try {
    return storage ?? globalThis.localStorage ?? null;
  } catch {
    return null;
  }
}

/** Returns the newest points that fit. One that is too large is left out, and smaller, older ones stay. */
function trimPersistentRestorePoints(list: unknown, store: Fields): PremiumRestorePoint[] {
  let length = JSON.stringify({ version: 1, entries: [] }).length;
  const kept: PremiumRestorePoint[] = [];
  for (const point of normalizePremiumRestorePoints(list, store, MAX_STORED_POINTS)) {
    const comma = kept.length > 0 ? 1 : 0;
    const longer = length + JSON.stringify(point).length + comma;
    if (longer > MAX_STORED_CHARACTERS) continue;
    length = longer;
    kept.push(point);
  }
  return kept;
}

interface StorageAnswer<Reason extends string> {
  ok: boolean;
  key: string;
  reason: Reason | "storage-unavailable";
}

export function loadPremiumRestorePoints(
  scope: PremiumHistoryScope | string,
  store: Fields,
  storage?: RestorePointStorage | null,
): StorageAnswer<"empty" | "loaded" | "invalid-storage"> & { entries: PremiumRestorePoint[] } {
  const key = getPremiumBuilderHistoryKey(scope);
  const device = resolveRestorePointStorage(storage);
  if (!device) return { ok: false, key, entries: [], reason: "storage-unavailable" };
  try {
    const text = device.getItem(key);
    if (!text) return { ok: true, key, entries: [], reason: "empty" };
    const stored: unknown = JSON.parse(text);
    const entries = trimPersistentRestorePoints(isRecord(stored) ? stored.entries : stored, store);
    return { ok: true, key, entries, reason: "loaded" };
  } catch {
    return { ok: false, key, entries: [], reason: "invalid-storage" };
  }
}

/**
 * Saves a list whose first point is new. That point is also stored in the database, in case the short list has no room
 * for it.
 */
export function savePremiumRestorePoints(
  scope: PremiumHistoryScope | string,
  list: unknown,
  store: Fields,
  storage?: RestorePointStorage | null,
): StorageAnswer<"saved" | "quota-or-storage-error"> & { count: number } {
  const key = getPremiumBuilderHistoryKey(scope);
  const entries = trimPersistentRestorePoints(list, store);
  const count = entries.length;
  const [newest] = normalizePremiumRestorePoints(list, store, 1);
  if (newest) keepDesign(key, newest).catch(reportUnkept);
  const device = resolveRestorePointStorage(storage);
  if (!device) return { ok: false, key, count, reason: "storage-unavailable" };
  try {
    device.setItem(key, JSON.stringify({ version: 1, savedAt: new Date().toISOString(), entries }));
    return { ok: true, key, count, reason: "saved" };
  } catch {
    return { ok: false, key, count, reason: "quota-or-storage-error" };
  }
}

const reportUnkept = (error: unknown) => console.warn("A design isn't kept on this device:", error);

export function clearPremiumRestorePoints(
  scope: PremiumHistoryScope | string,
  storage?: RestorePointStorage | null,
): StorageAnswer<"cleared" | "storage-error"> {
  const key = getPremiumBuilderHistoryKey(scope);
  forgetKeptDesigns(key).catch(reportUnkept);
  const device = resolveRestorePointStorage(storage);
  if (!device) return { ok: false, key, reason: "storage-unavailable" };
  try {
    device.removeItem(key);
    return { ok: true, key, reason: "cleared" };
  } catch {
    return { ok: false, key, reason: "storage-error" };
  }
}

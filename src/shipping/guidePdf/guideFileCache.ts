import { type IDBPObjectStore, openDB } from "idb";
import { isPdfFile } from "../../core/documents/pdfFile";
import type { Fields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { getEnvios99GuideNumber } from "../../sales/parcel/envios99Guide";

/*
 * Keeps guides as files, and the pictures made from them. All of them can be downloaded again, so a failure here only
 * costs time. The latest few are also kept in memory, for browsers that offer no databases.
 */

type GuideFileType = "image/png" | "application/pdf";

interface GuideImageCacheEntry {
  key: string;
  blob: Blob;
  mimeType: GuideFileType;
  size: number;
  /** The time in milliseconds, like the next field. */
  cachedAt: number;
  expiresAt: number;
}

const DATABASE = "quorvi-99envios-guide-images";
const FILES = "guideImages";
const LIFETIME_MS = 7 * 24 * 3_600_000;
const MOST_ENTRIES = 120;
const MOST_BYTES = 64 * 1_024 * 1_024;
const MOST_IN_MEMORY = 4;

const LONGEST_KEY_PART = 180;
const KEY_START = "v1";

const toKeyPart = (value: unknown) => encodeURIComponent(toText(value).slice(0, LONGEST_KEY_PART));

/**
 * Returns the key for the guide of an order. Another guide of the same order has another key. Returns an empty text
 * when the order has no guide, since nothing can be cached then.
 */
export function buildGuideImageCacheKey(storeId: string, order: Fields): string {
  const parts = [storeId, order.id, getEnvios99GuideNumber(order)].map(toKeyPart);
  return parts.includes("") ? "" : [KEY_START, ...parts].join(":");
}

type Files<Mode extends IDBTransactionMode> = IDBPObjectStore<unknown, [typeof FILES], typeof FILES, Mode>;

async function run<Mode extends "readonly" | "readwrite", Result>(
  mode: Mode,
  step: (files: Files<Mode>) => Promise<Result>,
): Promise<Result> {
  const database = await openDB(DATABASE, 1, {
    upgrade: (opened) => void opened.createObjectStore(FILES, { keyPath: "key" }),
  });
  try {
    const transaction = database.transaction([FILES], mode);
    const [result] = await Promise.all([step(transaction.objectStore(FILES)), transaction.done]);
    return result;
  } finally {
    database.close();
  }
}

/** The files in memory, the one that was used last at the end. */
const memory = new Map<string, GuideImageCacheEntry>();

function keepInMemory(entry: GuideImageCacheEntry): void {
  memory.delete(entry.key);
  memory.set(entry.key, entry);
  const [oldest] = memory.keys();
  if (memory.size > MOST_IN_MEMORY && oldest !== undefined) memory.delete(oldest);
}

/** Returns null when the file is missing, too old or damaged. */
export async function readGuideFile(key: string, mimeType: GuideFileType): Promise<Blob | null> {
  const entry = memory.get(key) ?? (await run("readonly", (files) => files.get(key)).catch(() => undefined));
  if (!entry) return null;
  if (entry.mimeType === mimeType && (await isUsable(entry, Date.now()))) {
    keepInMemory(entry);
    return entry.blob;
  }
  await deleteGuideFiles([key]);
  return null;
}

export async function writeGuideFile(key: string, mimeType: GuideFileType, blob: Blob): Promise<void> {
  const cachedAt = Date.now();
  const entry = { key, blob, mimeType, size: blob.size, cachedAt, expiresAt: cachedAt + LIFETIME_MS };
  if (!(await isUsable(entry, cachedAt))) return;
  keepInMemory(entry);
  await run("readwrite", (files) => files.put(entry)).catch(() => {});
  pruneAfterLastWrite();
}

/** Cleaning up reads every file, so after a whole batch it runs only once. */
const QUIET_MS = 3_000;
let pruning: ReturnType<typeof setTimeout> | undefined;

function pruneAfterLastWrite(): void {
  clearTimeout(pruning);
  pruning = setTimeout(() => void pruneGuideImageCache().catch(() => {}), QUIET_MS);
}

/** Deletes files that are too old, and the oldest ones when there are too many or they take too much space. */
export async function pruneGuideImageCache({
  now = Date.now(),
  maxEntries = MOST_ENTRIES,
  maxBytes = MOST_BYTES,
} = {}): Promise<{ removed: number; kept: number; bytes: number }> {
  const stored: GuideImageCacheEntry[] = await run("readonly", (files) => files.getAll());
  const entries = [...new Map([...memory.values(), ...stored].map((entry) => [entry.key, entry])).values()];
  entries.sort((a, b) => b.cachedAt - a.cachedAt);
  const removed: string[] = [];
  let [kept, bytes] = [0, 0];
  for (const entry of entries) {
    const hasRoom = kept < maxEntries && bytes + entry.size <= maxBytes;
    if (hasRoom && (await isUsable(entry, now))) {
      kept++;
      bytes += entry.size;
    } else removed.push(entry.key);
  }
  if (removed.length > 0) await deleteGuideFiles(removed);
  return { removed: removed.length, kept, bytes };
}

/** Deletes the files of a store that is being deleted or emptied, because they contain its customers' data. */
export async function forgetGuideImages(storeId: string): Promise<void> {
  const isOfStore = (key: string) => key.replace(/^pdf:/, "").startsWith(`${KEY_START}:${toKeyPart(storeId)}:`);
  // The memory comes first, because in a browser without databases the next step fails.
  for (const key of [...memory.keys()].filter(isOfStore)) memory.delete(key);
  const stored = await run("readonly", (files) => files.getAllKeys());
  await deleteGuideFiles(stored.map(String).filter(isOfStore));
}

export async function deleteGuideFiles(keys: readonly string[]): Promise<void> {
  for (const key of keys) memory.delete(key);
  await run("readwrite", (files) => Promise.all(keys.map((key) => files.delete(key)))).catch(() => {});
}

/** Checks the content too, since a browser can lose it and keep the entry. */
async function isUsable({ blob, mimeType, expiresAt }: GuideImageCacheEntry, now: number): Promise<boolean> {
  if (!(expiresAt > now) || !blob?.size || !["", mimeType].includes(blob.type.toLowerCase())) return false;
  try {
    if (mimeType === "application/pdf") return await isPdfFile(blob);
    return (await blob.slice(0, 1).arrayBuffer()).byteLength > 0;
  } catch {
    return false;
  }
}

import { readPictureDataUrl } from "../../core/backend/storeMedia";
import { readBlobAsBase64 } from "../../core/native/fileContents";
import { fetchRemoteImageAsDataUrl } from "../../core/native/remoteImages";
import { shareRunning } from "../../core/runtime/shareRunning";
import { getInventoryThumbnailUrl, listPhotos } from "../../goods/model/productPhotos";
import { putLocalDbRecords } from "../../local-first/localDatabase";
import { readLocalDb } from "../../local-first/localTransaction";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";
import { encodeWithin } from "./compressPhoto";
import {
  getInventoryMediaDescriptor,
  getMediaCacheKey,
  type InventoryMediaDescriptor,
  type MediaCopyType,
  type PhotographedProduct,
} from "./mediaDescriptor";
import { getMemoryLimits, InventoryMediaMemoryCache } from "./memoryCache";
import { loadPhoto } from "./requestCache";

/**
 * The device keeps small copies of products' photos, so that lists show them at once and without a network. Nothing
 * here fails because a copy is missing.
 */
export const MEDIA_CACHE_STORE = "inventory_media_cache";

export interface InventoryMediaCacheEntry {
  id: string;
  storeId: string;
  productId: string;
  path: string;
  sourceUrl: string;
  sourceUpdatedAt: string;
  imageIndex: number;
  type: MediaCopyType;
  dataUrl: string;
  width: number;
  height: number;
  /** The size in bytes. Earlier versions read it under either of the two names. */
  size: number;
  sizeBytes: number;
  contentType: string;
  createdAt: string;
  lastUsedAt: string;
}

const memory = new InventoryMediaMemoryCache(getMemoryLimits());

/** Returns a copy for a row's first drawing. Empty if the copy has to be looked for on the device. */
export function readMemoryCachedInventoryMedia(descriptor: InventoryMediaDescriptor, type: MediaCopyType): string {
  return memory.get(getMediaCacheKey(descriptor, type));
}

export async function readCachedInventoryMedia(
  descriptor: InventoryMediaDescriptor,
  type: MediaCopyType,
): Promise<string> {
  const key = getMediaCacheKey(descriptor, type);
  const held = memory.get(key);
  if (held) return held;
  const entry = await readEntry(key);
  if (entry) memory.set(key, entry.dataUrl);
  return entry?.dataUrl ?? "";
}

interface WaitingRead {
  key: string;
  answer: (entry?: InventoryMediaCacheEntry) => void;
}

let waitingReads: WaitingRead[] = [];

/** Rows that come into view together are read in one transaction. */
function readEntry(key: string): Promise<InventoryMediaCacheEntry | undefined> {
  return new Promise((answer) => {
    if (waitingReads.length === 0) queueMicrotask(readWaitingEntries);
    waitingReads.push({ key, answer });
  });
}

async function readWaitingEntries(): Promise<void> {
  const reads = waitingReads;
  waitingReads = [];
  const entries = await readLocalDb([MEDIA_CACHE_STORE], (transaction) =>
    Promise.all(reads.map(({ key }) => transaction.get<InventoryMediaCacheEntry>(MEDIA_CACHE_STORE, key))),
  ).catch(() => []);
  for (const [index, { answer }] of reads.entries()) answer(entries[index]);
  await noteUse(entries.flatMap((entry) => entry ?? []));
}

const NOTED_EVERY_MS = 24 * 3_600_000;

/**
 * Notes the use of copies once a day. That is exact enough to find the oldest ones, and each note writes the whole
 * photo again, though lists are scrolled all day long.
 */
async function noteUse(entries: readonly InventoryMediaCacheEntry[]): Promise<void> {
  const now = Date.now();
  const lastUsedAt = new Date(now).toISOString();
  const unnoted = entries.filter((entry) => !(now - Date.parse(entry.lastUsedAt) < NOTED_EVERY_MS));
  if (unnoted.length === 0) return;
  const noted = unnoted.map((entry) => ({ ...entry, lastUsedAt }));
  await putLocalDbRecords(MEDIA_CACHE_STORE, noted).catch(() => {});
}

export function forgetMemoryCopies(keys: readonly string[]): void {
  for (const key of keys) memory.delete(key);
}

interface CopyOptions {
  /** False for photos that nobody is looking at yet. They would push the visible ones out of the memory. */
  promoteToMemory?: boolean;
}

/** Returns whether there is a copy now. If two rows show the same photo, it is loaded once. */
export function cacheInventoryMediaFromUrl(
  descriptor: InventoryMediaDescriptor,
  type: MediaCopyType,
  options?: CopyOptions,
): Promise<boolean> {
  return makeCopyOnce(getMediaCacheKey(descriptor, type), descriptor, type, options);
}

const makeCopyOnce = shareRunning(
  async (_key, descriptor: InventoryMediaDescriptor, type: MediaCopyType, options?: CopyOptions) => {
    try {
      return await storeCopy(await loadPhotoAnyhow(descriptor.url), descriptor, type, options);
    } catch {
      return false;
    }
  },
);

const SHELL_LIMIT_MS = 20_000;

/** Loads a photo. If its site doesn't let our pages read it, the native shell may still be able to. */
async function loadPhotoAnyhow(address: string): Promise<Blob> {
  try {
    return await loadPhoto(address);
  } catch (error) {
    const photo = readPictureDataUrl(await fetchRemoteImageAsDataUrl(address, { timeoutMs: SHELL_LIMIT_MS }));
    if (!photo) throw error;
    return photo;
  }
}

/**
 * Makes copies of photos that were just chosen, for the addresses that they have by now. So nobody has to download what
 * was taken with this very device. Returns how many copies were made.
 */
export async function cacheProductDataUrlImages(
  product: PhotographedProduct,
  chosenPhotos: readonly string[],
): Promise<number> {
  const addresses = listPhotos(product);
  let cachedCount = 0;
  for (const [index, chosen] of chosenPhotos.entries()) {
    const [photo, address = ""] = [readPictureDataUrl(chosen), addresses[index]];
    const small = getInventoryMediaDescriptor(product, index, getInventoryThumbnailUrl(product, address));
    const large = getInventoryMediaDescriptor(product, index, address);
    if (!photo || !small || !large) continue;
    const hasSmall = await storeCopy(photo, small, "thumb").catch(() => false);
    const hasLarge = await storeCopy(photo, large, "detail", { promoteToMemory: false }).catch(() => false);
    if (hasSmall || hasLarge) cachedCount++;
  }
  return cachedCount;
}

/** Phones' screens have two or three points for each pixel of a page. A copy with half as many looks blurred. */
const pointsPerPixel = Math.min(2, globalThis.devicePixelRatio ?? 1);

const COPY_SIZES = {
  thumb: { longestSide: Math.round(168 * pointsPerPixel), quality: 0.74 },
  detail: { longestSide: 1_280, quality: 0.82 },
};
const SHRINK_FACTORS = [1, 0.88, 0.76, 0.64, 0.52, 0.42, 0.32, 0.24, 0.18];
const LOWER_QUALITIES = [0.78, 0.72, 0.66, 0.6, 0.54, 0.48, 0.42, 0.38];
const SHORTEST_SIDE = 48;
/** The most bytes that a copy may have, so that it fits into a text of 470 KiB. */
const MAX_COPY_BYTES = 360_900;

async function storeCopy(
  photo: Blob,
  descriptor: InventoryMediaDescriptor,
  type: MediaCopyType,
  { promoteToMemory = true }: CopyOptions = {},
): Promise<boolean> {
  const { longestSide, quality } = COPY_SIZES[type];
  const source = await readScaledPhoto(photo, longestSide);
  const copy = await encodeWithin(source, {
    sides: SHRINK_FACTORS.map((factor) => Math.max(SHORTEST_SIDE, Math.round(longestSide * factor))),
    qualities: [quality, ...LOWER_QUALITIES],
    types: ["image/webp", "image/jpeg"],
    // Some photos have transparent edges, which would be black in a copy without a background.
    background: "#ffffff",
    maxBytes: MAX_COPY_BYTES,
  });
  source.close();
  if (!copy || copy.picture.size > MAX_COPY_BYTES) return false;
  const entry = await buildEntry(copy, descriptor, type);
  if (promoteToMemory) memory.set(entry.id, entry.dataUrl);
  await putLocalDbRecords(MEDIA_CACHE_STORE, [entry]).catch(() => {});
  return true;
}

async function buildEntry(
  { picture, width, height }: { picture: Blob; width: number; height: number },
  descriptor: InventoryMediaDescriptor,
  type: MediaCopyType,
): Promise<InventoryMediaCacheEntry> {
  const { storeId, productId, path, url, updatedAt, imageIndex } = descriptor;
  const { size, type: contentType } = picture;
  const now = new Date().toISOString();
  return {
    id: getMediaCacheKey(descriptor, type),
    storeId,
    productId,
    path,
    sourceUrl: url,
    sourceUpdatedAt: updatedAt,
    imageIndex,
    type,
    dataUrl: `data:${contentType};base64,${await readBlobAsBase64(picture)}`,
    width,
    height,
    size,
    sizeBytes: size,
    contentType,
    createdAt: now,
    lastUsedAt: now,
  };
}

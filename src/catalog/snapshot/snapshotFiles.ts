import { getUtf8ByteLength } from "../../core/rules/recordSize";
import { asArray, removeAccents, toText } from "../../core/rules/text";
import { mapInSlices, type SlicedWork } from "../../core/runtime/slices";
import { fileAddress, storageDownloadBase } from "../../core/settings/backendSettings";
import { parseAddress, parseStoreSubdomainHost } from "../../core/settings/storeAddresses";

/**
 * How a published catalog lies in the cloud, in a folder of its own:
 *
 *   catalog.json                              the whole catalog, or, when that grows too large,
 *   manifest.json, chunks/products-000.json   all but the products, and these in numbered chunks
 *   versions/<version>.json                   what each publication sent stays there for good,
 *   versions/<version>/manifest.json, …       in the same two forms
 */
const SNAPSHOT_STORAGE_ROOT = "catalog-snapshots";

/** Where a store's own host serves these files. */
export const SNAPSHOT_PROXY_BASE_PATH = `/__quorvi/${SNAPSHOT_STORAGE_ROOT}`;

export const SNAPSHOT_FILE_KINDS = [
  "version",
  "current",
  "version-manifest",
  "version-chunk",
  "current-manifest",
  "current-chunk",
] as const;

export type SnapshotFileKind = (typeof SNAPSHOT_FILE_KINDS)[number];

/** Which of its two forms a published catalog has. */
export type SnapshotSourceType = "catalog-json" | "manifest";

export const SNAPSHOT_CONTENT_TYPE = "application/json";
/** Each publication replaces the current files, and buyers should see it within minutes. */
export const SNAPSHOT_CURRENT_CACHE_CONTROL = "public, max-age=60, stale-while-revalidate=300";
export const SNAPSHOT_VERSION_CACHE_CONTROL = "public, max-age=31536000, immutable";

/** No file may be so large. */
export const SNAPSHOT_FILE_LIMIT_BYTES = 1_048_576;
export const SNAPSHOT_CHUNK_TARGET_BYTES = 450_000;
export const SNAPSHOT_SIZE_WARNING_CHARS = 500_000;

/** A version as a file's name: that of 12:34:56.789 can't keep its colons. */
export function toSafeSnapshotVersion(version: unknown): string {
  const name = removeAccents(toText(version).trim())
    .replace(/[^\w~]+/g, "-")
    .replace(/^-|-$/g, "");
  return name.slice(0, 180) || "snapshot";
}

/** Empty without a catalog, as are the addresses made of it. */
function getPath(catalogId: string, file: string): string {
  const id = encodeURIComponent(catalogId.trim());
  return id && file && `${SNAPSHOT_STORAGE_ROOT}/${id}/${file}`;
}

const getVersionFolder = (version: string) => `versions/${toSafeSnapshotVersion(version)}`;

function getChunkFile(index: number): string {
  const isPlace = Number.isInteger(index) && index >= 0;
  return isPlace ? `chunks/products-${String(index).padStart(3, "0")}.json` : "";
}

export const getCatalogJsonPath = (catalogId: string) => getPath(catalogId, "catalog.json");
export const getManifestPath = (catalogId: string) => getPath(catalogId, "manifest.json");
export const getChunkPath = (catalogId: string, index: number) => getPath(catalogId, getChunkFile(index));

export const getVersionJsonPath = (catalogId: string, version: string) =>
  getPath(catalogId, `${getVersionFolder(version)}.json`);
export const getVersionManifestPath = (catalogId: string, version: string) =>
  getPath(catalogId, `${getVersionFolder(version)}/manifest.json`);

export function getVersionChunkPath(catalogId: string, version: string, index: number): string {
  const file = getChunkFile(index);
  return getPath(catalogId, file && `${getVersionFolder(version)}/${file}`);
}

export interface SnapshotAddressOptions {
  /** Under which address the files are read: the cloud's own unless told otherwise. */
  basePath?: string;
  /** Makes a relative address a whole one. */
  origin?: string;
}

export const getCatalogJsonUrl = (catalogId: string, options?: SnapshotAddressOptions) =>
  getUrl(getCatalogJsonPath(catalogId), options);
export const getManifestUrl = (catalogId: string, options?: SnapshotAddressOptions) =>
  getUrl(getManifestPath(catalogId), options);
export const getChunkUrl = (catalogId: string, index: number, options?: SnapshotAddressOptions) =>
  getUrl(getChunkPath(catalogId, index), options);
export const getVersionJsonUrl = (catalogId: string, version: string) => getUrl(getVersionJsonPath(catalogId, version));
export const getVersionManifestUrl = (catalogId: string, version: string) =>
  getUrl(getVersionManifestPath(catalogId, version));
export const getVersionChunkUrl = (
  catalogId: string,
  version: string,
  index: number,
  options?: SnapshotAddressOptions,
) => getUrl(getVersionChunkPath(catalogId, version, index), options);

/** The manifest also lies in the folder of the store's short name. Its chunks don't. */
export function getCurrentChunkUrl(
  { catalogId }: { catalogId: string },
  { index, publicUrl }: { index: number; publicUrl?: string },
  address: SnapshotAddressOptions,
): string {
  const isProxy = address.basePath === SNAPSHOT_PROXY_BASE_PATH;
  return (!isProxy && publicUrl) || getChunkUrl(catalogId, index, address);
}

function getUrl(path: string, { basePath = storageDownloadBase, origin = "" }: SnapshotAddressOptions = {}): string {
  if (!path) return "";
  if (isStorageDownloadBase(basePath)) return buildStorageDownloadUrl(path, { basePath });
  const address = removeLastSlashes(basePath) + path.slice(SNAPSHOT_STORAGE_ROOT.length);
  return origin ? (parseAddress(address, origin)?.href ?? "") : address;
}

/** On a laptop the cloud's files are at the local backend, over plain HTTP. */
export function isStorageDownloadBase(base: string): boolean {
  const [, server = ""] = /^(.+)\/v0\/b\/[^/]+\/o\/?$/i.exec(base.trim()) ?? [];
  return server.toLowerCase() === fileAddress;
}

/** The path is escaped as a whole, also where it holds an escaped id: the cloud's name for the file is the path as it is. */
export function buildStorageDownloadUrl(path: string, { basePath = storageDownloadBase } = {}): string {
  if (!path || !isStorageDownloadBase(basePath)) return "";
  return `${removeLastSlashes(basePath)}/${encodeURIComponent(path)}?alt=media`;
}

const removeLastSlashes = (base: string) => base.trim().replace(/\/+$/, "");

/** Where buyers' pages read: none on other hosts than a store's own, for the cloud's own address. */
export function getDefaultSnapshotBasePath(): string | undefined {
  const isStoreHost = parseStoreSubdomainHost(globalThis.location?.hostname ?? "") !== null;
  return isStoreHost ? SNAPSHOT_PROXY_BASE_PATH : undefined;
}

export function serializeSnapshotJson(record: object): string {
  return JSON.stringify(record);
}

/** How long a snapshot's text is, in bytes unless told otherwise. It is measured product by product. */
export function* measureSnapshot(snapshot: object, measure = getUtf8ByteLength): SlicedWork<number> {
  const products = "products" in snapshot ? asArray(snapshot.products) : [];
  const sizes = yield* mapInSlices(products, (product) => measure(JSON.stringify(product ?? null)));
  const commas = Math.max(0, products.length - 1);
  const emptySize = measure(serializeSnapshotJson({ ...snapshot, products: [] }));
  return sizes.reduce((total, size) => total + size, emptySize + commas);
}

export function getSnapshotCacheControl(kind: SnapshotFileKind): string {
  return kind.startsWith("version") ? SNAPSHOT_VERSION_CACHE_CONTROL : SNAPSHOT_CURRENT_CACHE_CONTROL;
}

const STORAGE_PATH =
  /^catalog-snapshots\/[\w.~%-]+\/(catalog\.json|versions\/[\w.~-]+\.json|(versions\/[\w.~-]+\/)?(manifest|chunks\/products-\d{3})\.json)$/;

export function isSnapshotStoragePath(path: string): boolean {
  return STORAGE_PATH.test(path);
}

import { getUtf8ByteLength } from "../../core/rules/recordSize";
import { asArray, removeAccents, toText } from "../../core/rules/text";
import { mapInSlices, type SlicedWork } from "../../core/runtime/slices";
import { fileAddress, storageDownloadBase } from "../../core/settings/backendSettings";
import { parseAddress, parseStoreSubdomainHost } from "../../core/settings/storeAddresses";

/**
 * The files of a published catalog. Each catalog has its own folder in the cloud:
 *
 *   catalog.json                              the whole catalog, or, if that is too large,
 *   manifest.json, chunks/products-000.json   everything except the products, and these in numbered chunks
 *   versions/<version>.json                   the files of each publication, which are never replaced,
 *   versions/<version>/manifest.json, …       in the same two forms
 */
const SNAPSHOT_STORAGE_ROOT = "catalog-snapshots";

/** The path under which a store's own host serves these files. */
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

/** The form of a published catalog: one file, or a manifest with chunks. */
export type SnapshotSourceType = "catalog-json" | "manifest";

export const SNAPSHOT_CONTENT_TYPE = "application/json";
/** Each publication replaces the current files, and buyers should see the change within minutes. */
export const SNAPSHOT_CURRENT_CACHE_CONTROL = "public, max-age=60, stale-while-revalidate=300";
export const SNAPSHOT_VERSION_CACHE_CONTROL = "public, max-age=31536000, immutable";

/** The size that each file has to stay below. */
export const SNAPSHOT_FILE_LIMIT_BYTES = 1_048_576;
export const SNAPSHOT_CHUNK_TARGET_BYTES = 450_000;
export const SNAPSHOT_SIZE_WARNING_CHARS = 500_000;

/** Turns a version into a file name. Characters such as the colons in 12:34:56.789 are replaced. */
export function toSafeSnapshotVersion(version: unknown): string {
  const name = removeAccents(toText(version).trim())
    .replace(/[^\w~]+/g, "-")
    .replace(/^-|-$/g, "");
  return name.slice(0, 180) || "snapshot";
}

/** Returns the path of a file. Empty without a catalog's id, as are the addresses that are made from it. */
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
  /** The address from which the files are read. The default is the cloud's own. */
  basePath?: string;
  /** The origin that makes a relative address absolute. */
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

/**
 * Returns the address of a current chunk. It is always in the folder of the catalog's id. Only the manifest is also in
 * the folder of the store's short name.
 */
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

/** Checks for the address of the cloud's files. During development, the local backend serves them over plain HTTP. */
export function isStorageDownloadBase(base: string): boolean {
  const [, server = ""] = /^(.+)\/v0\/b\/[^/]+\/o\/?$/i.exec(base.trim()) ?? [];
  return server.toLowerCase() === fileAddress;
}

/**
 * Returns the address to download a file. The whole path is escaped, even if it already contains an escaped id, because
 * the path as it stands is the file's name in the cloud.
 */
export function buildStorageDownloadUrl(path: string, { basePath = storageDownloadBase } = {}): string {
  if (!path || !isStorageDownloadBase(basePath)) return "";
  return `${removeLastSlashes(basePath)}/${encodeURIComponent(path)}?alt=media`;
}

const removeLastSlashes = (base: string) => base.trim().replace(/\/+$/, "");

/**
 * Returns where buyers' pages read the files on a store's own host. Undefined on other hosts, which use the cloud's
 * address.
 */
export function getDefaultSnapshotBasePath(): string | undefined {
  const isStoreHost = parseStoreSubdomainHost(globalThis.location?.hostname ?? "") !== null;
  return isStoreHost ? SNAPSHOT_PROXY_BASE_PATH : undefined;
}

export function serializeSnapshotJson(record: object): string {
  return JSON.stringify(record);
}

/** Measures a snapshot's text, in bytes by default. It goes product by product, so that the work can be interrupted. */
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

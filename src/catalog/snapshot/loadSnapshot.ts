import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { finishInSlices } from "../../core/runtime/slices";
import {
  type FailedSnapshotFile,
  type FetchedSnapshotFile,
  fetchSnapshotJson,
  type SnapshotRequestOptions,
} from "./fetchSnapshotJson";
import { takeFirstProducts } from "./firstProducts";
import {
  assembleSnapshotFromChunks,
  isSnapshotManifest,
  type PublicCatalogSnapshotManifest,
  type SnapshotChunkDescriptor,
} from "./snapshotChunks";
import {
  getCatalogJsonUrl,
  getCurrentChunkUrl,
  getDefaultSnapshotBasePath,
  getManifestUrl,
  getVersionChunkUrl,
  SNAPSHOT_PROXY_BASE_PATH,
  type SnapshotAddressOptions,
  type SnapshotSourceType,
} from "./snapshotFiles";
import type { PublicCatalogSnapshot } from "./snapshotRecord";
import { type StorefrontCatalog, toStorefrontCatalog } from "./storefrontCatalog";
import { validatePublicCatalogSnapshot, validateSnapshotInSlices } from "./validation/validateSnapshot";
import { isBlockingIssue, type SnapshotValidationIssue } from "./validation/validationIssues";

export interface SnapshotLoadOptions extends SnapshotRequestOptions, SnapshotAddressOptions {
  /** The form that is tried first. The other one is tried if it fails. */
  preferredSource?: unknown;
  /** Receives the first products of a large catalog before the others are read. Returns whether they are shown. */
  onFirstProducts?: (catalog: StorefrontCatalog) => boolean;
}

interface LoadedSnapshot {
  ok: true;
  status: "loaded";
  loadedFrom: "snapshot";
  snapshot: PublicCatalogSnapshot;
  /** The problems that were found. None of them prevents showing the catalog. */
  issues: SnapshotValidationIssue[];
  url: string;
  sourceType: SnapshotSourceType;
  manifest?: PublicCatalogSnapshotManifest;
  chunks?: unknown[];
  /** The reason why the other form, which was tried first, failed. */
  manifestFallbackReason?: string;
  catalogJsonFallbackReason?: string;
  manifestUrl?: string;
  catalogJsonUrl?: string;
}

/** A failed load. Buyers' pages then use what else they have: their own copy, or the database. */
export interface FailedSnapshotLoad {
  ok: false;
  status: FailedSnapshotFile["status"] | SnapshotFailure | "disabled";
  loadedFrom: "legacy";
  fallbackReason: FailedSnapshotFile["status"] | SnapshotFailure | "snapshots-disabled";
  url: string;
  error?: string;
  httpStatus?: number;
  issues?: SnapshotValidationIssue[];
  /** The manifest to which the failed chunk belongs. */
  manifestUrl?: string;
}

type SnapshotFailure = "manifest-missing" | "invalid-manifest" | "chunk-missing" | "invalid-snapshot";

type SnapshotLoad = LoadedSnapshot | FailedSnapshotLoad;
export type CatalogLoad = (LoadedSnapshot & { catalog: StorefrontCatalog; source: "snapshot" }) | FailedSnapshotLoad;

/**
 * Loads what a store has published, in the form for buyers' pages. It never throws: without a catalog, the result says
 * why.
 */
export async function loadPublicCatalogSnapshot(
  catalogId: string,
  options: SnapshotLoadOptions = {},
): Promise<CatalogLoad> {
  try {
    const load = await fetchPublicCatalogSnapshot(catalogId, options);
    return load.ok ? { ...load, catalog: toStorefrontCatalog(load.snapshot), source: "snapshot" } : load;
  } catch (error) {
    // A damaged file can pass the checks and fail here. Without this result, buyers would wait forever.
    return fail("invalid-snapshot", { url: "", error: toText(error instanceof Error ? error.message : error) });
  }
}

const DISABLED: FailedSnapshotLoad = {
  ok: false,
  status: "disabled",
  loadedFrom: "legacy",
  fallbackReason: "snapshots-disabled",
  url: "",
};

export async function fetchPublicCatalogSnapshot(
  catalogId: string,
  options: SnapshotLoadOptions = {},
): Promise<SnapshotLoad> {
  if (!catalogId.trim() || typeof (options.fetch ?? globalThis.fetch) !== "function") return DISABLED;
  const isManifestFirst = normalizeSnapshotSourceType(options.preferredSource) === "manifest";
  const sources = [loadSnapshotFromCatalogJson, loadSnapshotFromManifest] as const;
  const [loadFirst, loadSecond] = isManifestFirst ? ([sources[1], sources[0]] as const) : sources;
  const first = await loadFirst(catalogId, options);
  if (first.ok) return first;
  const second = await loadSecond(catalogId, options);
  if (second.ok) {
    return isManifestFirst
      ? { ...second, manifestFallbackReason: first.fallbackReason, manifestUrl: first.url }
      : { ...second, catalogJsonFallbackReason: first.fallbackReason, catalogJsonUrl: first.url };
  }
  const [catalogJson, manifest] = isManifestFirst ? [second, first] : [first, second];
  return manifest.fallbackReason === "manifest-missing" ? catalogJson : manifest;
}

async function loadSnapshotFromCatalogJson(catalogId: string, options: SnapshotLoadOptions): Promise<SnapshotLoad> {
  const file = await fetchSnapshotJson(getCatalogJsonUrl(catalogId, getAddressOptions(options)), options);
  if (!file.ok) return reportFailure(file);
  const snapshot = file.json as PublicCatalogSnapshot;
  const isShown = await showFirstProducts(snapshot, options);
  return checkSnapshot(snapshot, { url: file.url, sourceType: "catalog-json" }, isShown);
}

async function loadSnapshotFromManifest(catalogId: string, options: SnapshotLoadOptions): Promise<SnapshotLoad> {
  const file = await fetchSnapshotJson(getManifestUrl(catalogId, getAddressOptions(options)), options);
  if (!file.ok) return reportFailure(file, "manifest-missing");
  const { json: manifest, url } = file;
  if (!isSnapshotManifest(manifest)) return fail("invalid-manifest", { url });
  const { files, isShown } = await fetchChunks(manifest, options);
  const failed = files.find((chunk) => !chunk.ok);
  if (failed && !failed.ok) return { ...reportFailure(failed, "chunk-missing"), manifestUrl: url };
  const chunks = files.map((chunk) => (chunk.ok ? chunk.json : undefined));
  const snapshot = assembleSnapshotFromChunks(manifest, chunks);
  const load = await checkSnapshot(snapshot, { url, sourceType: "manifest" }, isShown);
  return load.ok ? { ...load, manifest, chunks } : load;
}

/** Loads the chunks. The first products can be shown before the others have arrived. */
async function fetchChunks(manifest: PublicCatalogSnapshotManifest, options: SnapshotLoadOptions) {
  const { chunks } = manifest;
  const fetchAll = (wanted: SnapshotChunkDescriptor[]) =>
    Promise.all(wanted.map((chunk) => fetchChunk(manifest, chunk, options)));
  const begun = options.onFirstProducts ? await fetchAll(chunks.slice(0, 1)) : [];
  const [first] = begun;
  const isShown =
    first?.ok === true &&
    (await showFirstProducts(assembleSnapshotFromChunks(manifest, [first.json]), options, chunks.length > 1));
  return { files: [...begun, ...(await fetchAll(chunks.slice(begun.length)))], isShown };
}

/**
 * Loads one chunk. Current chunks are replaced one by one, and browsers cache them for minutes. If a chunk belongs to
 * another publication than the manifest, products could appear twice or be missing. Then the chunk's versioned file is
 * loaded, which is never replaced.
 */
async function fetchChunk(
  manifest: PublicCatalogSnapshotManifest,
  { index, publicUrl, versionPublicUrl, snapshotVersion = manifest.snapshotVersion }: SnapshotChunkDescriptor,
  options: SnapshotLoadOptions,
): Promise<FetchedSnapshotFile> {
  const address = getAddressOptions(options);
  const { catalogId } = manifest;
  const isProxy = address.basePath === SNAPSHOT_PROXY_BASE_PATH;
  const current = await fetchSnapshotJson(getCurrentChunkUrl(manifest, { index, publicUrl }, address), options);
  if (!current.ok || toFields(current.json).snapshotVersion === snapshotVersion) return current;
  const versionUrl = (!isProxy && versionPublicUrl) || getVersionChunkUrl(catalogId, snapshotVersion, index, address);
  return fetchSnapshotJson(versionUrl, options);
}

const getAddressOptions = ({ basePath = getDefaultSnapshotBasePath(), origin }: SnapshotLoadOptions) => ({
  basePath,
  origin,
});

/** Shows the first products, and resolves when they are drawn. Returns false if they aren't shown separately. */
async function showFirstProducts(
  snapshot: PublicCatalogSnapshot,
  { onFirstProducts }: SnapshotLoadOptions,
  hasMore = false,
): Promise<boolean> {
  const first = onFirstProducts && takeFirstProducts(snapshot, hasMore);
  if (!first || validatePublicCatalogSnapshot(first, LOADED).some(isBlockingIssue)) return false;
  if (!onFirstProducts({ ...toStorefrontCatalog(first), hasMore: true })) return false;
  // Reading the other products now would delay drawing these.
  await waitForIdlePage({ limitMs: 1_500, fallbackMs: 250 });
  return true;
}

async function checkSnapshot(
  snapshot: PublicCatalogSnapshot,
  source: Pick<LoadedSnapshot, "url" | "sourceType">,
  isShown: boolean,
): Promise<SnapshotLoad> {
  const issues = isShown
    ? await finishInSlices(validateSnapshotInSlices(snapshot, LOADED))
    : validatePublicCatalogSnapshot(snapshot, LOADED);
  if (issues.some(isBlockingIssue)) return fail("invalid-snapshot", { url: source.url, issues });
  return { ok: true, status: "loaded", loadedFrom: "snapshot", snapshot, issues, ...source };
}

const LOADED = { strict: false };

function reportFailure({ status, ...file }: FailedSnapshotFile, missing?: SnapshotFailure): FailedSnapshotLoad {
  const { url, error, httpStatus } = file;
  return fail(status === "missing" ? (missing ?? status) : status, { url, error, httpStatus });
}

function fail(
  reason: FailedSnapshotFile["status"] | SnapshotFailure,
  details: Pick<FailedSnapshotLoad, "url" | "error" | "httpStatus" | "issues">,
): FailedSnapshotLoad {
  return { ok: false, status: reason, loadedFrom: "legacy", fallbackReason: reason, ...details };
}

function normalizeSnapshotSourceType(type: unknown): SnapshotSourceType {
  return type === "manifest" ? type : "catalog-json";
}

/** Reads the form from the index document of a catalog, or from a catalog that is stored on the device. */
export function getSnapshotSourceType(record: unknown): SnapshotSourceType {
  const { snapshotSourceType, chunkCount, manifestPath, manifestUrl } = toFields(record);
  if (snapshotSourceType === "manifest" || snapshotSourceType === "catalog-json") return snapshotSourceType;
  const hasManifest = Number(chunkCount) > 0 || toText(manifestPath) || toText(manifestUrl);
  return hasManifest ? "manifest" : "catalog-json";
}

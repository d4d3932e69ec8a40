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
  /** Tried first; the other one comes second. */
  preferredSource?: unknown;
  /** Has a large catalog's first products before the others are read, and says whether they are shown. */
  onFirstProducts?: (catalog: StorefrontCatalog) => boolean;
}

interface LoadedSnapshot {
  ok: true;
  status: "loaded";
  loadedFrom: "snapshot";
  snapshot: PublicCatalogSnapshot;
  /** None that keeps it from being shown. */
  issues: SnapshotValidationIssue[];
  url: string;
  sourceType: SnapshotSourceType;
  manifest?: PublicCatalogSnapshotManifest;
  chunks?: unknown[];
  /** What was tried before, in vain. */
  manifestFallbackReason?: string;
  catalogJsonFallbackReason?: string;
  manifestUrl?: string;
  catalogJsonUrl?: string;
}

/** Buyers' pages go on with what else they have: their own copy, or the database. */
export interface FailedSnapshotLoad {
  ok: false;
  status: FailedSnapshotFile["status"] | SnapshotFailure | "disabled";
  loadedFrom: "legacy";
  fallbackReason: FailedSnapshotFile["status"] | SnapshotFailure | "snapshots-disabled";
  url: string;
  error?: string;
  httpStatus?: number;
  issues?: SnapshotValidationIssue[];
  /** Of the chunk that couldn't be had. */
  manifestUrl?: string;
}

type SnapshotFailure = "manifest-missing" | "invalid-manifest" | "chunk-missing" | "invalid-snapshot";

type SnapshotLoad = LoadedSnapshot | FailedSnapshotLoad;
export type CatalogLoad = (LoadedSnapshot & { catalog: StorefrontCatalog; source: "snapshot" }) | FailedSnapshotLoad;

/** What a store published, as its buyers see it. Never fails: without a catalog it says why. */
export async function loadPublicCatalogSnapshot(
  catalogId: string,
  options: SnapshotLoadOptions = {},
): Promise<CatalogLoad> {
  try {
    const load = await fetchPublicCatalogSnapshot(catalogId, options);
    return load.ok ? { ...load, catalog: toStorefrontCatalog(load.snapshot), source: "snapshot" } : load;
  } catch (error) {
    // A damaged file that the checks let through: buyers would wait for it for ever.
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

/** The first products can be seen before the others are there. */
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
 * Current chunks are replaced one by one, and browsers keep them for minutes. One of another publication than the
 * manifest's would bring products twice, or none: then the file is read that is never replaced.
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

/** Ends when they are drawn. False where the whole catalog is shown just as soon. */
async function showFirstProducts(
  snapshot: PublicCatalogSnapshot,
  { onFirstProducts }: SnapshotLoadOptions,
  hasMore = false,
): Promise<boolean> {
  const first = onFirstProducts && takeFirstProducts(snapshot, hasMore);
  if (!first || validatePublicCatalogSnapshot(first, LOADED).some(isBlockingIssue)) return false;
  if (!onFirstProducts({ ...toStorefrontCatalog(first), hasMore: true })) return false;
  // To read the other products would keep the page from drawing these.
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

/** Of the document that says where a catalog is, or of a catalog that the device keeps. */
export function getSnapshotSourceType(record: unknown): SnapshotSourceType {
  const { snapshotSourceType, chunkCount, manifestPath, manifestUrl } = toFields(record);
  if (snapshotSourceType === "manifest" || snapshotSourceType === "catalog-json") return snapshotSourceType;
  const hasManifest = Number(chunkCount) > 0 || toText(manifestPath) || toText(manifestUrl);
  return hasManifest ? "manifest" : "catalog-json";
}

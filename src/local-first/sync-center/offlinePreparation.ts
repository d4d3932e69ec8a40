import { fetchFileList } from "../../core/offlineWorker/builds";
import { findStored, isMissingFile } from "../../core/offlineWorker/storedFiles";
import { withTimeout } from "../../core/runtime/timeLimits";
import { BUILD_ID } from "../../core/settings/buildInfo";
import { checkStoragePersistence, type StorageHealth } from "../storagePersistence";
import {
  countAddresses,
  type LocalDatabaseStatus,
  type OfflineWorkerStatus,
  probeCachedAddresses,
  probeLocalDatabase,
  probeOfflineWorker,
  toSameOriginPath,
} from "./offlineProbes";

/** The offline worker empties it with each new build, so that one preparation serves one build. */
const OFFLINE_PREP_CACHE_NAME = "quorvi-offline-prep-v1";

/** What a day without a network begins with. */
const OFFLINE_CRITICAL_ROUTES: readonly string[] = Object.freeze([
  "/",
  "/index.html",
  "/manifest.webmanifest",
  "/sw.js",
  "/favicon.ico",
  "/pwa-icon-192-v10.png",
  "/pwa-icon-512-v10.png",
  "/pwa-icon-maskable-192-v10.png",
  "/pwa-icon-maskable-512-v10.png",
  "/apple-touch-icon-v10.png",
  "/data/municipios-dane.json",
]);

const ENOUGH_ROUTES = 3;
/** On a line that hangs, the next file has its turn. */
const FILE_LIMIT_MS = 20_000;

interface DeviceState {
  storeId: string;
  serviceWorker: OfflineWorkerStatus;
  indexedDb: LocalDatabaseStatus;
  storage: StorageHealth;
  criticalRoutes: ReturnType<typeof countAddresses>;
  /** The application opens here without a network. */
  appShellReady: boolean;
}

export interface OfflineReadinessCheck extends DeviceState {
  checkedAt: string;
  hasBootState: boolean;
}

export interface OfflinePreparationResult extends DeviceState {
  preparedAt: string;
  /** The store and its profile are known here. */
  dataReady: boolean;
  cachedUrls: readonly string[];
  failedUrls: readonly string[];
}

interface CheckRequest {
  storeId: string;
  /** The device knows the store and the profile. */
  hasBootState: boolean;
}

/** Tells what is ready, and changes nothing. */
export async function checkOfflineReadiness({ storeId, hasBootState }: CheckRequest): Promise<OfflineReadinessCheck> {
  const paths = await listNeededFiles();
  const [serviceWorker, indexedDb, storage, criticalRoutes] = await Promise.all([
    probeOfflineWorker(),
    probeLocalDatabase(),
    checkStoragePersistence(),
    probeCachedAddresses(paths),
  ]);
  const opensAlone = serviceWorker.ready || hasEnough(criticalRoutes.cached, paths);
  return {
    checkedAt: new Date().toISOString(),
    storeId,
    hasBootState,
    serviceWorker,
    indexedDb,
    storage,
    criticalRoutes,
    appShellReady: indexedDb.ready && opensAlone,
  };
}

interface PreparationRequest extends CheckRequest {
  requestPersistence?: boolean;
}

/** Tells the same after fetching the files that are missing and asking the browser to keep the device's data. */
export async function prepareOfflineUse({
  storeId,
  hasBootState,
  requestPersistence = true,
}: PreparationRequest): Promise<OfflinePreparationResult> {
  const paths = await listNeededFiles();
  const [serviceWorker, indexedDb, storage, { cached, failed }] = await Promise.all([
    probeOfflineWorker(),
    probeLocalDatabase(),
    checkStoragePersistence({ requestPersistence }),
    cacheOfflineAssets(paths),
  ]);
  return {
    preparedAt: new Date().toISOString(),
    storeId,
    dataReady: hasBootState,
    serviceWorker,
    indexedDb,
    storage,
    criticalRoutes: countAddresses(paths, cached),
    // The files themselves have to be here: a worker that is ready may still lack some.
    appShellReady: indexedDb.ready && hasEnough(cached, paths),
    cachedUrls: cached,
    failedUrls: failed,
  };
}

const hasEnough = (cached: readonly string[], paths: readonly string[]) =>
  cached.length >= Math.min(ENOUGH_ROUTES, paths.length);

const listNeededFiles = async () =>
  unique([...OFFLINE_CRITICAL_ROUTES, ...collectPageAssetUrls(), ...(await listBuildFiles())]);

/** On a day without a network people also open pages that nobody has opened here before. */
async function listBuildFiles(): Promise<string[]> {
  const reading = withTimeout(fetchFileList(BUILD_ID), FILE_LIMIT_MS);
  const files = await reading.catch(() => ({ firstScreens: [], otherScreens: [] }));
  return [...files.firstScreens, ...files.otherScreens];
}

/** The scripts and styles that the open page is made of. */
function collectPageAssetUrls(): string[] {
  if (typeof document === "undefined") return [];
  const named = document.querySelectorAll("script[src], link[rel~=stylesheet][href], link[rel~=modulepreload][href]");
  const inPage = [...named].map((element) => element.getAttribute("src") ?? element.getAttribute("href") ?? "");
  const loaded = (globalThis.performance?.getEntriesByType?.("resource") ?? [])
    .map(({ name }) => toSameOriginPath(name))
    .filter((path) => /^\/assets\/[^?]*\.(m?js|css)(\?|$)/.test(path));
  return unique([...inPage.map(toSameOriginPath), ...loaded]);
}

export async function cacheOfflineAssets(addresses: readonly string[]) {
  const paths = unique(addresses);
  if (!("caches" in globalThis) || typeof fetch !== "function") {
    return { supported: false, cached: [], failed: paths };
  }
  const cached: string[] = [];
  const cache = await caches.open(OFFLINE_PREP_CACHE_NAME).catch(() => null);
  // One after another: at the counter the line is needed for other things.
  for (const path of paths) if (cache && (await isKept(cache, path))) cached.push(path);
  return { supported: true, cached, failed: paths.filter((path) => !cached.includes(path)) };
}

async function isKept(cache: Cache, path: string): Promise<boolean> {
  // Files under /assets/ are named after their content, so one that the offline worker has stored needn't be fetched
  // again.
  if (path.startsWith("/assets/") && (await findStored(path))) return true;
  try {
    const response = await fetch(path, { cache: "reload", signal: AbortSignal.timeout(FILE_LIMIT_MS) });
    if (response.status >= 400 || isMissingFile(path, response)) return false;
    await cache.put(path, response);
    return true;
  } catch {
    return (await cache.match(path).catch(() => undefined)) !== undefined;
  }
}

const unique = (paths: readonly string[]) => [...new Set(paths.filter(Boolean))];

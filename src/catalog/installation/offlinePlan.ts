/*
 * Works out which addresses a device needs to open a catalog without a network, and hands them to
 * the service worker. The plan is computed from the catalog and the page's location alone, while
 * the request adds what only the running page knows: whether it is installed, the storage limit,
 * and the scripts and styles in use. Photos are part of the plan only for an installed catalog. A
 * failure to reach the worker comes back as a reason in the answer, next to the plan.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, sanitizePlainText } from "../../core/rules/text";
import { type CatalogOfflineRequest, PREPARE_PUBLIC_CATALOG } from "../../core/runtime/workerMessages";
import { parseStoreSubdomainHost } from "../../core/settings/storeAddresses";
import { isStandalone } from "../../core/startup/entryRoute";
import { type CatalogOfflineStorageLimit, resolveCatalogOfflineStorageLimit } from "../offlineStorageLimit";
import { FALLBACK_ICON, SUBDOMAIN_MANIFEST, slugifyManifestKey } from "./catalogManifest";
import { collectCatalogMediaUrls } from "./catalogMedia";

/** The files that a device has to store to open a catalog without a network. */
type CatalogOfflinePlan = Pick<
  CatalogOfflineRequest,
  "catalogKey" | "snapshotVersion" | "routeUrls" | "snapshotUrls" | "mediaUrls" | "requiredMediaUrls"
>;

/**
 * The location can be passed in, so that a plan can be made for a host other than the page's.
 */
interface PlanInput {
  catalog: Fields;
  routePath?: string;
  includeMedia?: boolean;
  location?: Pick<Location, "hostname" | "origin" | "pathname">;
}

export function buildCatalogOfflinePlan({
  catalog,
  routePath = "",
  includeMedia = true,
  location = window.location,
}: PlanInput): CatalogOfflinePlan {
  const { origin, hostname, pathname } = location;
  // Empty on a host that isn't a store's own. The extra routes and the snapshots below depend on
  // it.
  const publicSlug = parseStoreSubdomainHost(hostname)?.publicSlug ?? "";
  const catalogId = sanitizePlainText(firstText(catalog.id, catalog.catalogId), 180);
  // An empty routePath counts as not given, so the page's own path is used.
  const routes = [routePath || pathname || "/", ...(publicSlug ? ["/", SUBDOMAIN_MANIFEST, FALLBACK_ICON] : [])];
  // Only a store's own host serves these files. On other hosts, the page reads its catalog from the cloud.
  const keys = publicSlug ? [publicSlug, catalogId].filter(Boolean) : [];
  // Each key gives two files, so a store with both a slug and an id gets four addresses.
  const snapshots = keys.flatMap((key) =>
    ["catalog.json", "manifest.json"].map((file) => `/__quorvi/catalog-snapshots/${encodeURIComponent(key)}/${file}`),
  );
  // Duplicates are removed after the addresses are complete, so "/" and the origin followed by "/"
  // count as one. The first occurrence keeps its place.
  const locate = (paths: string[]) => [...new Set(paths.map((path) => new URL(path, origin).href))];
  return {
    catalogKey: slugifyManifestKey(firstText(catalogId, publicSlug, catalog.storeName, "catalogo")),
    snapshotVersion: sanitizePlainText(firstText(catalog.snapshotVersion, catalog.generatedAt), 180),
    routeUrls: locate(routes),
    snapshotUrls: locate(snapshots),
    ...(includeMedia ? collectCatalogMediaUrls(catalog, origin) : { mediaUrls: [], requiredMediaUrls: [] }),
  };
}

/** Lists the scripts and styles that this page uses. */
function collectAppShellAssetUrls(): string[] {
  const elements = document.querySelectorAll<HTMLScriptElement | HTMLLinkElement>(
    'script[src], link[rel="stylesheet"]',
  );
  // The properties give complete addresses even where the attribute is relative, which the
  // comparison with the origin below needs.
  const named = [...elements].map((element) => ("src" in element ? element.src : element.href));
  // Parts that were loaded on demand may have no element in the page, but the browser has recorded
  // them.
  const loaded = performance.getEntriesByType("resource").map(({ name }) => name);
  return [...new Set([...named, ...loaded])].filter((address) => address.startsWith(`${location.origin}/assets/`));
}

interface PreparationAnswer extends Partial<CatalogOfflinePlan> {
  queued: boolean;
  /** The reason if it wasn't queued. The page then tries again on its next occasion. */
  reason?: "service-worker-unavailable" | "service-worker-inactive" | "service-worker-error";
  cacheProfile?: CatalogOfflineRequest["cacheProfile"];
  offlineStorageSettings?: CatalogOfflineStorageLimit;
}

/** Asks the service worker to store the catalog, including its photos if it is installed. It never throws. */
export async function requestCatalogOfflinePreparation({
  catalog: shown,
  routePath,
}: {
  catalog: object | null;
  routePath?: string;
}): Promise<PreparationAnswer> {
  // Here the answer has no plan, unlike the other two failures.
  if (!shown || !navigator.serviceWorker) return { queued: false, reason: "service-worker-unavailable" };
  const catalog = toFields(shown);
  const cacheProfile = isStandalone() ? "installed" : "browser";
  const plan = buildCatalogOfflinePlan({ catalog, routePath, includeMedia: cacheProfile === "installed" });
  const offlineStorageSettings = resolveCatalogOfflineStorageLimit(catalog);
  const answer = { cacheProfile, offlineStorageSettings, ...plan } as const;
  try {
    const { active } = await navigator.serviceWorker.ready;
    // A page that was loaded before the worker took control has no controller, so the active
    // worker gets the message.
    const worker = navigator.serviceWorker.controller ?? active;
    if (!worker) return { queued: false, reason: "service-worker-inactive", ...answer };
    worker.postMessage({
      type: PREPARE_PUBLIC_CATALOG,
      cacheProfile,
      ...plan,
      shellUrls: collectAppShellAssetUrls(),
      offlineMediaLimitBytes: offlineStorageSettings.limitBytes,
      offlineMediaUnlimited: offlineStorageSettings.unlimited,
    } satisfies CatalogOfflineRequest);
    // Queued means that the message was posted. Nothing here waits until the worker has stored the
    // files.
    return { queued: true, ...answer };
  } catch {
    return { queued: false, reason: "service-worker-error", ...answer };
  }
}

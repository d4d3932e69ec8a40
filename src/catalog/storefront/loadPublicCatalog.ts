import { callPublicFunction } from "../../core/backend/publicRequests";
import type { Fields } from "../../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { asArray, toText } from "../../core/rules/text";
import { applyMenuAvailabilitySnapshot, type MenuAvailability } from "../../goods/menu/menuAvailability";
import { resolveCatalogModes } from "../catalogModes";
import { hasOpenCatalogRouteState, isWholesaleAddress, readCatalogRouteState } from "../catalogRouteState";
import { type CachedCatalog, saveFastPublicCatalogCache, scheduleFastCatalogCacheWrites } from "../publicCatalogCache";
import { type CatalogIdResolution, resolvePublicCatalogId } from "../resolveCatalogId";
import { BUYERS_SILENCE_LIMIT_MS } from "../snapshot/fetchSnapshotJson";
import {
  type CatalogLoad,
  type FailedSnapshotLoad,
  getSnapshotSourceType,
  loadPublicCatalogSnapshot,
  type SnapshotLoadOptions,
} from "../snapshot/loadSnapshot";
import { startCatalogLoadLog } from "../snapshot/snapshotLoadRecord";
import type { PublicCatalogSnapshot, SnapshotStore } from "../snapshot/snapshotRecord";
import { type StorefrontCatalog, toStorefrontCatalog } from "../snapshot/storefrontCatalog";
import { readKeptCart } from "./cart/keptCart";
import { type CatalogLiveCheckoutSettings, readLiveCheckoutSettings } from "./liveCheckoutSettings";

/** What a buyer's page knows about the catalog at its address. */
export interface CatalogView {
  /** The catalog's present id. Until that is known, the one in the address. */
  catalogId: string;
  /** The catalog. One that was closed has no products, and its status is "blocked". */
  catalog: StorefrontCatalog | null;
  /** True while nothing can be shown yet. */
  isLoading: boolean;
  /**
   * The reason why there is nothing to show: no store has this address, or its catalog couldn't be loaded this time.
   */
  failure: "" | "missing" | "unreachable";
  checkoutSettings: CatalogLiveCheckoutSettings | null;
  /**
   * True once the cloud has confirmed that there is nothing newer. Then a product that isn't in the catalog is gone.
   * Until then the page asks again.
   */
  isCurrent: boolean;
}

/**
 * Loads the catalog for a buyer's page, and yields each step as soon as it is known:
 *
 *   the device's copy, if there is one             is already shown
 *   otherwise the file of the address's own name   is requested together with the index document
 *   the index document                             closes a blocked catalog, and names the newest publication
 *   the files that the document names              are loaded if the page has another publication
 *   what a restaurant's kitchen still has          marks what sold out since the menu was published, or is there again
 *
 * The document holds no products: without any file the page can only offer to try again.
 */
export async function* loadPublicCatalog(
  routeId: string,
  shown: CachedCatalog | null,
): AsyncGenerator<Partial<CatalogView>, void> {
  const wasBlocked = shown !== null && isCatalogBlocked(shown.catalog);
  const copy = wasBlocked ? null : shown;
  const log = startCatalogLoadLog();
  const finding = resolvePublicCatalogId(routeId);
  const { opening, beginning } = shown ? {} : openFiles(routeId);
  if (copy) log("snapshot", copy.catalog, copy.isStale ? "fast-cache-stale" : "fast-cache");
  const early = beginning && (await Promise.race([beginning, finding.then(() => undefined)]));
  if (early) yield show(early);

  const found = await finding;
  const { catalogId, indexDoc } = found;
  const isAnswered = found.source !== "unanswered";
  yield { catalogId };
  if (indexDoc && isCatalogBlocked(indexDoc)) {
    const blocked = describeBlockedCatalog(catalogId, indexDoc);
    saveFastPublicCatalogCache([routeId, catalogId], blocked);
    yield { ...show(blocked), isCurrent: true };
    return;
  }
  if (wasBlocked && !isAnswered) {
    // The files in the browser's cache are from before the catalog was blocked, so they must not be shown.
    yield { isCurrent: false };
    return;
  }
  if (indexDoc) yield { checkoutSettings: readLiveCheckoutSettings(indexDoc) };

  const first = early ? undefined : await beginning;
  if (first && indexDoc && isNewest(first, found)) yield show(first);
  const opened = await opening;
  const newest = await findNewest(found, { opened, copy });
  if (newest.ok) {
    const { catalog } = newest;
    if (catalog !== copy?.catalog) log("snapshot", catalog);
    yield { ...show(catalog), isCurrent: isAnswered };
    const menu = isRestaurantModeEnabled(catalog) ? askKitchen(catalog) : undefined;
    if (catalog !== copy?.catalog || copy.isStale) {
      await scheduleFastCatalogCacheWrites([routeId, catalogId, catalog.id], catalog);
    }
    const availability = await menu;
    if (availability) yield show(applyMenuAvailabilitySnapshot(catalog, availability));
    return;
  }
  log("legacy", undefined, found.source === "slug-ambiguous" ? found.source : newest.fallbackReason);
  yield describeLack(found, newest, opened?.ok ? opened.catalog : (copy?.catalog ?? early ?? first));
}

/**
 * Requests the files under the name in the address. `beginning` resolves with the first products of a large catalog if
 * the page needs no others at first, and otherwise with the whole catalog.
 */
function openFiles(routeId: string) {
  let begin: (catalog: StorefrontCatalog | undefined) => void = () => {};
  const beginning = new Promise<StorefrontCatalog | undefined>((resolve) => {
    begin = resolve;
  });
  const onFirstProducts = (catalog: StorefrontCatalog) => {
    const isShown = showsFirstProducts(catalog);
    if (isShown) begin(catalog);
    return isShown;
  };
  const opening = loadFiles(routeId, { onFirstProducts });
  void opening.then((load) => begin(load.ok ? load.catalog : undefined));
  return { opening, beginning };
}

/**
 * Returns whether the first products are enough to draw the page. Offers, categories and designed pages need all
 * products, and so does a cart or anything else that is open.
 */
function showsFirstProducts(catalog: StorefrontCatalog): boolean {
  const { isRestaurant, onlineStore, displayStyle, campaigns } = resolveCatalogModes(catalog, false);
  const isPlain = !isRestaurant && onlineStore === "none" && displayStyle !== "editorial" && campaigns.length === 0;
  const isOnlyOpen = !isWholesaleAddress() && !hasOpenCatalogRouteState(readCatalogRouteState());
  return isPlain && isOnlyOpen && !catalog.settings.showCategoriesFirst && readKeptCart(catalog.id).wishes.length === 0;
}

type Found = { ok: true; catalog: StorefrontCatalog } | FailedSnapshotLoad;

interface Held {
  /** The files under the name in the address. */
  opened: CatalogLoad | undefined;
  copy: CachedCatalog | null;
}

async function findNewest(found: CatalogIdResolution, { opened, copy }: Held): Promise<Found> {
  const { catalogId, indexDoc } = found;
  // Without an index document, these files are all that can be shown.
  if (opened && (!indexDoc || (opened.ok && isNewest(opened.catalog, found)))) return opened;
  if (copy && !copy.catalog.hasMore && isNewest(copy.catalog, found)) return { ok: true, catalog: copy.catalog };
  return loadFiles(catalogId, { preferredSource: getSnapshotSourceType(indexDoc), cacheMode: "no-cache" });
}

/** Files are uploaded before the document that names them, so they can also be newer than the document. */
function isNewest({ id, snapshotVersion }: StorefrontCatalog, { catalogId, indexDoc }: CatalogIdResolution): boolean {
  return id === catalogId && indexDoc !== undefined && snapshotVersion >= toText(indexDoc.snapshotVersion);
}

/**
 * Describes the page when no newer catalog could be loaded. What it shows stays, unless the address could belong to
 * more than one store.
 */
function describeLack(
  { catalogId, source, indexDoc }: CatalogIdResolution,
  { status }: FailedSnapshotLoad,
  shown: StorefrontCatalog | undefined,
): Partial<CatalogView> {
  const isAmbiguous = source === "slug-ambiguous";
  const isCurrent = isAmbiguous || (source !== "unanswered" && status === "missing");
  const catalog = (indexDoc && readInlineCatalog(catalogId, indexDoc)) ?? (isAmbiguous ? undefined : shown);
  if (catalog) return { ...show(catalog), isCurrent };
  const failure = isCurrent && !indexDoc ? "missing" : "unreachable";
  return { catalog: null, isLoading: false, failure, isCurrent };
}

/** Asks which dishes are available. Without an answer, the menu stays as it is. */
export const askKitchen = ({ id: catalogId, restaurantMenuAvailabilityVersion: version }: StorefrontCatalog) =>
  callPublicFunction<MenuAvailability>("restaurantPublicMenuAvailability", { catalogId, version }).catch(
    () => undefined,
  );

const show = (catalog: StorefrontCatalog) => ({ catalog, isLoading: false, failure: "" }) as const;

const loadFiles = (catalogId: string, options?: SnapshotLoadOptions) =>
  loadPublicCatalogSnapshot(catalogId, { silenceLimitMs: BUYERS_SILENCE_LIMIT_MS, ...options });

function describeBlockedCatalog(catalogId: string, { storeName }: Fields): StorefrontCatalog {
  const store = { name: toText(storeName) } as SnapshotStore;
  return { ...toStorefrontCatalog({ catalogId, status: "blocked", store }), snapshotSource: "" };
}

/** Reads an old catalog whose products stand in the document itself, as they did before there were files. */
function readInlineCatalog(catalogId: string, indexDoc: Fields): StorefrontCatalog | undefined {
  const products = [indexDoc.items, indexDoc.products].map(asArray).find((list) => list.length > 0);
  if (!products) return undefined;
  const { storeName: name, publicSlug: slug, storeLogo: logoUrl, catalogSlogan: slogan } = indexDoc;
  const store = { ...indexDoc, name, slug, logoUrl, slogan };
  const snapshot = { catalogId, store, settings: indexDoc.settings, categories: indexDoc.categories, products };
  return { ...toStorefrontCatalog(snapshot as Partial<PublicCatalogSnapshot>), snapshotSource: "" };
}

import { beginPublicDocument, PUBLIC_CATALOGS } from "../../core/backend/publicDatabase";
import { type Fields, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { readStored } from "../../core/runtime/deviceStorage";
import { preloadFile } from "../../core/runtime/preloadFile";
import { isOnlineStorePath, parseStoreSubdomainHost } from "../../core/settings/storeAddresses";
import { getCatalogIdFromLocation } from "../catalogIdFromLocation";
import { getFastPublicCatalogCacheKey } from "../publicCatalogCache";
import { beginSnapshotFile } from "../snapshot/fetchSnapshotJson";
import type { PublicCatalogSnapshotManifest } from "../snapshot/snapshotChunks";
import {
  getCatalogJsonUrl,
  getCurrentChunkUrl,
  getDefaultSnapshotBasePath,
  getManifestUrl,
} from "../snapshot/snapshotFiles";

/**
 * Asks for the catalog that the address names, before the files of `code` are there that show it. On a store's own host only the
 * catalog tells whether it has designed pages: their code comes with `preloadDesign`.
 */
export function beginPublicCatalog(code: readonly Promise<void>[], preloadDesign: () => void): void {
  const routeId = getCatalogIdFromLocation();
  if (!isValidDocumentId(routeId)) return;
  beginPublicDocument(PUBLIC_CATALOGS, routeId);
  // Who has a copy may not need the files: the index document tells.
  if (readStored(getFastPublicCatalogCacheKey(routeId))) return;
  const isLineFree = waitForMost(code);
  // The page reads them again, and meets itself what is wrong with them.
  beginFiles(routeId)
    .then(async ({ design, products }) => {
      if (design && !isOnlineStorePath(location.pathname)) preloadDesign();
      const first = await products;
      await isLineFree;
      preloadPhoto(design, first);
    })
    .catch(() => {});
}

/** What is asked for then is answered when the last two are there. */
function waitForMost(files: readonly Promise<void>[]): Promise<void> {
  return new Promise((resolve) => {
    let missing = files.length - 2;
    if (missing <= 0) resolve();
    for (const file of files) void file.then(() => --missing === 0 && resolve());
  });
}

interface FirstFiles {
  /** Of the store's own pages, where the address shows them. */
  design?: Fields;
  /** The file that has the first products. */
  products?: unknown;
}

/** Each file that another one names, as soon as its address is known. */
async function beginFiles(routeId: string): Promise<FirstFiles> {
  const address = { basePath: getDefaultSnapshotBasePath() };
  // A catalog has one of the two. On a slow line it takes less time to ask for both than to learn which.
  const whole = beginSnapshotFile(getCatalogJsonUrl(routeId, address));
  const parts = beginSnapshotFile(getManifestUrl(routeId, address));
  const catalog = await whole;
  if (catalog.ok) return { design: findOpenDesign(catalog.json), products: catalog.json };
  const manifest = await parts;
  if (!manifest.ok) return {};
  const { catalogId, chunks } = manifest.json as PublicCatalogSnapshotManifest;
  const design = findOpenDesign(manifest.json);
  // Designed pages are made of all products. A plain catalog asks for the others when it has shown the first.
  const wanted = asArray(chunks).slice(0, design ? undefined : 1);
  const [first] = wanted.map((chunk) => beginSnapshotFile(getCurrentChunkUrl({ catalogId }, chunk, address)));
  return { design, products: first?.then((file) => file.ok && file.json) };
}

function findOpenDesign(catalog: unknown): Fields | undefined {
  const design = toFields(toFields(toFields(catalog).settings).premiumStoreConfig);
  const { pathname, hostname } = location;
  const isOpen = design.enabled === true && design.published === true && design.noindex !== true;
  return isOnlineStorePath(pathname) || (isOpen && parseStoreSubdomainHost(hostname)) ? design : undefined;
}

function preloadPhoto(design: Fields | undefined, catalog: unknown): void {
  const { thumbnail, images } = toFields(asArray(toFields(catalog).products)[0]);
  const photo = toText(toFields(design?.brand).coverImageUrl || thumbnail || asArray(images)[0]);
  if (/^https?:/.test(photo)) void preloadFile(photo, "image");
}

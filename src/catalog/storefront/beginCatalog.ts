import { beginPublicDocument, PUBLIC_CATALOGS } from "../../core/backend/publicDatabase";
import { type Fields, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { isOpenedPremiumStore } from "../../core/rules/publicDesign";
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
 * Requests the catalog that the address names, before `code` has arrived, the files that show it. On a store's own host
 * only the catalog tells whether the store has designed pages. If it has, `preloadDesign` loads their code.
 */
export function beginPublicCatalog(code: readonly Promise<void>[], preloadDesign: () => void): void {
  const routeId = getCatalogIdFromLocation();
  if (!isValidDocumentId(routeId)) return;
  beginPublicDocument(PUBLIC_CATALOGS, routeId);
  // With a copy of the catalog on the device, the files may not be needed. The index document tells.
  if (readStored(getFastPublicCatalogCacheKey(routeId))) return;
  const isLineFree = waitForMost(code);
  // Failures are ignored here, because the page reads the files again and handles them itself.
  beginFiles(routeId)
    .then(async ({ design, products }) => {
      if (design && !isOnlineStorePath(location.pathname)) preloadDesign();
      const first = await products;
      await isLineFree;
      preloadPhoto(design, first);
    })
    .catch(() => {});
}

/** Resolves when all but two files have arrived. What is requested then is answered when those two are there. */
function waitForMost(files: readonly Promise<void>[]): Promise<void> {
  return new Promise((resolve) => {
    let missing = files.length - 2;
    if (missing <= 0) resolve();
    for (const file of files) void file.then(() => --missing === 0 && resolve());
  });
}

interface FirstFiles {
  /** The design of the store's own pages, if the address shows them. */
  design?: Fields;
  /** The content of the file with the first products. */
  products?: unknown;
}

/** Requests each file as soon as its address is known, because some files are named in others. */
async function beginFiles(routeId: string): Promise<FirstFiles> {
  const address = { basePath: getDefaultSnapshotBasePath() };
  // A catalog has only one of the two files. On a slow line, asking for both is faster than finding out which.
  const whole = beginSnapshotFile(getCatalogJsonUrl(routeId, address));
  const parts = beginSnapshotFile(getManifestUrl(routeId, address));
  const catalog = await whole;
  if (catalog.ok) return { design: findOpenDesign(catalog.json), products: catalog.json };
  const manifest = await parts;
  if (!manifest.ok) return {};
  const { catalogId, chunks } = manifest.json as PublicCatalogSnapshotManifest;
  const design = findOpenDesign(manifest.json);
  // Designed pages need all products. A plain catalog asks for the others after it has shown the first.
  const wanted = asArray(chunks).slice(0, design ? undefined : 1);
  const [first] = wanted.map((chunk) => beginSnapshotFile(getCurrentChunkUrl({ catalogId }, chunk, address)));
  return { design, products: first?.then((file) => file.ok && file.json) };
}

function findOpenDesign(catalog: unknown): Fields | undefined {
  const design = toFields(toFields(toFields(catalog).settings).premiumStoreConfig);
  const { pathname, hostname } = location;
  const isOnOwnHost = isOpenedPremiumStore(design) && parseStoreSubdomainHost(hostname);
  return isOnlineStorePath(pathname) || isOnOwnHost ? design : undefined;
}

function preloadPhoto(design: Fields | undefined, catalog: unknown): void {
  const { thumbnail, images } = toFields(asArray(toFields(catalog).products)[0]);
  const photo = toText(toFields(design?.brand).coverImageUrl || thumbnail || asArray(images)[0]);
  if (/^https?:/.test(photo)) void preloadFile(photo, "image");
}

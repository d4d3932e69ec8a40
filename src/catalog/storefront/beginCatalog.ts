import { beginPublicDocument, PUBLIC_CATALOGS } from "../../core/backend/publicDatabase";
import { type Fields, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { readStored } from "../../core/runtime/deviceStorage";
import { preloadFile } from "../../core/runtime/preloadFile";
import { isOnlineStorePath } from "../../core/settings/storeAddresses";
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

/** Asks for the catalog that the address names, before the files of `code` are there that show it. */
export function beginPublicCatalog(code: readonly Promise<void>[]): void {
  const routeId = getCatalogIdFromLocation();
  if (!isValidDocumentId(routeId)) return;
  beginPublicDocument(PUBLIC_CATALOGS, routeId);
  // Who has a copy may not need the files: the index document tells.
  if (readStored(getFastPublicCatalogCacheKey(routeId))) return;
  const isLineFree = waitForMost(code);
  // The page reads them again, and meets itself what is wrong with them.
  beginFiles(routeId, isLineFree)
    .then(async (files) => {
      await isLineFree;
      preloadPhoto(files);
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
  /** What the store says of itself. */
  store?: unknown;
  /** What holds its first products. */
  products?: unknown;
}

/** Each file that another one names, as soon as its address is known. Products that nobody sees at once wait for the line. */
async function beginFiles(routeId: string, isLineFree: Promise<void>): Promise<FirstFiles> {
  const address = { basePath: getDefaultSnapshotBasePath() };
  // A catalog has one of the two. On a slow line it takes less time to ask for both than to learn which.
  const whole = beginSnapshotFile(getCatalogJsonUrl(routeId, address));
  const parts = beginSnapshotFile(getManifestUrl(routeId, address));
  const catalog = await whole;
  if (catalog.ok) return { store: catalog.json, products: catalog.json };
  const manifest = await parts;
  if (!manifest.ok) return {};
  const { catalogId, chunks } = manifest.json as PublicCatalogSnapshotManifest;
  const [url = "", ...others] = asArray(chunks).map((chunk) => getCurrentChunkUrl({ catalogId }, chunk, address));
  // To read them takes time, which the page needs for the first ones.
  void isLineFree.then(() => others.map((file) => preloadFile(file, "fetch")));
  const first = await beginSnapshotFile(url);
  return { store: manifest.json, products: first.ok && first.json };
}

function preloadPhoto({ store, products }: FirstFiles): void {
  const { thumbnail, images } = toFields(asArray(toFields(products).products)[0]);
  const cover = isOnlineStorePath(location.pathname) && readCover(toFields(store));
  const photo = toText(cover || thumbnail || asArray(images)[0]);
  if (/^https?:/.test(photo)) void preloadFile(photo, "image");
}

const readCover = ({ settings }: Fields) =>
  toFields(toFields(toFields(settings).premiumStoreConfig).brand).coverImageUrl;

import { beginPublicDocument, PUBLIC_CATALOGS } from "../../core/backend/publicDatabase";
import { isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { readStored } from "../../core/runtime/deviceStorage";
import { preloadFile } from "../../core/runtime/preloadFile";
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

/** Asks for the catalog that the address names, before the code is there that shows it. */
export function beginPublicCatalog(): void {
  const routeId = getCatalogIdFromLocation();
  if (!isValidDocumentId(routeId)) return;
  beginPublicDocument(PUBLIC_CATALOGS, routeId);
  // Who has a copy may not need the files: the index document tells.
  if (readStored(getFastPublicCatalogCacheKey(routeId))) return;
  // The page reads them again, and meets itself what is wrong with them.
  beginFiles(routeId).catch(() => {});
}

/** Each file that another one names, and the first photos, as soon as their addresses are known. */
async function beginFiles(routeId: string): Promise<void> {
  const address = { basePath: getDefaultSnapshotBasePath() };
  const catalog = await beginSnapshotFile(getCatalogJsonUrl(routeId, address));
  if (catalog.ok) return preloadPhotos(catalog.json);
  if (catalog.status !== "missing") return;
  const manifest = await beginSnapshotFile(getManifestUrl(routeId, address));
  if (!manifest.ok) return;
  const { catalogId, chunks } = manifest.json as PublicCatalogSnapshotManifest;
  const files = asArray(chunks).map((chunk) => beginSnapshotFile(getCurrentChunkUrl({ catalogId }, chunk, address)));
  const first = await files[0];
  if (first?.ok) preloadPhotos(first.json);
}

/** On a phone, as many as stand side by side. */
const PHOTOS_AT_ONCE = 2;

function preloadPhotos(catalog: unknown): void {
  for (const product of asArray(toFields(catalog).products).slice(0, PHOTOS_AT_ONCE)) {
    const { thumbnail, images } = toFields(product);
    const photo = toText(thumbnail || asArray(images)[0]);
    if (/^https?:/.test(photo)) preloadFile(photo, "image");
  }
}

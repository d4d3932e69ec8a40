import { readStored } from "../../core/runtime/deviceStorage";
import { getCatalogIdFromLocation } from "../catalogIdFromLocation";
import { getFastPublicCatalogCacheKey } from "../publicCatalogCache";
import { type CatalogIdResolution, resolvePublicCatalogId } from "../resolveCatalogId";
import { beginSnapshotFile } from "../snapshot/fetchSnapshotJson";
import { getCatalogJsonUrl, getDefaultSnapshotBasePath } from "../snapshot/snapshotFiles";

/** How long nothing may come of a file while the page's own code comes over the same slow line. */
export const FILE_SILENCE_LIMIT_MS = 8_000;

let begun: { routeId: string; resolution: Promise<CatalogIdResolution> } | undefined;

/** Asks for the catalog that the address names, before the code is there that shows it. */
export function beginPublicCatalog(): void {
  const routeId = getCatalogIdFromLocation();
  if (!routeId) return;
  begun = { routeId, resolution: resolvePublicCatalogId(routeId) };
  // Who has a copy may not need the file: the index document tells.
  if (readStored(getFastPublicCatalogCacheKey(routeId))) return;
  const url = getCatalogJsonUrl(routeId, { basePath: getDefaultSnapshotBasePath() });
  beginSnapshotFile(url, { silenceLimitMs: FILE_SILENCE_LIMIT_MS });
}

/** Only the first who asks gets the answer that was on its way: a later one wants to know how it is now. */
export function findPublicCatalog(routeId: string): Promise<CatalogIdResolution> {
  const waiting = begun?.routeId === routeId ? begun.resolution : undefined;
  begun = undefined;
  return waiting ?? resolvePublicCatalogId(routeId);
}

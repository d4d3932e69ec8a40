import { beginPublicDocument, PUBLIC_CATALOGS } from "../../core/backend/publicDatabase";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { readStored } from "../../core/runtime/deviceStorage";
import { getCatalogIdFromLocation } from "../catalogIdFromLocation";
import { getFastPublicCatalogCacheKey } from "../publicCatalogCache";
import { beginSnapshotFile } from "../snapshot/fetchSnapshotJson";
import { getCatalogJsonUrl, getDefaultSnapshotBasePath } from "../snapshot/snapshotFiles";

/** Asks for the catalog that the address names, before the code is there that shows it. */
export function beginPublicCatalog(): void {
  const routeId = getCatalogIdFromLocation();
  if (!isValidDocumentId(routeId)) return;
  beginPublicDocument(PUBLIC_CATALOGS, routeId);
  // Who has a copy may not need the file: the index document tells.
  if (readStored(getFastPublicCatalogCacheKey(routeId))) return;
  beginSnapshotFile(getCatalogJsonUrl(routeId, { basePath: getDefaultSnapshotBasePath() }));
}

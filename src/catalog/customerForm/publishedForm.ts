import type { Fields } from "../../core/rules/cloudValues";
import { normalizePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import { scheduleFastCatalogCacheWrites } from "../publicCatalogCache";
import { getSnapshotSourceType, loadPublicCatalogSnapshot } from "../snapshot/loadSnapshot";
import { describeFormCatalog, type FormCatalog } from "./formCatalog";

const SILENCE_LIMIT_MS = 2_800;

interface FormFiles {
  routeId: string;
  /** Says what the store asks, perhaps since a moment ago: the files follow when the catalog is published again. */
  indexDoc?: Fields;
  /** The browser asks whether there are newer ones. */
  isCopyShown: boolean;
}

/** A store's form with the products that buyers can ask for, as the catalog's files have them. */
export async function loadPublishedForm(
  catalogId: string,
  { routeId, indexDoc, isCopyShown }: FormFiles,
): Promise<FormCatalog | undefined> {
  const load = await loadPublicCatalogSnapshot(catalogId, {
    silenceLimitMs: SILENCE_LIMIT_MS,
    cacheMode: isCopyShown ? "no-cache" : "default",
    preferredSource: getSnapshotSourceType(indexDoc),
  });
  if (!load.ok) return undefined;
  const { catalog } = load;
  void scheduleFastCatalogCacheWrites([routeId, catalogId], catalog);
  const settings = { publicCustomerFormConfig: normalizePublicCustomerFormConfig(indexDoc ?? catalog) };
  return describeFormCatalog({ ...catalog, settings }, catalogId);
}

import type { Fields } from "../../core/rules/cloudValues";
import { normalizePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import { scheduleFastCatalogCacheWrites } from "../publicCatalogCache";
import { getSnapshotSourceType, loadPublicCatalogSnapshot } from "../snapshot/loadSnapshot";
import { describeFormCatalog, type FormCatalog } from "./formCatalog";

const SILENCE_LIMIT_MS = 2_800;

interface FormFiles {
  routeId: string;
  /** Contains the present form. The files only get it when the catalog is published again. */
  indexDoc?: Fields;
  /** True when the device's copy is already shown. Then the browser checks whether there are newer files. */
  isCopyShown: boolean;
}

/** Loads a store's form from the catalog's files, with the products that buyers can ask for. */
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

import type { Fields } from "../../core/rules/cloudValues";
import { readFastPublicCatalogCache } from "../publicCatalogCache";
import { resolvePublicCatalogId } from "../resolveCatalogId";
import { startCatalogLoadLog } from "../snapshot/snapshotLoadRecord";
import { readCustomerFormFastCache, saveFastCustomerFormCache } from "./customerFormCache";
import { buildCustomerFormFastCatalog, describeFormCatalog, type FormCatalog } from "./formCatalog";

/** What this device has of the form, from an earlier visit to it or to the store's catalog. */
export function readFormCopy(routeId: string): FormCatalog | undefined {
  const form = readCustomerFormFastCache(routeId);
  const catalog = form ? undefined : readFastPublicCatalogCache(routeId)?.catalog;
  return catalog ? buildCustomerFormFastCatalog(catalog, routeId) : form;
}

/** The small document mostly has all that the page needs: the files leave it the line for so long. */
const HEAD_START_MS = 400;

/**
 * Brings the page of a store's form what the store asks. The device's copy stands there already, and these race:
 *
 *   the catalog's index document        has the form as soon as the store changes it, but no products
 *     └─> the files that it leads to    for a form that asks for products
 *   the files of the address's name     need nobody to say where they are
 *
 * What the document says counts, however late it comes. There is nothing where the store has no form, or nobody answers.
 */
export async function* loadFormCatalog(routeId: string, copy?: FormCatalog): AsyncGenerator<FormCatalog, void> {
  const log = startCatalogLoadLog();
  if (copy) log("snapshot", copy, "fast-cache");
  const load = async (catalogId: string, indexDoc?: Fields) => {
    const { loadPublishedForm } = await import("./publishedForm");
    return loadPublishedForm(catalogId, { routeId, indexDoc, isCopyShown: copy !== undefined });
  };
  const finding = resolvePublicCatalogId(routeId);
  const fromIndex = finding.then(async ({ catalogId, indexDoc }) => {
    if (!indexDoc) return undefined;
    const form = buildCustomerFormFastCatalog(indexDoc, catalogId) ?? (await load(catalogId, indexDoc).catch(() => {}));
    // Without its products it still asks who somebody is.
    return form ?? describeFormCatalog(indexDoc, catalogId);
  });
  const headStart = new Promise<undefined>((resolve) => setTimeout(resolve, HEAD_START_MS));
  const fromFiles = Promise.race([finding, headStart]).then((found) => (found?.indexDoc ? undefined : load(routeId)));

  const keep = (form: FormCatalog) => {
    log("snapshot", form);
    // One whose products didn't come says less than the earlier one.
    if (!lacksProducts(form)) saveFastCustomerFormCache([routeId, form.id], form);
    return form;
  };
  const first = await findFirst([fromIndex, fromFiles]);
  if (first) yield keep(first);
  const last = await fromIndex;
  if (last && last !== first) yield keep(last);
}

const lacksProducts = ({ isBlocked, publicCustomerFormConfig, products }: FormCatalog) =>
  !isBlocked && publicCustomerFormConfig.productSelectorEnabled && products.length === 0;

/** Undefined once all of them have come to nothing. */
function findFirst<Found>(sources: Promise<Found | undefined>[]): Promise<Found | undefined> {
  const finds = sources.map(async (source) => (await source) ?? Promise.reject(new Error("not-found")));
  return Promise.any(finds).catch(() => undefined);
}

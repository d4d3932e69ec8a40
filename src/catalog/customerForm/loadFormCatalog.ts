import type { Fields } from "../../core/rules/cloudValues";
import { readFastPublicCatalogCache } from "../publicCatalogCache";
import { resolvePublicCatalogId } from "../resolveCatalogId";
import { startCatalogLoadLog } from "../snapshot/snapshotLoadRecord";
import { readCustomerFormFastCache, saveFastCustomerFormCache } from "./customerFormCache";
import { buildCustomerFormFastCatalog, describeFormCatalog, type FormCatalog } from "./formCatalog";

/** Returns the copy on this device, from an earlier visit to the form or to the store's catalog. */
export function readFormCopy(routeId: string): FormCatalog | undefined {
  const form = readCustomerFormFastCache(routeId);
  const catalog = form ? undefined : readFastPublicCatalogCache(routeId)?.catalog;
  return catalog ? buildCustomerFormFastCatalog(catalog, routeId) : form;
}

/**
 * The files are requested this much later, because the small index document usually contains all that the page needs.
 */
const HEAD_START_MS = 400;

/**
 * Loads a store's form for its page. The device's copy is already shown, and these sources compete:
 *
 *   the catalog's index document        has the form as soon as the store changes it, but no products
 *     └─> the files that it names       for a form that asks for products
 *   the files of the address's name     can be loaded without the index document
 *
 * The document's form is the valid one, however late it arrives. Nothing is yielded if the store has no form, or without an
 * answer.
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
    // Without its products, the form can still ask for the customer's data.
    return form ?? describeFormCatalog(indexDoc, catalogId);
  });
  const headStart = new Promise<undefined>((resolve) => setTimeout(resolve, HEAD_START_MS));
  const fromFiles = Promise.race([finding, headStart]).then((found) => (found?.indexDoc ? undefined : load(routeId)));

  const keep = (form: FormCatalog) => {
    log("snapshot", form);
    // A form without its products isn't stored, because the earlier copy is more complete.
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

/** Resolves with the first result. Undefined if no source has one. */
function findFirst<Found>(sources: Promise<Found | undefined>[]): Promise<Found | undefined> {
  const finds = sources.map(async (source) => (await source) ?? Promise.reject(new Error("not-found")));
  return Promise.any(finds).catch(() => undefined);
}

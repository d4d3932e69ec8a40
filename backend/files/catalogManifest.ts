import { buildPublicCatalogManifest } from "../../src/catalog/installation/catalogManifest";
import { toStorefrontCatalog } from "../../src/catalog/snapshot/storefrontCatalog";
import { parseStoreSubdomainHost } from "../../src/core/settings/storeAddresses";
import { isPublicFile } from "../accessRules";
import type { Draft, RunChange } from "../draft";
import { ServiceError } from "../errors";
import { parseJsonRecord, type Service } from "../exchange";
import { readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import { unpackBytes } from "./fileBytes";
import type { ReadFile } from "./readFile";

/**
 * What a phone reads to install a store's catalog as an application of its own. Only the host says which store is asked for: the site
 * passes such requests on with it.
 */
export const createCatalogManifest = (change: RunChange, readFile: ReadFile): Service => ({
  async handle({ url, response }) {
    const slug = parseStoreSubdomainHost(url.hostname)?.publicSlug ?? "";
    const name = slug && (await change((draft) => findCatalogFile(draft, slug)));
    const found = isPublicFile(name) ? await readFile(name) : undefined;
    if (!found) throw new ServiceError("NOT_FOUND", "No catalog was published under this address.");
    const published = parseJsonRecord(new TextDecoder().decode(unpackBytes(found.file, found.bytes)));
    const catalog = { ...toStorefrontCatalog({ ...published, products: [] }) };
    const manifest = buildPublicCatalogManifest({ catalog, routePath: "/", origin: url.origin });
    response.writeHead(200, { "Content-Type": "application/manifest+json", "Cache-Control": "no-cache" });
    response.end(JSON.stringify(manifest));
  },
});

/** Of a large one the file that names its pieces, which has all but the products. Its store has written where it lies. */
function findCatalogFile(draft: Draft, slug: string): string {
  const catalog = new PlainDocuments(draft, "").get("public_catalogs", slug) ?? {};
  return readText(catalog, "catalogJsonPath") || readText(catalog, "manifestPath");
}

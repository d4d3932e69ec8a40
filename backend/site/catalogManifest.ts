import { buildPublicCatalogManifest } from "../../src/catalog/installation/catalogManifest";
import { toStorefrontCatalog } from "../../src/catalog/snapshot/storefrontCatalog";
import { parseStoreSubdomainHost } from "../../src/core/settings/storeAddresses";
import type { RunChange } from "../draft";
import { ServiceError } from "../errors";
import type { Service } from "../exchange";
import type { ReadFile } from "../files/readFile";
import { PlainDocuments } from "../plainDocuments";
import { findCatalogFile, readPublishedFile } from "./publishedFiles";

/**
 * Serves what a phone reads to install a store's catalog as an application of its own. Only the host tells which store
 * is meant, and the site passes it on with the request.
 */
export const createCatalogManifest = (change: RunChange, readFile: ReadFile): Service => ({
  async handle({ url, response }) {
    const slug = parseStoreSubdomainHost(url.hostname)?.publicSlug ?? "";
    const found = slug && (await change((draft) => new PlainDocuments(draft, "").get("public_catalogs", slug)));
    const published = found && (await readPublishedFile(readFile, findCatalogFile(found)));
    if (!published) throw new ServiceError("NOT_FOUND", "No catalog was published under this address.");
    const catalog = { ...toStorefrontCatalog({ ...published, products: [] }) };
    const manifest = buildPublicCatalogManifest({ catalog, routePath: "/", origin: url.origin });
    response.writeHead(200, { "Content-Type": "application/manifest+json", "Cache-Control": "no-cache" });
    response.end(JSON.stringify(manifest));
  },
});

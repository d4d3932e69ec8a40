import { buildPublicCatalogManifest } from "../../src/catalog/installation/catalogManifest";
import { toStorefrontCatalog } from "../../src/catalog/snapshot/storefrontCatalog";
import { localWebConfig } from "../../src/core/settings/localProject";
import { parseStoreSubdomainHost } from "../../src/core/settings/storeAddresses";
import type { Database } from "../database";
import { ServiceError } from "../errors";
import { parseJsonRecord, type Service } from "../exchange";
import { readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import { unpackBytes } from "./fileBytes";
import { bytesKey, findReadableFile } from "./storedFiles";

/**
 * What a phone reads to install a store's catalog as an application of its own. Only the host says which store is asked for: the site
 * passes such requests on with it.
 */
export const createCatalogManifest = (database: Database): Service => ({
  async handle({ url, response }) {
    const published = await readPublishedCatalog(database, parseStoreSubdomainHost(url.hostname)?.publicSlug ?? "");
    const catalog = { ...toStorefrontCatalog({ ...published, products: [] }) };
    const manifest = buildPublicCatalogManifest({ catalog, routePath: "/", origin: url.origin });
    response.writeHead(200, { "Content-Type": "application/manifest+json", "Cache-Control": "no-cache" });
    response.end(JSON.stringify(manifest));
  },
});

/** Of a large one the file that names its pieces, which has all but the products. */
async function readPublishedCatalog(database: Database, slug: string): Promise<Record<string, unknown>> {
  const found = slug && (await database.change((draft) => new PlainDocuments(draft, "").get("public_catalogs", slug)));
  const name = found ? readText(found, "catalogJsonPath") || readText(found, "manifestPath") : "";
  const place = { bucket: localWebConfig.storageBucket, name };
  const bytes = name && (await database.readBytes(bytesKey(place)));
  if (!bytes) throw new ServiceError("NOT_FOUND", "No catalog was published under this address.");
  const file = findReadableFile({ caller: undefined, reader: database }, place);
  return parseJsonRecord(new TextDecoder().decode(unpackBytes(file, bytes)));
}

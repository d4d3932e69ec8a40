import { ServiceError } from "../errors";
import type { Service } from "../exchange";
import { answerBytes } from "../files/fileBytes";
import type { ReadFile } from "../files/readFile";

/**
 * The path of published catalogs on stores' own addresses, where pages read the catalog from their own host. The site
 * passes such requests on.
 */
export const CATALOG_FILES_PATH = "/__quorvi/catalog-snapshots/";

export function createCatalogFiles(readFile: ReadFile): Service {
  return {
    async handle(exchange) {
      // The file's name in the cloud contains the catalog's id in escaped form, as the address does.
      const name = exchange.path.replace(CATALOG_FILES_PATH, "catalog-snapshots/");
      const found = await readFile(name);
      if (!found) throw new ServiceError("NOT_FOUND", `No catalog was published at ${name}.`);
      // A store decides which type its file has. That type isn't passed on, since the file comes from the page's own
      // address, where a script would run as one of ours.
      const headers = { ...found.file.headers, contentType: "application/json" };
      answerBytes(exchange, name, { ...found.file, headers }, found.bytes);
    },
  };
}

import { ServiceError } from "../errors";
import type { Service } from "../exchange";
import { answerBytes } from "../files/fileBytes";
import type { ReadFile } from "../files/readFile";

/** On their own addresses stores' pages read the published catalog from themselves. The site passes such requests on. */
export const CATALOG_FILES_PATH = "/__quorvi/catalog-snapshots/";

export function createCatalogFiles(readFile: ReadFile): Service {
  return {
    async handle(exchange) {
      // The cloud's name for a file holds the catalog's id escaped, as the address does.
      const name = exchange.path.replace(CATALOG_FILES_PATH, "catalog-snapshots/");
      const found = await readFile(name);
      if (!found) throw new ServiceError("NOT_FOUND", `No catalog was published at ${name}.`);
      // A store says of what type its file is. Here it comes from the page's own address, where a script would run as one of ours.
      const headers = { ...found.file.headers, contentType: "application/json" };
      answerBytes(exchange, name, { ...found.file, headers }, found.bytes);
    },
  };
}

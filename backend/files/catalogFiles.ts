import { localWebConfig } from "../../src/core/settings/localProject";
import type { Database } from "../database";
import { ServiceError } from "../errors";
import type { Service } from "../exchange";
import { answerBytes } from "./fileBytes";
import { bytesKey, findReadableFile } from "./storedFiles";

/** On their own addresses stores' pages read the published catalog from themselves. The site passes such requests on. */
export const CATALOG_FILES_PATH = "/__quorvi/catalog-snapshots/";

export function createCatalogFiles(database: Database): Service {
  return {
    async handle(exchange) {
      // The cloud's name for a file holds the catalog's id escaped, as the address does.
      const name = exchange.path.replace(CATALOG_FILES_PATH, "catalog-snapshots/");
      const place = { bucket: localWebConfig.storageBucket, name };
      const bytes = await database.readBytes(bytesKey(place));
      if (!bytes) throw new ServiceError("NOT_FOUND", `No catalog was published at ${name}.`);
      const file = findReadableFile({ caller: undefined, reader: database }, place);
      // A store says of what type its file is. Here it comes from the page's own address, where a script would run as one of ours.
      const headers = { ...file.headers, contentType: "application/json" };
      answerBytes(exchange, name, { ...file, headers }, bytes);
    },
  };
}

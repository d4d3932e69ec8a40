import { isValidDocumentId } from "../src/core/rules/cloudValues";
import { ServiceError } from "./errors";
import type { FunctionCall } from "./functionCall";
import { readText } from "./plainData";
import type { StorePlace } from "./storePlace";

/** Finds the store that a buyer's call is about. The buyer may have come by an earlier name of its catalog. */
export function findCatalogStore(call: FunctionCall, catalogId: string): StorePlace {
  const catalog = isValidDocumentId(catalogId) ? call.rootDocuments.get("public_catalogs", catalogId) : undefined;
  if (!catalog) throw new ServiceError("NOT_FOUND", "Este catálogo no existe.");
  return { ownerUid: readText(catalog, "ownerUid"), storeId: readText(catalog, "storeId") };
}

import { isPublishedIndexDoc } from "../../../catalog/publish/indexDocument";
import type { DeveloperClientRecord } from "../../../core/rules/accountRecords";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { isCatalogBlocked } from "../../../core/rules/storeStatus";

/**
 * What buyers see otherwise than it was decided: a publication broke off. Undefined while that isn't known. A catalog that its
 * owner hasn't opened yet lacks nothing.
 */
export function findCatalogGap(
  client: DeveloperClientRecord,
  catalogs: readonly Fields[] | undefined,
): string | undefined {
  if (!catalogs) return undefined;
  if (isCatalogBlocked(toFields(client))) {
    return catalogs.every(isCatalogBlocked) ? undefined : "Los compradores todavía ven este catálogo.";
  }
  if (client.catalogEnabled !== true || client.catalogVerificationStatus !== "approved") return undefined;
  return catalogs.some(isPublishedIndexDoc) && !catalogs.some(isCatalogBlocked)
    ? undefined
    : "El catálogo está aprobado, pero los compradores todavía no lo ven.";
}

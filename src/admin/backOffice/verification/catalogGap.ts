import { isPublishedIndexDoc } from "../../../catalog/publish/indexDocument";
import type { DeveloperClientRecord } from "../../../core/rules/accountRecords";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { isCatalogBlocked } from "../../../core/rules/storeStatus";

/**
 * Tells how the public catalog differs from the decision, because its publication was interrupted. Returns undefined
 * when there is no difference, or while it isn't known. A catalog that its owner hasn't opened yet counts as correct.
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

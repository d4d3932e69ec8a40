import type { StoreRecord } from "./accountRecords";
import { toFields } from "./cloudValues";
import { toLowerText } from "./text";

/** Archived stores keep their data, and nobody works in them. */
export function isStoreInUse({ archived, accountStoreStatus, storeStatus }: StoreRecord): boolean {
  return archived !== true && !["archived", "inactive"].includes(toLowerText(accountStoreStatus || storeStatus));
}

interface CatalogState {
  status?: unknown;
  catalogStatus?: unknown;
  catalogAccessBlocked?: unknown;
}

/** Quorvi's own people took it from the net until they know who its owner is. */
export function isCatalogBlocked({ status, catalogStatus, catalogAccessBlocked }: CatalogState): boolean {
  return status === "blocked" || catalogStatus === "blocked" || catalogAccessBlocked === true;
}

/** Buyers have its address. Before somebody has published it once, nothing shows it to them. */
export function hasPublicCatalog({ catalogEnabled, catalogPublishedAt }: StoreRecord): boolean {
  return catalogEnabled === true && Boolean(catalogPublishedAt);
}

/** The store has closed it for a while. Takes a catalog, or the record of a store. */
export function isCatalogPaused(catalog: { catalogPaused?: unknown; settings?: unknown }): boolean {
  return catalog.catalogPaused === true || toFields(catalog.settings).catalogPaused === true;
}

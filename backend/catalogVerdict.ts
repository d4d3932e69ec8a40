import { isCatalogBlocked } from "../src/core/rules/storeStatus";
import type { PlainRecord } from "./firestore/values";

/**
 * Quorvi's own people take a catalog from the net, and open it again once they know whose it is. They write past the rules:
 * whoever works in the store, its owner too, only asks for it.
 */

/** What the record of a blocked store may say. One is enough, and none is taken back. */
const BLOCKS: PlainRecord = {
  status: "blocked",
  catalogStatus: "blocked",
  catalogAccessBlocked: true,
  catalogIdentityRequired: true,
};

/** Whether somebody calls a store approved that wasn't: in its record, or in the directory where Quorvi's people find it. */
export const approvesItself = (before: PlainRecord | undefined, after: PlainRecord | undefined): boolean =>
  after?.catalogVerificationStatus === "approved" && before?.catalogVerificationStatus !== "approved";

/** Every save of the settings writes all of these fields, and passes as long as it leaves the verdict what it is. */
export function keepsVerdict(before: PlainRecord | undefined, after: PlainRecord | undefined): boolean {
  if (approvesItself(before, after)) return false;
  if (!before || !isCatalogBlocked(before)) return true;
  return Object.entries(BLOCKS).every(([name, block]) => before[name] !== block || after?.[name] === block);
}

/** What buyers read of a catalog, and the store that it is of. */
export interface ShownCatalog {
  catalog: PlainRecord;
  /** Undefined where there is none. */
  store: PlainRecord | undefined;
}

/** Under any of its names the catalog of a blocked store is closed, stays there, and stays that store's. */
export function showsVerdict(before: ShownCatalog | undefined, after: ShownCatalog | undefined): boolean {
  if (after && !after.store) return false;
  if (![before, after].some((shown) => shown?.store && isCatalogBlocked(shown.store))) return true;
  const isMoved = before && ["ownerUid", "storeId"].some((name) => before.catalog[name] !== after?.catalog[name]);
  return after !== undefined && isCatalogBlocked(after.catalog) && !isMoved;
}

import { isCatalogBlocked } from "../../src/core/rules/storeStatus";
import type { PlainRecord } from "../firestore/values";

/**
 * Quorvi's own people can take a catalog off the net, and open it again once they know whose it is. The rules for a
 * store's record don't bind them. Everybody who works in the store, including its owner, can only ask for approval.
 */

/** The fields that block a store in its record. One of them is enough, and the store can't undo any. */
const BLOCKS: PlainRecord = {
  status: "blocked",
  catalogStatus: "blocked",
  catalogAccessBlocked: true,
  catalogIdentityRequired: true,
};

/**
 * Returns whether a change marks a store as approved that wasn't, in its record or in the directory where Quorvi's own
 * people look it up.
 */
export const approvesItself = (before: PlainRecord | undefined, after: PlainRecord | undefined): boolean =>
  after?.catalogVerificationStatus === "approved" && before?.catalogVerificationStatus !== "approved";

/**
 * Returns whether a change to a store's record leaves the verdict as it is. Saving the settings writes all of these
 * fields, and is allowed as long as their values stay the same.
 */
export function keepsVerdict(before: PlainRecord | undefined, after: PlainRecord | undefined): boolean {
  if (approvesItself(before, after)) return false;
  if (!before || !isCatalogBlocked(before)) return true;
  return Object.entries(BLOCKS).every(([name, block]) => before[name] !== block || after?.[name] === block);
}

/** A catalog as buyers read it, and the record of its store. */
export interface ShownCatalog {
  catalog: PlainRecord;
  /** Undefined when the store doesn't exist. */
  store: PlainRecord | undefined;
}

/**
 * Returns whether a change leaves the catalog of a blocked store closed, in place and in that store's hands. This holds
 * under every name that the catalog has.
 */
export function showsVerdict(before: ShownCatalog | undefined, after: ShownCatalog | undefined): boolean {
  if (after && !after.store) return false;
  if (![before, after].some((shown) => shown?.store && isCatalogBlocked(shown.store))) return true;
  const isMoved = before && ["ownerUid", "storeId"].some((name) => before.catalog[name] !== after?.catalog[name]);
  return after !== undefined && isCatalogBlocked(after.catalog) && !isMoved;
}

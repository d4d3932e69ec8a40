import type { Draft } from "../draft";
import type { StoredDocument } from "../firestore/documents";
import { accountTables, type FollowedChange, type Follower } from "../followWrites";
import { DOCUMENT_TABLES, readRowField } from "../rowFields";

export interface ProductChange extends FollowedChange {
  before: StoredDocument | undefined;
  after: StoredDocument | undefined;
}

/**
 * What is kept apart from the inventory, and has to follow it: by the product as it is now, since another change may have come meanwhile.
 * Each sale changes products. Whoever follows them first reads the one row that says whether there is anything to do.
 */
export const followProducts = (problem: string, follow: (draft: Draft, change: ProductChange) => void): Follower => ({
  table: accountTables("inventory"),
  problem,
  follow: (change, followed) => change((draft) => follow(draft, followed as ProductChange)),
});

/** It may have gone from one store to another. */
export function listStoreIds({ before, after }: Pick<ProductChange, "before" | "after">): string[] {
  const ids = [before, after].map((document) => document && readRowField(DOCUMENT_TABLES, document, "storeId"));
  return [...new Set(ids)].filter((id) => typeof id === "string");
}

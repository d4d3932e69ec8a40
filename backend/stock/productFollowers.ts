import type { Draft } from "../draft";
import type { StoredDocument } from "../firestore/documents";
import { accountTables, type FollowedChange, type Follower } from "../followWrites";
import { DOCUMENT_TABLES, readRowField } from "../rowFields";

export interface ProductChange extends FollowedChange {
  before: StoredDocument | undefined;
  after: StoredDocument | undefined;
}

/**
 * Creates a follower for data that is stored apart from the inventory and has to follow it. `follow` should go by the
 * product as it is now, since another change may have come in the meantime. Each sale changes products, so it should
 * first read the one row that says whether there is anything to do.
 */
export const followProducts = (problem: string, follow: (draft: Draft, change: ProductChange) => void): Follower => ({
  table: accountTables("inventory"),
  problem,
  follow: (change, followed) => change((draft) => follow(draft, followed as ProductChange)),
});

/** Lists the stores of a product before and after a change, since it may have moved from one to another. */
export function listStoreIds({ before, after }: Pick<ProductChange, "before" | "after">): string[] {
  const ids = [before, after].map((document) => document && readRowField(DOCUMENT_TABLES, document, "storeId"));
  return [...new Set(ids)].filter((id) => typeof id === "string");
}

import { asInCloud } from "../asInCloud";
import type { Database } from "../database";
import type { Draft, RowChange, RowReader } from "../draft";
import { type StoredDocument, tableCollection } from "../firestore/documents";
import { accountDataPath } from "../plainDocuments";
import { DOCUMENT_TABLES, readRowField } from "../rowFields";

export interface ProductChange {
  ownerUid: string;
  id: string;
  before: StoredDocument | undefined;
  after: StoredDocument | undefined;
}

/** What is kept apart from the inventory, and has to follow it. */
export interface ProductFollower {
  /** Most changes are none of its business: it says so before anybody waits for it. */
  isConcerned(reader: RowReader, change: ProductChange): boolean;
  /** Takes the product as it is now: another change may have come meanwhile. */
  follow(draft: Draft, change: ProductChange): void;
}

/** Whoever changes a product: devices do so without a function. */
export function followProducts(database: Database, followers: readonly ProductFollower[]): void {
  const follow = async (follower: ProductFollower, change: ProductChange) => {
    if (follower.isConcerned(database, change)) {
      await database.change(asInCloud((draft) => follower.follow(draft, change)));
    }
  };
  database.subscribe((changes) => {
    for (const change of changes.flatMap(readProductChange)) {
      for (const follower of followers) {
        follow(follower, change).catch((error) =>
          console.warn(`What follows the product ${change.id} was left behind:`, error),
        );
      }
    }
  });
}

/** It may have gone from one store to another. */
export function listStoreIds({ before, after }: Pick<ProductChange, "before" | "after">): string[] {
  const ids = [before, after].map((document) => document && readRowField(DOCUMENT_TABLES, document, "storeId"));
  return [...new Set(ids)].filter((id) => typeof id === "string");
}

function readProductChange({ table, key: id, before, after }: RowChange): ProductChange[] {
  const collection = tableCollection(table);
  const ownerUid = collection?.endsWith("/inventory") ? (collection.split("/")[3] ?? "") : "";
  if (!ownerUid || collection !== `${accountDataPath(ownerUid)}inventory`) return [];
  return [{ ownerUid, id, before: before as StoredDocument, after: after as StoredDocument }];
}

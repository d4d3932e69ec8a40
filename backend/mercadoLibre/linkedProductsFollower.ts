import type { Draft } from "../draft";
import type { StoredDocument } from "../firestore/documents";
import { DOCUMENT_TABLES, readRowField } from "../rowFields";
import { followProducts, listStoreIds, type ProductChange } from "../stock/productFollowers";
import { findConnection } from "./connections";
import { hasOtherStock } from "./linkedStock";
import { findLink, listLinks, type ProductLink, saveLink } from "./links";

/** Marks the link of a product whose stock has changed, so that the marketplace is told. */
export const linkedProductsFollower = followProducts(
  "The marketplace doesn't hear of a product's stock",
  (draft, change) => {
    for (const link of findLinks(draft, change)) {
      if (!link.isWaiting && hasOtherStock(draft, link)) saveLink(draft, { ...link, isWaiting: true });
    }
  },
);

function findLinks(draft: Draft, change: ProductChange): ProductLink[] {
  return listStoreIds(change).flatMap((storeId) => {
    const connection = findConnection(draft, { ownerUid: change.ownerUid, storeId });
    if (!connection) return [];
    // Any dish or set can contain one of the group's components.
    if (isComponentGroup(change)) return listLinks(draft, connection);
    const link = findLink(draft, connection, change.key);
    return link ? [link] : [];
  });
}

function isComponentGroup({ before, after }: ProductChange): boolean {
  return [before, after].some((document) => {
    if (!document) return false;
    const read = (name: string) => readRowField(DOCUMENT_TABLES, document, name);
    const isMarked = read("inventoryItemType") === "component_group" || read("componentGroup") === true;
    return isMarked || hasComponents(document);
  });
}

/** Groups from older versions aren't marked as such, but they have components. */
function hasComponents({ fields: { componentItems } }: StoredDocument): boolean {
  return componentItems !== undefined && "arrayValue" in componentItems && !!componentItems.arrayValue.values?.length;
}

import { storeDataCollections, TAKEN_CHANGES } from "../../src/core/rules/storeCollections";
import { decodePathSegment } from "../../src/core/settings/storeAddresses";
import { COUNT_TABLE } from "../catalogAnalytics/dailyCounts";
import { SESSION_COLLECTION } from "../catalogCheckout/checkoutSessions";
import { collectionTable } from "../firestore/documents";
import { HEARD_TABLE } from "../mercadoLibre/arrivals";
import { CONNECTION_TABLE } from "../mercadoLibre/connections";
import { ISSUE_TABLE } from "../mercadoLibre/issues";
import { KNOWN_SELLER_TABLE } from "../mercadoLibre/knownSellers";
import { LINK_TABLE, LINKED_ITEM_TABLE } from "../mercadoLibre/links";
import { accountTable } from "../plainDocuments";
import { POINTS_TABLE } from "../restaurant/accounts/loyaltyPoints";
import { ACCOUNT_TABLE } from "../restaurant/accounts/storedAccount";
import { CATERING_COLLECTION } from "../restaurant/cateringEvents";
import { DINER_TABLE } from "../restaurant/diners/storedDiners";
import { GUEST_TABLE } from "../restaurant/guests/storedGuests";
import { VISIT_TABLE } from "../restaurant/guestVisits";
import { SHIFT_TABLE } from "../restaurant/shifts/storedShift";
import { TABLE_COLLECTION } from "../restaurant/tables";
import { ruledCollections } from "../rights/recordRights";
import { GUIDE_REQUEST_TABLE } from "../shipping/guideRequests";
import { LACKING_SALES_TABLE } from "../stock/lackingSales";
import type { StorePlace } from "../storePlace";
import { SUPPORT_THREADS } from "../support/supportThreads";
import { NUMBER_TABLE, PREFERENCE_TABLE } from "../whatsapp/connections";
import { NOTICE_TABLE } from "../whatsapp/notices";
import { STEP_TABLE } from "../whatsapp/orderNotices";
import type { RowSearch } from "./rowsInPieces";

/**
 * The collections outside of any account, which hold what buyers read and send. Their documents name their store in
 * `ownerUid` and `storeId`.
 */
export const ROOT_COLLECTIONS = [
  ...["public_catalogs", "public_catalog_orders", "public_customer_forms", "restaurant_operation_signals"],
  ...[SESSION_COLLECTION, TABLE_COLLECTION, CATERING_COLLECTION, SUPPORT_THREADS],
];

export const ACCOUNT_COLLECTIONS = [
  ...new Set([...storeDataCollections, ...ruledCollections, "notification_tokens", TAKEN_CHANGES]),
].filter((name) => !ROOT_COLLECTIONS.includes(name));

/** The tables in which functions keep data of a store for themselves. Their keys begin with the store. */
export const STORE_TABLES = [
  GUIDE_REQUEST_TABLE,
  COUNT_TABLE,
  ACCOUNT_TABLE,
  POINTS_TABLE,
  DINER_TABLE,
  SHIFT_TABLE,
  VISIT_TABLE,
  GUEST_TABLE,
  CONNECTION_TABLE,
  LINK_TABLE,
  LINKED_ITEM_TABLE,
  ISSUE_TABLE,
  KNOWN_SELLER_TABLE,
  HEARD_TABLE,
  NUMBER_TABLE,
  PREFERENCE_TABLE,
  NOTICE_TABLE,
  STEP_TABLE,
  LACKING_SALES_TABLE,
];

/**
 * Collections whose records belong to no store. A store is a record of its own, and a user's record only names the
 * store that opens first.
 */
const OF_NO_STORE = ["stores", "users"];

/** Lists where all documents of an account are, in its own collections and in those that buyers read. */
export function searchAccountDocuments(ownerUid: string): RowSearch[] {
  return [
    ...ROOT_COLLECTIONS.map((name) => ({ table: collectionTable(name), wanted: { ownerUid } })),
    ...ACCOUNT_COLLECTIONS.map((name) => ({ table: accountTable(ownerUid, name) })),
  ];
}

export function searchStoreDocuments({ ownerUid, storeId }: StorePlace): RowSearch[] {
  const names = ACCOUNT_COLLECTIONS.filter((name) => !OF_NO_STORE.includes(name));
  return [
    ...ROOT_COLLECTIONS.map((name) => ({ table: collectionTable(name), wanted: { ownerUid, storeId } })),
    ...names.map((name) => ({ table: accountTable(ownerUid, name), wanted: { storeId } })),
  ];
}

/**
 * Lists the folders that hold a store's files. The shared ones can also hold files of another account whose store has
 * the same id.
 */
export function listFileFolders({ ownerUid, storeId }: StorePlace, catalogIds: readonly string[]) {
  return {
    own: [
      ...catalogIds.map((id) => `catalog-snapshots/${encodeURIComponent(id)}/`),
      `invoiceScannerSources/${ownerUid}/${storeId}/`,
    ],
    shared: ["inventoryMedia", "storeMedia", "supplierInvoices", "premiumStores"].map((name) => `${name}/${storeId}/`),
  };
}

/** Lists the names of the image files that a record shows. */
export function listShownFiles(row: object): string[] {
  const names = JSON.stringify(row).match(/(inventoryMedia|storeMedia|premiumStores)(\/|%2F)[^"?]+/g) ?? [];
  return names.map(decodePathSegment);
}

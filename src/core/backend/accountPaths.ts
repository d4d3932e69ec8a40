import {
  type CollectionReference,
  collection,
  type DocumentData,
  type DocumentReference,
  doc,
  type FirestoreDataConverter,
} from "firebase/firestore";
import { readProductLists } from "../rules/productLists";
import { getAccountDataOwner } from "./accountDataOwner";
import { backendDb } from "./backendDb";

/**
 * Where the cloud keeps things. What belongs to an account lies under its owner; the collections that buyers and the
 * makers' support read lie outside of any account. Without an owner, the path is that of data that nobody owns.
 */
export function getOwnerDataPath(ownerUid: string): string[] {
  const account = ownerUid ? ["accounts", ownerUid] : [];
  return ["artifacts", "QUORVI", ...account, "public", "data"];
}

export function ownerCollection(ownerUid: string, name: string): CollectionReference {
  const records = collection(backendDb, [...getOwnerDataPath(ownerUid), name].join("/"));
  return name === "inventory" ? records.withConverter(PRODUCTS) : records;
}

const PRODUCTS: FirestoreDataConverter<DocumentData> = {
  fromFirestore: (document, options) => readProductLists(document.data(options)),
  toFirestore: (product: DocumentData) => product,
};

export function ownerDoc(ownerUid: string, name: string, id: string): DocumentReference {
  return doc(ownerCollection(ownerUid, name), id);
}

export const accountCollection = (name: string) => ownerCollection(getAccountDataOwner(), name);
export const accountDoc = (name: string, id: string) => ownerDoc(getAccountDataOwner(), name, id);

/** Is there for each store that was deleted. Only functions write it, and only the owner's devices may ask for it. */
export const deletedStoreDoc = (storeId: string) =>
  doc(backendDb, "artifacts/QUORVI/accounts", getAccountDataOwner(), "deletedStores", storeId);

export const developerClientsCollection = () => collection(backendDb, "developer_clients");
export const developerClientDoc = (accountUid: string) => doc(developerClientsCollection(), accountUid);
/** Changes whenever something changes in a restaurant, without saying what. */
export const operationSignalDoc = (signalId: string) => doc(backendDb, "restaurant_operation_signals", signalId);
export const publicCatalogsCollection = () => collection(backendDb, "public_catalogs");
export const publicCatalogDoc = (catalogId: string) => doc(publicCatalogsCollection(), catalogId);
export const publicCatalogOrdersCollection = () => collection(backendDb, "public_catalog_orders");
export const publicCatalogOrderDoc = (orderId: string) => doc(publicCatalogOrdersCollection(), orderId);
export const publicCustomerFormsCollection = () => collection(backendDb, "public_customer_forms");
export const publicCustomerFormDoc = (submissionId: string) => doc(publicCustomerFormsCollection(), submissionId);

import { type CollectionReference, collection, type DocumentReference, doc } from "firebase/firestore";
import { backendDb } from "./backendDb";

/** Where the cloud keeps an account's data; without an owner, the place that no account owns. */
export function getOwnerDataPath(ownerUid: string): string[] {
  const account = ownerUid ? ["accounts", ownerUid] : [];
  return ["artifacts", "QUORVI", ...account, "public", "data"];
}

export function ownerCollection(ownerUid: string, name: string): CollectionReference {
  return collection(backendDb, [...getOwnerDataPath(ownerUid), name].join("/"));
}

export function ownerDoc(ownerUid: string, name: string, id: string): DocumentReference {
  return doc(ownerCollection(ownerUid, name), id);
}

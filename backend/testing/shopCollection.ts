import { type CollectionReference, collection } from "firebase/firestore";
import { accountDataPath } from "../plainDocuments";
import type { Client } from "./connectClient";

/** Returns a collection of the client's own account, or of another one. */
export function shopCollection({ db, uid }: Client, name: string, ownerUid = uid): CollectionReference {
  return collection(db, accountDataPath(ownerUid) + name);
}

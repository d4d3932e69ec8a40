import type { DocumentReference, Transaction } from "firebase/firestore";
import { type Fields, sanitizeForCloudWrite } from "../rules/cloudValues";
import {
  describeStores,
  getDeveloperClientStoreId,
  listDeveloperClientStores,
  type StoreFields,
} from "../rules/directoryRows";
import { getAccountDataOwner } from "./accountDataOwner";
import { developerClientDoc } from "./accountPaths";
import { backendAuth } from "./backendAuth";
import { getCloudTime } from "./cloudTime";

interface DirectoryEntry {
  /** The account's main store, where it is known. */
  mainStoreId: string;
  /** Writes what the entry says of these stores, and of the account itself. */
  noteStores(stores: readonly StoreFields[], change?: Fields): void;
}

/**
 * An account in the makers' directory, within the transaction that changes its store: so Quorvi's own people find each as it
 * is. Of two rows of one store the newer counts, whoever wrote it. Reads first, as transactions want it.
 */
export async function openDirectoryEntry(transaction: Transaction, place: DocumentReference): Promise<DirectoryEntry> {
  const entry = (await transaction.get(place)).data() ?? {};
  return {
    mainStoreId: getDeveloperClientStoreId(entry),
    noteStores(stores, change = {}) {
      const described = describeStores([...listDeveloperClientStores(entry), ...stores]);
      const noted = { uid: place.id, ...change, ...described, updatedAt: getCloudTime() };
      transaction.set(place, sanitizeForCloudWrite(noted), { merge: true });
    },
  };
}

/** The account's entry. Null for devices of the staff, and for accounts without a name, which the makers don't list. */
export function findOwnDirectoryEntry(): DocumentReference | null {
  const user = backendAuth.currentUser;
  return user && !user.isAnonymous && user.uid === getAccountDataOwner() ? developerClientDoc(user.uid) : null;
}

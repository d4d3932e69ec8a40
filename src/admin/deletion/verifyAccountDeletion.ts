import { type CollectionReference, getCountFromServer, getDocFromServer, query, where } from "firebase/firestore";
import {
  developerClientDoc,
  ownerCollection,
  publicCatalogOrdersCollection,
  publicCatalogsCollection,
  publicCustomerFormsCollection,
} from "../../core/backend/accountPaths";
import { runDeletionStep } from "../../core/backend/cloudErrors";
import { isAccountDeletedRecord } from "../../core/rules/directoryRows";
import { storeDataCollections } from "../../core/rules/storeCollections";

/** Rejects while the cloud still has data of the account, so that nobody is told too early that it is deleted. */
export async function verifyAccountDeletion(uid: string): Promise<void> {
  const publicCollections = [
    publicCatalogsCollection(),
    publicCatalogOrdersCollection(),
    publicCustomerFormsCollection(),
  ];
  const counts = await Promise.all([
    ...storeDataCollections.map((name) => countLeft(ownerCollection(uid, name))),
    ...publicCollections.map((collection) => countLeft(collection, uid)),
    countDirectoryRecord(uid),
  ]);
  const count = counts.reduce((total, left) => total + left, 0);
  if (count > 0) throw new Error(`Quedaron ${count} documentos después del borrado total.`);
}

const check = <Result>(collectionName: string, read: () => Promise<Result>) =>
  runDeletionStep("account-verification", collectionName, read);

function countLeft(collection: CollectionReference, ownerUid?: string): Promise<number> {
  const records = ownerUid ? query(collection, where("ownerUid", "==", ownerUid)) : collection;
  return check(collection.id, async () => (await getCountFromServer(records)).data().count);
}

/**
 * The directory of Quorvi's staff keeps an entry for each deleted account. It only counts when it isn't marked as
 * deleted.
 */
function countDirectoryRecord(uid: string): Promise<number> {
  return check("developer_clients", async () => {
    const record = await getDocFromServer(developerClientDoc(uid));
    return record.exists() && !isAccountDeletedRecord(record.data()) ? 1 : 0;
  });
}

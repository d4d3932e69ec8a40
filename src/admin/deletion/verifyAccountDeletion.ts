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

/** Nobody is told that an account is gone while the cloud still has something of it. */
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

/** The makers' directory remembers that there was an account. */
function countDirectoryRecord(uid: string): Promise<number> {
  return check("developer_clients", async () => {
    const record = await getDocFromServer(developerClientDoc(uid));
    return record.exists() && !isAccountDeletedRecord(record.data()) ? 1 : 0;
  });
}

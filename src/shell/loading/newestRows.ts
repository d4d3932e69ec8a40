/*
 * Brings rows from the cloud into a store's list, either by listening to its newest records or by
 * reading its wallet configurations once. Both turn documents into rows in the same way and hand
 * them to takeOver with the list they belong to. Errors end as a warning in the console, so
 * callers needn't catch them.
 */
import { getDocsFromServer, limit, onSnapshot, type QueryDocumentSnapshot, query, where } from "firebase/firestore";
import { accountCollection } from "../../core/backend/accountPaths";
import { getLiveListenerLimit, type SyncedCollection } from "../../core/backend/collectionSettings";
import { countFirestoreListener, trackFirestoreRead } from "../../core/diagnostics/firestoreDebug/listenerTrackers";
import { logBootDebug } from "../../core/diagnostics/supportSwitches";
import { buildStoreRecentQuery } from "../../local-first/pagedReads";
import { getStoreList, takeOver } from "./collectionReads";
import { waitForRestingPage } from "./restingPage";

/**
 * The document's id comes last, so it wins over a field called `id` in the data.
 */
const toRow = (row: QueryDocumentSnapshot) => ({ ...row.data(), id: row.id });

/** Shows what happens to a store's newest records as it happens, until the returned function is called. */
export function followNewestRows(name: SyncedCollection, storeId: string): () => void {
  const target = getStoreList(name, storeId);
  const rowLimit = getLiveListenerLimit(name);
  const listener = countFirestoreListener({
    key: `feature:${target.tab}:${storeId}:${name}`,
    module: name,
    collectionPath: `account/${name}:store:${storeId}:recent:${rowLimit}`,
  });
  // The subscription itself ends later than the following does. This flag drops what still arrives
  // in between.
  let isFollowed = true;
  const stop = onSnapshot(
    buildStoreRecentQuery({ collectionRef: accountCollection(name), storeId, rowLimit }),
    (snapshot) => {
      if (!isFollowed) return;
      // A removed entry may only have left the newest ones, or be deleted: the next reading tells.
      const changed = snapshot.docChanges().filter(({ type }) => type !== "removed");
      // The first snapshot reports each of its rows as added, so it counts them all. Later ones
      // count only what changed.
      listener.countSnapshot(changed.length);
      // The listener can't wait for this, so a failure is caught here and would otherwise be an
      // unhandled rejection.
      takeOver(
        target,
        changed.map(({ doc }) => toRow(doc)),
      ).catch((error) => console.warn(`No se pudo actualizar el cache local de ${name}:`, error));
    },
    (error) => {
      if (!isFollowed) return;
      console.warn(`Error loading feature ${name}:`, error);
      logBootDebug("feature collection error", { collection: name, code: error.code });
    },
  );
  // The flag falls at once, while the subscription is only stopped when the page rests. Turning
  // the two around would let late rows through.
  return () => {
    isFollowed = false;
    listener.close();
    void waitForRestingPage().then(stop);
  };
}

/** The accounts and wallets that payments go to. A sale asks for them, long before years of movements are read. */
export async function readWalletConfigurations(storeId: string): Promise<void> {
  const ofStore = query(accountCollection("finances"), where("storeId", "==", storeId));
  // At most 100 come back, and any beyond that are left out without a sign.
  const configurations = query(ofStore, where("paymentWalletMovementType", "==", "wallet_config"), limit(100));
  const target = getStoreList("finances", storeId);
  try {
    const reading = {
      key: `wallet-config:${storeId}`,
      module: "finances",
      collectionPath: `account/finances:store:${storeId}:wallet-config`,
    };
    // Asks the server and not Firestore's cache, so it fails without a network and the list stays
    // as it was. The last argument tells the tracker how many documents were read.
    const answer = await trackFirestoreRead(
      reading,
      () => getDocsFromServer(configurations),
      ({ size }) => size,
    );
    await takeOver(target, answer.docs.map(toRow));
  } catch (error) {
    console.warn("No se pudieron actualizar las cuentas financieras:", error);
  }
}

import { getDocFromServer } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { toFields } from "../../core/rules/cloudValues";
import type { BackupPreview } from "../../local-first/backup/backupPreview";
import { useCollections } from "../state/collections";

/**
 * Says why the backup of another store can't be merged into the open one; empty if it can. Its records keep their ids, which
 * are unique in the account: as long as that store exists, whoever deleted one of them here would delete it there too. Of a
 * store that is gone, or of another account, the file may be all that is left.
 */
export async function describeOtherStoreBackup({ storeId, storeName }: BackupPreview): Promise<string> {
  const known = useCollections.getState().stores.find(({ id }) => id === storeId);
  const tell = (name: unknown, remedy: string) => `Este archivo es de ${name || "otra tienda"}. ${remedy}`;
  try {
    // This device may not know all stores, or one that was deleted on another device.
    const store = await awaitCloudWrite(() => getDocFromServer(accountDoc("stores", storeId)));
    return store.exists() ? tell(store.get("name"), OPEN_IT) : "";
  } catch (error) {
    // The cloud keeps nobody from a store that doesn't exist.
    const isThere = known !== undefined || toFields(error).code === "permission-denied";
    return tell(known?.name || storeName, isThere ? OPEN_IT : CONNECT_FIRST);
  }
}

const OPEN_IT = "Abre esa tienda para recuperarlo.";
const CONNECT_FIRST = "Conéctate a internet para saber si se puede mezclar aquí.";

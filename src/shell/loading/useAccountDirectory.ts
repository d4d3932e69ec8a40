import { limit, onSnapshot, query } from "firebase/firestore";
import { useEffect, useState } from "react";
import { type AccountDirectory, MAX_ACCOUNTS, toDirectoryRecord } from "../../admin/backOffice/accountDirectory";
import { developerClientsCollection } from "../../core/backend/accountPaths";
import { countFirestoreListener } from "../../core/diagnostics/firestoreDebug/listenerTrackers";

const UNREAD: AccountDirectory = { accounts: [], state: "loading" };

/** All accounts, for Quorvi's own people, as they change. */
export function useAccountDirectory(isAllowed: boolean): AccountDirectory {
  const [directory, setDirectory] = useState(UNREAD);
  useEffect(() => {
    if (!isAllowed) return;
    const listener = countFirestoreListener({
      key: "feature:developer:developer_clients",
      module: "developer_clients",
      collectionPath: `developer_clients:${MAX_ACCOUNTS}`,
    });
    const stop = onSnapshot(
      query(developerClientsCollection(), limit(MAX_ACCOUNTS)),
      (snapshot) => {
        listener.countSnapshot(snapshot.docChanges().length);
        setDirectory({ accounts: snapshot.docs.map(toDirectoryRecord), state: "ready" });
      },
      (error) => {
        console.warn("No se pudo leer el directorio de cuentas:", error);
        setDirectory({ accounts: [], state: "failed" });
      },
    );
    return () => {
      stop();
      listener.close();
      setDirectory(UNREAD);
    };
  }, [isAllowed]);
  return directory;
}

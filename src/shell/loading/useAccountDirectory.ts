/*
 * Joins the results of live queries into one directory for a React component. Each query's latest
 * rows stay in a slot of their own, and a snapshot of either rebuilds the directory from both.
 * When permission goes or the component unmounts, the listeners end and the directory is back to
 * loading.
 */
import { onSnapshot, type Query, type QueryDocumentSnapshot } from "firebase/firestore";
import { useEffect, useState } from "react";
import {
  type AccountDirectory,
  buildDirectoryQueries,
  MAX_ACCOUNTS,
  readDirectory,
} from "../../admin/backOffice/accountDirectory";
import { countFirestoreListener } from "../../core/diagnostics/firestoreDebug/listenerTrackers";

const UNREAD: AccountDirectory = { accounts: [], state: "loading" };

/** The clients' accounts, for Quorvi's own people, as they change. */
export function useAccountDirectory(isAllowed: boolean): AccountDirectory {
  const [directory, setDirectory] = useState(UNREAD);
  useEffect(() => {
    if (!isAllowed) return;
    const listener = countFirestoreListener({
      key: "feature:developer:developer_clients",
      module: "developer_clients",
      collectionPath: `developer_clients:${MAX_ACCOUNTS}`,
    });
    const found: QueryDocumentSnapshot[][] = [];
    const follow = (wanted: Query, place: number) =>
      onSnapshot(
        wanted,
        (snapshot) => {
          listener.countSnapshot(snapshot.docChanges().length);
          found[place] = snapshot.docs;
          const [waiting, newest] = found;
          // An empty result is still an array, so this waits for both answers, not for rows in
          // both.
          if (waiting && newest) setDirectory({ accounts: readDirectory(waiting, newest), state: "ready" });
        },
        (error) => {
          console.warn("No se pudo leer el directorio de cuentas:", error);
          setDirectory({ accounts: [], state: "failed" });
        },
      );
    // The index that map passes becomes the place in found, so the order of the queries decides
    // which is waiting and which is newest.
    const stops = buildDirectoryQueries().map(follow);
    return () => {
      for (const stop of stops) stop();
      listener.close();
      setDirectory(UNREAD);
    };
  }, [isAllowed]);
  return directory;
}

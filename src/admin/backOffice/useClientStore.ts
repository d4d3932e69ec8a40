import { onSnapshot, query, where } from "firebase/firestore";
import { useEffect, useState } from "react";
import { ownerDoc, publicCatalogsCollection } from "../../core/backend/accountPaths";
import { trackBackOfficePanel } from "../../core/diagnostics/firestoreDebug/panelTrackers";
import type { Fields } from "../../core/rules/cloudValues";

/** A client's store as the cloud has it now, since the directory's copy may be older. */
interface ClientStore {
  /** Undefined until it was read, and when that fails. */
  store: Fields | undefined;
  /** The public documents of the store's catalog, one for each of its names. */
  catalogs: readonly Fields[] | undefined;
}

const UNREAD: ClientStore = { store: undefined, catalogs: undefined };

export function useClientStore(uid: string, storeId: string): ClientStore {
  const [client, setClient] = useState(UNREAD);
  useEffect(() => {
    if (!uid || !storeId) return;
    const tellFailure = (error: unknown) => console.warn("No se pudo leer la tienda de la cuenta:", error);
    const show = (change: Partial<ClientStore>) => setClient((before) => ({ ...before, ...change }));
    const ofStore = query(publicCatalogsCollection(), where("ownerUid", "==", uid), where("storeId", "==", storeId));
    const stops = [
      onSnapshot(ownerDoc(uid, "stores", storeId), (store) => show({ store: store.data() }), tellFailure),
      onSnapshot(
        ofStore,
        ({ docs }) => {
          show({ catalogs: docs.map((catalog) => catalog.data()) });
          const operation = "premium_store_approval_refresh";
          trackBackOfficePanel({ operation, resultCount: docs.length, remoteReadsEstimated: docs.length + 1 });
        },
        tellFailure,
      ),
    ];
    return () => {
      for (const stop of stops) stop();
      setClient(UNREAD);
    };
  }, [uid, storeId]);
  return client;
}

import { useEffect, useState } from "react";
import type { SyncedCollection } from "../../core/backend/collectionSettings";
import { useCanReachCloud } from "../state/cloudSession";
import { useSession } from "../state/session";
import { showDeviceList } from "./deviceLists";
import { readInTurn } from "./refreshCollections";

/** An empty list can mean a new store, or one that this device hasn't read yet: only the cloud tells them apart. */
export function useIsListKnown(name: SyncedCollection, storeId: string, hasRows: boolean): boolean {
  const isOnline = useSession((session) => session.isOnline);
  const canRead = useCanReachCloud();
  const [knownStoreId, setKnownStoreId] = useState("");
  const mustAsk = !hasRows && knownStoreId !== storeId && (canRead || !isOnline);
  useEffect(() => {
    if (!mustAsk) return;
    let isWaiting = true;
    const reading = canRead ? readInTurn(name, storeId) : showDeviceList(name, storeId);
    void reading.then(() => isWaiting && setKnownStoreId(storeId));
    return () => {
      isWaiting = false;
    };
  }, [mustAsk, canRead, name, storeId]);
  return hasRows || knownStoreId === storeId;
}

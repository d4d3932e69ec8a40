import { onSnapshot } from "firebase/firestore";
import { useEffect, useState } from "react";
import { ownerDoc } from "../core/backend/accountPaths";
import type { StoreRecord } from "../core/rules/accountRecords";
import { mergeRowsIntoState } from "./state/collections";

/** Follows the open store's record. False while the device shows it as it was the last time. */
export function useLiveStore(ownerUid: string, storeId: string): boolean {
  const [isCurrent, setIsCurrent] = useState(true);
  useEffect(
    () =>
      onSnapshot(
        ownerDoc(ownerUid, "stores", storeId),
        { includeMetadataChanges: true },
        (snapshot) => {
          setIsCurrent(!snapshot.metadata.fromCache);
          if (snapshot.exists()) mergeRowsIntoState("stores", [{ ...(snapshot.data() as StoreRecord), id: storeId }]);
        },
        () => setIsCurrent(false),
      ),
    [ownerUid, storeId],
  );
  return isCurrent;
}

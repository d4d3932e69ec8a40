import { onSnapshot } from "firebase/firestore";
import { useEffect } from "react";
import { accountDoc } from "../../core/backend/accountPaths";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { mergeRowsIntoState } from "../state/collections";

/** Keeps the open store's record as the cloud has it, whoever changes it. */
export function useLiveStore(storeId: string): void {
  useEffect(() => {
    if (!storeId) return;
    return onSnapshot(
      accountDoc("stores", storeId),
      (snapshot) => {
        if (snapshot.exists()) mergeRowsIntoState("stores", [{ ...(snapshot.data() as StoreRecord), id: storeId }]);
      },
      // Without access or without a network the store stays as the device knows it.
      () => {},
    );
  }, [storeId]);
}

import { useEffect } from "react";
import { useCanReachCloud } from "../state/cloudSession";
import { useOpenStore } from "../state/openStore";
import { showDeviceList } from "./deviceLists";
import { readUntilDone } from "./readUntilDone";
import { readInTurn } from "./refreshCollections";

/**
 * The sale page needs no store credit, and whoever starts there is told all the same of what is due. Until it was read once,
 * nothing that other devices change of it is either.
 */
export function useStoreCredit(): void {
  const { store, flags } = useOpenStore();
  const storeId = flags.fiadosEnabled ? (store?.id ?? "") : "";
  const canRead = useCanReachCloud();
  useEffect(() => {
    if (!storeId) return;
    if (!canRead) return void showDeviceList("layaways", storeId);
    let isNeeded = true;
    void readUntilDone(
      () => readInTurn("layaways", storeId),
      () => isNeeded,
    );
    return () => {
      isNeeded = false;
    };
  }, [storeId, canRead]);
}

import { useEffect } from "react";
import { useCanReachCloud } from "../state/cloudSession";
import { useOpenStore } from "../state/openStore";
import { showDeviceList } from "./deviceLists";
import { readInTurn } from "./refreshCollections";

/** The sale page needs no store credit, and whoever starts there is told all the same of what is due. */
export function useStoreCredit(): void {
  const { store, flags } = useOpenStore();
  const storeId = flags.fiadosEnabled ? (store?.id ?? "") : "";
  const canRead = useCanReachCloud();
  useEffect(() => {
    if (storeId) void (canRead ? readInTurn("layaways", storeId) : showDeviceList("layaways", storeId));
  }, [storeId, canRead]);
}

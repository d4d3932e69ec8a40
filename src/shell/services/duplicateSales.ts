import { useEffect } from "react";
import { createSaleConsolidation } from "../../orders/duplicateSales/consolidateSales";
import { onCloudRecordsReceived } from "../actions/cloudRecords";
import { dropDeletedRecords } from "../actions/record";
import { useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useFullReadings } from "../state/fullReadings";
import { useSession } from "../state/session";
import { getActiveStoreId, isMatrixAdmin } from "../state/storeViews";
import { touchLocalSyncMarkers } from "./localSyncMarkers";
import { showNotification } from "./notices";

const consolidateDuplicateSales = createSaleConsolidation({
  onRecordsDeleted: dropDeletedRecords,
  onCloudRecordsReceived,
  announceChange: (storeId) =>
    void touchLocalSyncMarkers(["sales", "orders"], { storeId, reason: "legacy-sale-edit-duplicate-repair" }),
  showNotification,
});

/** Removes the copies that an earlier way of editing sales has left, once an administrator's device knows all sales. */
export function useDuplicateSaleRepair(): void {
  const isAdministrator = useSession(isMatrixAdmin);
  const canRepair = useCanReachCloud() && isAdministrator;
  const storeId = useSession(getActiveStoreId);
  const hasSales = useCollections(({ sales }) => sales.some((sale) => sale.storeId === storeId));
  const fullReadings = useFullReadings();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a full reading can be the one that makes all sales known
  useEffect(() => {
    if (canRepair && hasSales) void consolidateDuplicateSales(storeId);
  }, [canRepair, hasSales, storeId, fullReadings]);
}

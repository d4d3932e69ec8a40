import { useEffect } from "react";
import { repairStoreDefaults } from "../../admin/stores/repairStoreDefaults";
import { addGeneralCustomer } from "../../customers/generalCustomer";
import { useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useFullReadings } from "../state/fullReadings";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";

/** Stores from older versions lack what later ones rely on. */
export function useStoreRepairs(): void {
  const canRepair = useCanReachCloud();
  const storeId = useSession(getActiveStoreId);
  const store = useCollections(({ stores }) => stores.find(({ id }) => id === storeId));
  const hasProducts = useCollections(({ inventory }) => inventory.some((product) => product.storeId === storeId));
  const customers = useCollections((collections) => getStoreRecords(collections.customers, storeId));

  useEffect(() => {
    if (canRepair && hasProducts && store) repairStoreDefaults(store);
  }, [canRepair, hasProducts, store]);

  const fullReadings = useFullReadings();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a full reading can be the one that makes all customers known
  useEffect(() => {
    if (canRepair && store?.id) void addGeneralCustomer(store.id, customers);
  }, [canRepair, customers, store?.id, fullReadings]);
}

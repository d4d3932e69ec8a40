import type { DocumentData, DocumentReference } from "firebase/firestore";
import { useEffect } from "react";
import { accountDoc } from "../../core/backend/accountPaths";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { runNonCriticalWrite } from "../../core/backend/nonCriticalWrites";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { isGeneralCustomer } from "../../customers/customerList";
import type { CustomerRecord } from "../../customers/customerRecord";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { listCachedKeys } from "../../local-first/recordCache";
import { useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useFullReadings } from "../state/fullReadings";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";

/** Each once while the application runs. */
const repaired = new Set<string>();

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

/** A store that has products keeps an inventory, also when it was made before anybody could choose. */
function repairStoreDefaults({ id, inventoryEnabled }: StoreRecord): void {
  const repair = `${id}:inventory-default`;
  if (inventoryEnabled !== undefined || repaired.has(repair)) return;
  repaired.add(repair);
  repairInCloud("store defaults repair", accountDoc("stores", id), (store) => {
    if (!store || store.inventoryEnabled !== undefined) return undefined;
    const requireProfileSelection = Boolean(store.requireProfileSelection);
    return { inventoryEnabled: true, requireProfileSelection, repairedDefaultsAt: new Date().toISOString() };
  });
}

/** What is missing here may have been chosen elsewhere since this device last heard of it: the cloud's record decides. */
function repairInCloud(
  label: string,
  place: DocumentReference,
  findMissing: (stored: DocumentData | undefined) => object | undefined,
): void {
  runNonCriticalWrite(label, () =>
    runCloudTransaction(place.firestore, async (transaction) => {
      const missing = findMissing((await transaction.get(place)).data());
      if (missing) transaction.set(place, missing, { merge: true });
    }),
  );
}

/** Stands for whoever buys without a name. Only when all customers are known can it be missing. */
async function addGeneralCustomer(storeId: string, customers: readonly CustomerRecord[]): Promise<void> {
  const repair = `${storeId}:general-customer`;
  if (customers.some(isGeneralCustomer) || repaired.has(repair)) return;
  const customerDoc = accountDoc("customers", `general-${storeId}`);
  const state = await readCollectionSyncState(storeId, "customers");
  const keys = await listCachedKeys("customers", storeId);
  if (!state?.baselineComplete || keys.length !== customers.length || repaired.has(repair)) return;
  repaired.add(repair);
  const now = getCloudTime();
  const general = {
    storeId,
    name: "General",
    phone: "0",
    document: "0",
    email: "general@clientes.invalid",
    address: "",
    neighborhood: "",
    city: "",
    department: "",
    isGeneralCustomer: true,
    createdAt: now,
    updatedAt: now,
  };
  // One id for all devices: two that find it missing at the same moment make one customer.
  repairInCloud("general customer repair", customerDoc, (customer) => (customer ? undefined : general));
}

import { accountDoc } from "../core/backend/accountPaths";
import { getCloudTime } from "../core/backend/cloudTime";
import { fillInMissing } from "../core/backend/fillInMissing";
import { readCollectionSyncState } from "../local-first/collectionSyncState";
import { listCachedKeys } from "../local-first/recordCache";
import { isGeneralCustomer } from "./customerList";
import type { CustomerRecord } from "./customerRecord";

/** Stores that were looked at since the application started. */
const repaired = new Set<string>();

/**
 * Gives a store from an older version the customer who stands for whoever buys without a name. `customers` are those that
 * this device shows: only when they are all can that one be missing.
 */
export async function addGeneralCustomer(storeId: string, customers: readonly CustomerRecord[]): Promise<void> {
  if (customers.some(isGeneralCustomer) || repaired.has(storeId)) return;
  const state = await readCollectionSyncState(storeId, "customers");
  const keys = await listCachedKeys("customers", storeId);
  if (!state?.baselineComplete || keys.length !== customers.length || repaired.has(storeId)) return;
  repaired.add(storeId);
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
  const place = accountDoc("customers", `general-${storeId}`);
  fillInMissing("general customer repair", place, (customer) => (customer ? undefined : general));
}

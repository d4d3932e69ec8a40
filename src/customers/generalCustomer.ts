import { accountDoc } from "../core/backend/accountPaths";
import { getCloudTime } from "../core/backend/cloudTime";
import { fillInMissing } from "../core/backend/fillInMissing";
import { readCollectionSyncState } from "../local-first/collectionSyncState";
import { listCachedKeys } from "../local-first/recordCache";
import { isGeneralCustomer } from "./customerList";
import type { CustomerRecord } from "./customerRecord";

/** The stores that were checked since the application started. */
const repaired = new Set<string>();

/**
 * Adds the customer who stands for buyers without a name to a store from an older version. `customers` has to be
 * complete, or that customer may exist already.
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
  // The same id on all devices, so that two of them can't add it twice.
  const place = accountDoc("customers", `general-${storeId}`);
  fillInMissing("general customer repair", place, (customer) => (customer ? undefined : general));
}

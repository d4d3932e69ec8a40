import type { CustomerRecord } from "../../customers/customerRecord";
import { useCollections } from "../state/collections";
import { getStoreRecords } from "../state/storeRecords";
import { readWholeList } from "./wholeLists";

/** Rejects when not all of them can be had now. */
export async function readAllCustomers(storeId: string): Promise<readonly CustomerRecord[]> {
  if (!(await readWholeList("customers", storeId))) throw new Error("customers-incomplete");
  return getStoreRecords(useCollections.getState().customers, storeId);
}

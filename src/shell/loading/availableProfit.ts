import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { useLocalSummaries } from "../state/localSummaries";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { catchUpLocalSummaries } from "./localSummaries";

/**
 * What can be taken out of the open store's earnings, as its page of finances shows it. Undefined on a device that doesn't
 * have all of its sales: what those add up to says nothing.
 */
export async function readAvailableProfit(): Promise<number | undefined> {
  const storeId = getActiveStoreId(useSession.getState());
  const states = await Promise.all(
    ["sales", "orders", "finances"].map((name) => readCollectionSyncState(storeId, name)),
  );
  if (!states.every((state) => state?.baselineComplete)) return undefined;
  if (!(await catchUpLocalSummaries(storeId, "supplier-payment"))) return undefined;
  const profit = useLocalSummaries.getState().financeYear?.data.availableProfit;
  return typeof profit === "number" ? profit : undefined;
}

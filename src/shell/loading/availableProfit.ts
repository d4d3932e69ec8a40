import { withTimeout } from "../../core/runtime/timeLimits";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { useLocalSummaries } from "../state/localSummaries";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { catchUpLocalSummaries } from "./localSummaries";

/** Nobody who wants to pay waits longer for it. */
const READ_LIMIT_MS = 5_000;

/**
 * What can be taken out of the open store's earnings, as its page of finances shows it. Undefined on a device that doesn't
 * have all of its sales: what those add up to says nothing.
 */
export function readAvailableProfit(): Promise<number | undefined> {
  return withTimeout(addUpProfit(getActiveStoreId(useSession.getState())), READ_LIMIT_MS).catch(() => undefined);
}

async function addUpProfit(storeId: string): Promise<number | undefined> {
  const states = await Promise.all(
    ["sales", "orders", "finances"].map((name) => readCollectionSyncState(storeId, name)),
  );
  const isWhole = states.every((state) => state?.baselineComplete);
  if (!isWhole || !(await catchUpLocalSummaries(storeId, "supplier-payment"))) return undefined;
  const profit = useLocalSummaries.getState().financeYear?.data.availableProfit;
  return typeof profit === "number" ? profit : undefined;
}

import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { withTimeout } from "../../core/runtime/timeLimits";
import { readKeptAvailable } from "../../finance/panel/summaryFigures";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { getPurchaseFunds } from "../../suppliers/purchaseMoney";
import { useCollections } from "../state/collections";
import { useLocalSummaries } from "../state/localSummaries";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId } from "../state/storeViews";
import { catchUpLocalSummaries } from "./localSummaries";

/** Somebody who wants to pay a supplier doesn't wait longer than this. */
const READ_LIMIT_MS = 5_000;

/**
 * What the open store has for its suppliers, as its page of finances shows it. Undefined on a device that doesn't have all
 * of its sales: what those add up to says nothing.
 */
export function readAvailableFunds(): Promise<number | undefined> {
  return withTimeout(addUpFunds(getActiveStoreId(useSession.getState())), READ_LIMIT_MS).catch(() => undefined);
}

async function addUpFunds(storeId: string): Promise<number | undefined> {
  const states = await Promise.all(
    ["sales", "orders", "finances"].map((name) => readCollectionSyncState(storeId, name)),
  );
  const isWhole = states.every((state) => state?.baselineComplete);
  if (!isWhole || !(await catchUpLocalSummaries(storeId, "supplier-payment"))) return undefined;
  const store = getActiveStore(useSession.getState(), useCollections.getState());
  const { financeYear } = useLocalSummaries.getState();
  return financeYear ? getPurchaseFunds(readKeptAvailable(financeYear), isRestaurantModeEnabled(store)) : undefined;
}

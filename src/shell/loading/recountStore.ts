import type { StoreCollection } from "../../core/rules/storeCollections";
import { getAccountEpoch } from "../state/resetAccount";
import { refreshLocalSummaries } from "./localSummaries";

const COUNTED: readonly StoreCollection[] = ["sales", "orders", "finances"];

const SETTLING_MS = 100;

/** Stores that wait to be added up without what has just been deleted, or with what came back. */
const waitingStores = new Set<string>();

/** A cancelled order takes several records along: adding up once, after the last of them, is enough. */
export function recountStore(storeId: string, changed: StoreCollection): void {
  if (!storeId || !COUNTED.includes(changed) || waitingStores.has(storeId)) return;
  const epoch = getAccountEpoch();
  waitingStores.add(storeId);
  setTimeout(() => {
    waitingStores.delete(storeId);
    if (epoch === getAccountEpoch()) void refreshLocalSummaries({ storeId, source: `${changed}-delete-rebuild` });
  }, SETTLING_MS);
}

import { useEffect } from "react";
import { trackLocalSummaryUpdate } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { useToday } from "../services/today";
import { noSummaries, useLocalSummaries } from "../state/localSummaries";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { refreshLocalSummaries, reloadLocalSummaries } from "./localSummaries";

/** Has at hand what the open store adds up to, also when a month or a year begins while the application stays open. */
export function useStoreSummaries(): void {
  const storeId = useSession(getActiveStoreId);
  const month = useToday().slice(0, 7);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each month and each year has summaries of its own
  useEffect(() => {
    // The money of the store that was open before is none of this one's.
    useLocalSummaries.setState(noSummaries);
    if (storeId) openSummaries(storeId).catch((error) => console.warn("The summaries could not be read:", error));
  }, [storeId, month]);
}

async function openSummaries(storeId: string): Promise<void> {
  await reloadLocalSummaries(storeId);
  const { financeYear, salesMonth, ordersMonth } = useLocalSummaries.getState();
  const count = [financeYear, salesMonth, ordersMonth].filter(Boolean).length;
  if (count) trackLocalSummaryUpdate({ storeId, module: "all", operation: "hit", count });
  if (financeYear) return;
  // A device that is new to the store has nothing to add up yet.
  const sales = await readCollectionSyncState(storeId, "sales");
  if (sales?.baselineComplete) await refreshLocalSummaries({ storeId, source: "year-begins" });
}

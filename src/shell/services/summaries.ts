import { useEffect } from "react";
import { keepSummaries } from "../loading/summaryUpkeep";
import { noSummaries, useLocalSummaries } from "../state/localSummaries";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { useToday } from "./today";

/** Keeps what the open store adds up to, from the first idle moment on, and anew when a month or a year begins. */
export function useLocalSummaryUpkeep(): void {
  const storeId = useSession(getActiveStoreId);
  const month = useToday().slice(0, 7);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each month and each year has summaries of its own
  useEffect(() => {
    // The money of the store that was open before is none of this one's.
    useLocalSummaries.setState(noSummaries);
    if (storeId) return keepSummaries(storeId);
  }, [storeId, month]);
}

import { useEffect } from "react";
import { keepSummaries } from "../loading/summaryUpkeep";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/** Keeps what the open store adds up to, from the first idle moment on. */
export function useLocalSummaryUpkeep(): void {
  const storeId = useSession(getActiveStoreId);
  useEffect(() => {
    if (storeId) return keepSummaries(storeId);
  }, [storeId]);
}

import { useEffect } from "react";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { pruneGuideImageCache } from "../../shipping/guidePdf/guideFileCache";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/** Old guides leave the device, also where nobody sends one any more. */
export function useGuideImageCleaning(): void {
  const storeId = useSession(getActiveStoreId);
  useEffect(() => {
    if (!storeId) return;
    void waitForIdlePage({ limitMs: 5_000, fallbackMs: 2_000 })
      .then(() => pruneGuideImageCache())
      .catch(() => {});
  }, [storeId]);
}

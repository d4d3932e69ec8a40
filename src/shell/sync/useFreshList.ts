import { useEffect } from "react";
import type { loadReversalOperations, loadSyncCenterItems } from "./syncCenterLists";
import { followOutbox } from "./watchOutbox";

/** What is sent while somebody looks goes from the list. */
export function useFreshList(
  isOpen: boolean,
  load: typeof loadSyncCenterItems | typeof loadReversalOperations,
  /** Counts as an opening of the screen. */
  trackOpen = true,
): void {
  useEffect(() => {
    if (!isOpen) return;
    void load({ trackOpen });
    return followOutbox(() => load({ isQuiet: true }));
  }, [isOpen, load, trackOpen]);
}

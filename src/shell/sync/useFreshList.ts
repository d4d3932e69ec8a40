import { useEffect } from "react";
import type { loadReversalOperations, loadSyncCenterItems } from "./syncCenterLists";
import { followOutbox } from "./watchOutbox";

/** Reads the list again while somebody looks at it, so that sent changes disappear. */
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

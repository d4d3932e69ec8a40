import { useSyncExternalStore } from "react";
import { onStoredListChange } from "./storedList";

let changeCount = 0;

/** A number that changes with the device's own lists, for components that show one. */
export const useStoredListChanges = (): number => useSyncExternalStore(followChanges, () => changeCount);

function followChanges(onChange: () => void): () => void {
  return onStoredListChange(() => {
    changeCount += 1;
    onChange();
  });
}

import { useSyncExternalStore } from "react";
import { onStoredListChange } from "./storedList";

let changeCount = 0;

/** Another number after each change of the device's own lists, for whoever shows one. */
export const useStoredListChanges = (): number => useSyncExternalStore(followChanges, () => changeCount);

function followChanges(onChange: () => void): () => void {
  return onStoredListChange(() => {
    changeCount += 1;
    onChange();
  });
}

import { useEffect, useState } from "react";
import { isUpdateInProgress } from "../core/startup/updateMarks";

/** Makes the browser ask before the page closes, because unsaved changes would be lost. */
export function useUnloadWarning(hasUnsavedChanges: boolean): void {
  useEffect(() => {
    if (!hasUnsavedChanges) return;
    const ask = (event: BeforeUnloadEvent) => {
      if (isUpdateInProgress()) return;
      event.preventDefault();
      // Some browsers only ask when this is set.
      event.returnValue = "";
    };
    window.addEventListener("beforeunload", ask);
    return () => window.removeEventListener("beforeunload", ask);
  }, [hasUnsavedChanges]);
}

const PREMIUM_DIRTY = "quorvi:store-settings-premium-dirty";

/** Announces whether the online store has unsaved changes, whichever screen contains them. */
export function notifyPremiumSettingsDirty(dirty: boolean): void {
  globalThis.window?.dispatchEvent(new CustomEvent(PREMIUM_DIRTY, { detail: { dirty } }));
}

export function usePremiumSettingsDirty(): boolean {
  const [isDirty, setIsDirty] = useState(false);
  useEffect(() => {
    const hear = (event: Event) => setIsDirty((event as CustomEvent<{ dirty: boolean }>).detail.dirty);
    window.addEventListener(PREMIUM_DIRTY, hear);
    return () => window.removeEventListener(PREMIUM_DIRTY, hear);
  }, []);
  return isDirty;
}

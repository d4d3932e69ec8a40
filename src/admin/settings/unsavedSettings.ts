import { useEffect } from "react";
import { readStored } from "../../core/runtime/deviceStorage";

declare global {
  interface Window {
    __quorviBypassBeforeUnload?: boolean;
    __quorviAppUpdateInProgress?: boolean;
  }
}

/** An update that was agreed to reloads the page by itself, and must not stop at a question. */
function isUpdating(): boolean {
  return (
    window.__quorviBypassBeforeUnload === true ||
    window.__quorviAppUpdateInProgress === true ||
    readStored("quorvi-app-update-bypass-beforeunload", "sessionStorage") === "1"
  );
}

/** The browser asks before the page goes, and with it what was typed. */
export function useUnloadWarning(hasUnsavedChanges: boolean): void {
  useEffect(() => {
    if (!hasUnsavedChanges) return;
    const ask = (event: BeforeUnloadEvent) => {
      if (isUpdating()) return;
      event.preventDefault();
      // Some browsers ask only for this.
      event.returnValue = "";
    };
    window.addEventListener("beforeunload", ask);
    return () => window.removeEventListener("beforeunload", ask);
  }, [hasUnsavedChanges]);
}

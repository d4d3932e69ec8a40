import { readStored, removeStored, writeStored } from "../runtime/deviceStorage";

/**
 * A reload that Quorvi itself starts must not stop at "leave this page?". Screens with unsaved changes skip their prompt
 * while one of these marks is set.
 */
declare global {
  interface Window {
    __quorviBypassBeforeUnload?: boolean;
    __quorviAppUpdateInProgress?: boolean;
  }
}

const STORED_MARK = "quorvi-app-update-bypass-beforeunload";

export function markUpdateInProgress(): void {
  window.__quorviBypassBeforeUnload = true;
  window.__quorviAppUpdateInProgress = true;
  writeStored(STORED_MARK, "1", "sessionStorage");
}

export function isUpdateInProgress(): boolean {
  return (
    window.__quorviBypassBeforeUnload === true ||
    window.__quorviAppUpdateInProgress === true ||
    readStored(STORED_MARK, "sessionStorage") === "1"
  );
}

/** Clears the marks after an update that came to nothing. */
export function clearUpdateMarks(): void {
  window.__quorviBypassBeforeUnload = false;
  window.__quorviAppUpdateInProgress = false;
  clearStoredUpdateMark();
}

/**
 * Clears the mark at the start of each document: one that outlived its reload would silence the prompt for the whole
 * tab.
 */
export function clearStoredUpdateMark(): void {
  removeStored(STORED_MARK, "sessionStorage");
}

/**
 * While the system's file picker is open, and a moment after, a press on "back" belongs to the picker. The back button
 * (`isNativeFilePickerBackBlocked`) reads the marks that are set here.
 */
declare global {
  interface Window {
    __quorviNativeFilePickerOpen?: boolean;
    /** Time until which presses on "back" are ignored. */
    __quorviNativeFilePickerBackBlockUntil?: number;
  }
}

const LONGEST_PICK_MS = 600_000;
const CLOSE_GRACE_MS = 2_500;
const CLEAN_UP_MS = 2_750;

/** Runs the task with the picker marked as open, and closed again whatever happens. */
export async function withFilePicker<Result>(task: () => Promise<Result>): Promise<Result> {
  markFilePicker(true);
  try {
    return await task();
  } finally {
    markFilePicker(false);
  }
}

function markFilePicker(isOpen: boolean): void {
  if (typeof window === "undefined") return;
  window.__quorviNativeFilePickerOpen = isOpen;
  window.__quorviNativeFilePickerBackBlockUntil = Date.now() + (isOpen ? LONGEST_PICK_MS : CLOSE_GRACE_MS);
  if (isOpen) return;
  setTimeout(() => {
    const isBlocked = Number(window.__quorviNativeFilePickerBackBlockUntil) > Date.now();
    if (!window.__quorviNativeFilePickerOpen && !isBlocked) window.__quorviNativeFilePickerBackBlockUntil = 0;
  }, CLEAN_UP_MS);
}

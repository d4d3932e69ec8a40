/*
 * Ends a count by closing it or by starting over, and tells the person how it went. Closing first
 * corrects the stock through closeVerification, then puts a fresh session in the store, and after
 * that keeps the result on the device and shares it with the cloud. The store's isClosing flag
 * bars a second closing while the corrections run. State and shell are read through getters when
 * they're needed, since both can change during a wait.
 */
import { ADJUSTMENT_UNSUPPORTED, closeVerification, MISSING_JUSTIFICATION, NO_EDIT_PERMISSION } from "./closeCount";
import { type InventoryVerificationHistory, KEPT_HISTORIES, mergeVerificationHistories } from "./countHistory";
import { createVerificationSession } from "./countSession";
import type { CountShell } from "./countShell";
import type { CountStore } from "./countState";
import { type CountTexts, DEVICE_IS_FULL } from "./countTexts";
import type { HistoryActions } from "./historyActions";

/** How a count ends: it is closed, or begun anew. */
export function createClosingActions(
  store: CountStore,
  getShell: () => CountShell,
  { keepHistories, shareHistory }: Pick<HistoryActions, "keepHistories" | "shareHistory">,
) {
  const { getState: get, setState: set } = store;
  const tell = (message: string, type?: "error") => getShell().showNotification(message, type);

  function begin(): void {
    const { storeId, selectedProfile } = getShell();
    // The resolutions go by item id, so they would apply to the new session if they stayed.
    set({
      session: createVerificationSession({ storeId, profile: selectedProfile }),
      view: "list",
      openItemId: "",
      scannedItemId: "",
      randomItemId: "",
      openHistoryId: "",
      isSearchFocused: false,
      isRestartAsked: false,
      typed: new Map(),
      resolutions: new Map(),
    });
  }

  function restart(): void {
    begin();
    tell(getShell().texts.processClearedNotice);
  }

  async function close(): Promise<void> {
    if (get().isClosing) return;
    set({ isClosing: true });
    const closed = await correctStock().finally(() => set({ isClosing: false }));
    if (!closed) return;
    // The counted items are cleared first, since the closed count may need the storage that they take.
    begin();
    // The closed count is passed as the second list, so it wins over a held one with the same id.
    // With 12 already held, the oldest drops out.
    const isKept = keepHistories(mergeVerificationHistories(get().histories, [closed]));
    const { texts } = getShell();
    const tellIsSaved = () => tell(texts.historySavedNotice(KEPT_HISTORIES));
    if (isKept) tellIsSaved();
    // The next count can begin before the cloud has answered.
    const isShared = await shareHistory(closed);
    // A count that is neither kept nor shared is reported as a full device. One that only the
    // cloud took is confirmed here, as nothing was told before.
    if (!isShared) tell(isKept ? texts.syncHistoryError : DEVICE_IS_FULL, "error");
    else if (!isKept) tellIsSaved();
  }

  /** Returns undefined if the count stays open. The person has then been told why. */
  async function correctStock(): Promise<InventoryVerificationHistory | undefined> {
    const { session, resolutions } = get();
    try {
      return await closeVerification({ ...getShell(), session, resolutions, profile: getShell().selectedProfile });
    } catch (error) {
      tell(explainFailure(error, getShell().texts), "error");
    }
  }

  return { restart, close };
}

function explainFailure(error: unknown, texts: CountTexts): string {
  const reasons: Record<string, string> = {
    [MISSING_JUSTIFICATION]: texts.missingResolutionNote,
    [NO_EDIT_PERMISSION]: texts.editPermissionError,
    [ADJUSTMENT_UNSUPPORTED]: texts.unsupportedAdjustmentError,
  };
  const known = error instanceof Error ? reasons[error.message] : undefined;
  if (!known) console.error("The count couldn't be closed:", error);
  return known ?? texts.finishError;
}

import { type InventoryVerificationHistory, mergeVerificationHistories } from "./countHistory";
import type { CountShell } from "./countShell";
import type { CountStore } from "./countState";
import { loadVerificationHistories, saveVerificationHistories } from "./countStorage";

export type HistoryActions = ReturnType<typeof createHistoryActions>;

/** The closed counts, on this device and in the cloud. */
export function createHistoryActions(store: CountStore, getShell: () => CountShell) {
  const { getState: get, setState: set } = store;
  const tell = (message: string, type?: "error") => getShell().showNotification(message, type);

  /**
   * Returns false if the count couldn't be sent. It then stays on this device alone until the counts are opened again.
   */
  async function shareHistory(history: InventoryVerificationHistory): Promise<boolean> {
    try {
      const saved = await getShell().onSaveCloudHistory(history);
      const takeOver = (histories: readonly InventoryVerificationHistory[]) =>
        histories.map((each) => (each.id === saved.id ? saved : each));
      set({ histories: takeOver(get().histories) });
      // The person may have left by now, and come back to close another count. So the stored list is read again.
      saveVerificationHistories(history.storeId, takeOver(loadVerificationHistories(history.storeId)));
      return true;
    } catch (error) {
      console.warn("A closed count stays on this device alone:", error);
      return false;
    }
  }

  /** Returns false when the device has no room for them. */
  function keepHistories(histories: readonly InventoryVerificationHistory[]): boolean {
    set({ histories });
    return saveVerificationHistories(getShell().storeId, histories);
  }

  /** Returns a function that drops the answer, for a screen that is closed before it arrives. */
  function loadHistories(): () => void {
    let isWanted = true;
    set({ areHistoriesLoading: true });
    getShell()
      .onLoadCloudHistories()
      .then(
        (fromCloud) => {
          if (!isWanted) return;
          keepHistories(mergeVerificationHistories(get().histories, fromCloud));
          void shareWaitingHistories();
        },
        () => isWanted && tell(getShell().texts.loadHistoryError, "error"),
      )
      .finally(() => isWanted && set({ areHistoriesLoading: false }));
    return () => {
      isWanted = false;
    };
  }

  async function shareWaitingHistories(): Promise<void> {
    for (const history of get().histories) if (!history.cloudSavedAt && !(await shareHistory(history))) return;
  }

  function askToDeleteHistory(id: string): void {
    const { texts, isMatrixAdmin, setConfirmDialog } = getShell();
    if (!isMatrixAdmin) {
      tell(texts.matrixDeleteError, "error");
      return;
    }
    setConfirmDialog({
      title: texts.deleteHistoryTitle,
      msg: texts.deleteHistoryMessage,
      confirmText: "Borrar",
      cancelText: "Cancelar",
      action: () => deleteHistory(id),
    });
  }

  async function deleteHistory(id: string): Promise<void> {
    try {
      await getShell().onDeleteCloudHistory(id);
    } catch (error) {
      console.warn("A closed count couldn't be deleted:", error);
      return tell(getShell().texts.historyDeleteError, "error");
    }
    set({ openHistoryId: "" });
    keepHistories(get().histories.filter((history) => history.id !== id));
    tell(getShell().texts.historyDeletedNotice);
  }

  return { keepHistories, shareHistory, loadHistories, askToDeleteHistory };
}

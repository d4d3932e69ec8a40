import { useCallback, useEffect, useState } from "react";
import type { LocalDbRecord } from "../../local-first/localDatabase";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import {
  clearLocalRecoveryHistoryEntry,
  type LocalRecoveryEntry,
  listLocalRecoveryHistory,
  restoreLocalRecoveryHistoryEntry,
} from "../../local-first/recoveryHistory";
import type { ShowNotification } from "../../ui/feedback/notification";

const SHOWN_ENTRIES = 80;

export interface RecoveryHistoryServices {
  /** Shows records that are back on the device to whoever has their list open. */
  onRecordsReturned: (storeName: LocalStoreName, records: readonly LocalDbRecord[]) => void;
  showNotification: ShowNotification;
}

/** Returns the records that were removed from this device's copy of a store because the cloud no longer had them. */
export function useRecoveryHistory(storeId: string, { onRecordsReturned, showNotification }: RecoveryHistoryServices) {
  const [entries, setEntries] = useState<LocalRecoveryEntry[]>([]);
  const [isLoading, setIsLoading] = useState(false);
  const [workingId, setWorkingId] = useState("");

  const load = useCallback(async () => {
    setIsLoading(true);
    const found = storeId ? await listLocalRecoveryHistory(storeId, { limit: SHOWN_ENTRIES }).catch(() => []) : [];
    setEntries(found);
    setIsLoading(false);
  }, [storeId]);
  useEffect(() => void load(), [load]);

  async function work(id: string, change: () => Promise<unknown>, success: string, failure: string): Promise<void> {
    if (!id) return;
    setWorkingId(id);
    try {
      await change();
      await load();
      showNotification(success);
    } catch (error) {
      console.warn("The history could not be changed:", error);
      showNotification(failure, "error");
    } finally {
      setWorkingId("");
    }
  }

  return {
    entries,
    isLoading,
    workingId,
    load,
    restore: ({ id }: LocalRecoveryEntry) =>
      work(
        id,
        async () => {
          const { entry, record } = await restoreLocalRecoveryHistoryEntry(id);
          onRecordsReturned(entry.localStoreName, [record]);
        },
        "Registro recuperado localmente. No se modifico la nube.",
        "No se pudo recuperar este registro local.",
      ),
    remove: ({ id }: LocalRecoveryEntry) =>
      work(
        id,
        () => clearLocalRecoveryHistoryEntry(id),
        "Entrada quitada del historial local.",
        "No se pudo limpiar esta entrada.",
      ),
  };
}

import { useCallback, useEffect, useState } from "react";
import type { LocalDbRecord } from "../../local-first/localDatabase";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import {
  clearLocalRecoveryHistoryEntry,
  type LocalRecoveryEntry,
  restoreLocalRecoveryHistoryEntry,
} from "../../local-first/recoveryHistory";
import type { ShowNotification } from "../../ui/feedback/notification";
import { listRecoverable } from "./listRecoverable";

export interface RecoveryHistoryServices {
  /** Shows records that are back on the device to whoever has their list open. */
  onRecordsReturned: (storeName: LocalStoreName, records: readonly LocalDbRecord[]) => void;
  showNotification: ShowNotification;
  /** When the store's books were last closed. What was deleted with them doesn't come back. */
  financesClosedAt: unknown;
}

/** Returns the records that were removed from this device's copy of a store because the cloud no longer had them. */
export function useRecoveryHistory(
  storeId: string,
  { onRecordsReturned, showNotification, financesClosedAt }: RecoveryHistoryServices,
) {
  const [entries, setEntries] = useState<LocalRecoveryEntry[]>([]);
  const [isLoading, setIsLoading] = useState(false);
  const [workingId, setWorkingId] = useState("");

  const load = useCallback(async () => {
    setIsLoading(true);
    setEntries(storeId ? await listRecoverable(storeId, financesClosedAt).catch(() => []) : []);
    setIsLoading(false);
  }, [storeId, financesClosedAt]);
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

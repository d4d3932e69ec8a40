import { isOfDeletedYear } from "../../finance/yearClose/deletedYear";
import { type LocalRecoveryEntry, listLocalRecoveryHistory } from "../../local-first/recoveryHistory";

const SHOWN_ENTRIES = 80;

/** What a person can have back from the device's history. What went with its closed year isn't offered. */
export async function listRecoverable(storeId: string, financesClosedAt: unknown): Promise<LocalRecoveryEntry[]> {
  const entries = await listLocalRecoveryHistory(storeId, { limit: Number.POSITIVE_INFINITY });
  return entries
    .filter(({ localStoreName, record }) => !isOfDeletedYear(localStoreName, record, financesClosedAt))
    .slice(0, SHOWN_ENTRIES);
}

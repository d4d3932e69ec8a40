import { getCollectionRemovalLabel } from "../../core/backend/collectionSettings";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { listLocalRecoveryHistory, MAX_ENTRIES_PER_STORE } from "../../local-first/recoveryHistory";
import { openTab } from "../actions/selectTab";
import { adminPanelRequest, requestScreen } from "../settings/screenRequests";
import { useOpenStore } from "../state/openStore";
import type { RemoteDeletionReport } from "./refreshCollections";

export const countRemoved = (reports: readonly RemoteDeletionReport[]) =>
  reports.reduce((sum, { count }) => sum + count, 0);

/** Who is told for the first time has had the device for years, perhaps: what went long ago is no news. */
const NEWS_MS = 7 * 24 * 60 * 60_000;

/** What went with this reading, and what had gone by itself since somebody was last told: most does, and nobody looks. */
export async function countUntoldRemovals(storeId: string, reports: readonly RemoteDeletionReport[]): Promise<number> {
  const key = `quorvi-removals-told-at:${storeId}`;
  const toldAt = readStored(key) ?? new Date(Date.now() - NEWS_MS).toISOString();
  const history = await listLocalRecoveryHistory(storeId, { limit: Number.POSITIVE_INFINITY });
  const untold = history.filter(
    ({ collectionName, deletedAtLocal }) => getCollectionRemovalLabel(collectionName) && deletedAtLocal > toldAt,
  );
  writeStored(key, new Date().toISOString());
  // The history keeps the newest only.
  return Math.max(untold.length, countRemoved(reports));
}

const mayRecover = () => useOpenStore.getState().flags.canManageStoreSettings;

/** Empty where none went. */
export function describeRemovals(count: number): string {
  if (count === 0) return "";
  const who = mayRecover() ? "Puedes" : "Un administrador puede";
  const recoverable = count > MAX_ENTRIES_PER_STORE ? `recuperar los últimos ${MAX_ENTRIES_PER_STORE}` : "recuperarlos";
  return `Sincronización aplicada: ${count} dato(s) borrado(s) en otro dispositivo también se quitaron aquí. ${who} ${recoverable} en Administración > Recuperación y backup.`;
}

/** To where they can be got back. Nobody is offered a page that isn't theirs. */
export const offerRecovery = () => (mayRecover() ? { label: "Abrir", onClick: openRecovery } : undefined);

function openRecovery(): void {
  if (openTab("admin")) requestScreen(adminPanelRequest, "recoveryBackup");
}

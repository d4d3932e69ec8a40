import { getCollectionRemovalLabel } from "../../core/backend/collectionSettings";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { listLocalRecoveryHistory, MAX_ENTRIES_PER_STORE } from "../../local-first/recoveryHistory";
import { openTab } from "../actions/selectTab";
import { adminPanelRequest, requestScreen } from "../settings/screenRequests";
import { useOpenStore } from "../state/openStore";
import type { RemoteDeletionReport } from "./refreshCollections";

export const countRemoved = (reports: readonly RemoteDeletionReport[]) =>
  reports.reduce((sum, { count }) => sum + count, 0);

/** How long a removal counts as news. A device may report for the first time after years. */
const NEWS_MS = 7 * 24 * 60 * 60_000;

/**
 * How many removed records are to be reported: those of this reading, and earlier ones that went unnoticed since the
 * last report.
 */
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

/** The text about removed records; empty if there are none. */
export function describeRemovals(count: number): string {
  if (count === 0) return "";
  const who = mayRecover() ? "Puedes" : "Un administrador puede";
  const recoverable = count > MAX_ENTRIES_PER_STORE ? `recuperar los últimos ${MAX_ENTRIES_PER_STORE}` : "recuperarlos";
  return `Sincronización aplicada: ${count} dato(s) borrado(s) en otro dispositivo también se quitaron aquí. ${who} ${recoverable} en Administración > Recuperación y backup.`;
}

/** A button that leads to where they can be restored. Missing if the person may not open that page. */
export const offerRecovery = () => (mayRecover() ? { label: "Abrir", onClick: openRecovery } : undefined);

function openRecovery(): void {
  if (openTab("admin")) requestScreen(adminPanelRequest, "recoveryBackup");
}

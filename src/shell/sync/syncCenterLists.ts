import { trackReversalPanel, trackSyncCenter } from "../../core/diagnostics/firestoreDebug/panelTrackers";
import { ensureLocalSchemaMarker } from "../../local-first/deviceMarkers";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { readReversalOperations, readSyncCenterSources } from "../../local-first/sync-center/readSyncCenter";
import { summarizeReversalQueue } from "../../local-first/sync-center/reversalQueue";
import {
  buildSyncCenterItems,
  type SyncCenterItem,
  summarizeSyncCenterItems,
} from "../../local-first/sync-center/syncCenterItems";
import { showNotification } from "../services/notices";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { useSyncCenter } from "../state/syncCenter";
import { explainError } from "./changeReasons";

interface LoadOptions {
  /** Counts as an opening of the screen. */
  trackOpen?: boolean;
  /** Keeps the shown list until the new one is there. */
  isQuiet?: boolean;
}

export async function loadSyncCenterItems({ trackOpen, isQuiet }: LoadOptions = {}): Promise<SyncCenterItem[]> {
  const session = useSession.getState();
  const storeId = getActiveStoreId(session);
  const show = (items: SyncCenterItem[]) => {
    if (isStillOpen(storeId)) useSyncCenter.setState({ items });
    return items;
  };
  if (!storeId) return show([]);
  if (!isQuiet) useSyncCenter.setState({ isLoading: true });
  try {
    await ensureLocalSchemaMarker();
    const sources = await readSyncCenterSources(storeId);
    const items = buildSyncCenterItems({ ...sources, isOnline: session.isOnline, explain: explainError });
    show(items);
    trackSyncCenterItems(trackOpen ? "opened" : "refresh");
    return items;
  } catch (error) {
    console.warn("What waits for the cloud could not be listed:", error);
    showNotification("No se pudo cargar el centro de sincronizacion local.", "error");
    return show([]);
  } finally {
    if (!isQuiet) useSyncCenter.setState({ isLoading: false });
  }
}

export async function loadReversalOperations({ trackOpen, isQuiet }: LoadOptions = {}): Promise<OutboxOperation[]> {
  const storeId = getActiveStoreId(useSession.getState());
  const show = (reversals: OutboxOperation[]) => {
    if (isStillOpen(storeId)) useSyncCenter.setState({ reversals });
    return reversals;
  };
  if (!storeId) return show([]);
  if (!isQuiet) useSyncCenter.setState({ isLoadingReversals: true });
  try {
    await ensureLocalSchemaMarker();
    const reversals = await readReversalOperations(storeId);
    show(reversals);
    trackReversals(trackOpen ? "opened" : "refresh");
    return reversals;
  } catch (error) {
    console.warn("What was voided without a connection could not be listed:", error);
    showNotification("No se pudieron cargar los pendientes locales.", "error");
    return show([]);
  } finally {
    if (!isQuiet) useSyncCenter.setState({ isLoadingReversals: false });
  }
}

/** Whether the store is still open: somebody may have changed to another while the device was read. */
const isStillOpen = (storeId: string) => getActiveStoreId(useSession.getState()) === storeId;

/** Counts an operation for support, with the figures of the shown list. */
export function trackSyncCenterItems(operation: string): void {
  const storeId = getActiveStoreId(useSession.getState());
  const { blocked, conflicts, ...summary } = summarizeSyncCenterItems(useSyncCenter.getState().items);
  trackSyncCenter({ ...summary, blocked: blocked + conflicts, storeId, operation });
}

export function trackReversals(operation: string): void {
  const storeId = getActiveStoreId(useSession.getState());
  trackReversalPanel({ ...summarizeReversalQueue(useSyncCenter.getState().reversals), storeId, operation });
}

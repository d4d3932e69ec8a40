import { useEffect } from "react";
import { renewCloudTime } from "../../core/backend/cloudTime";
import { withoutOtherWindows } from "../../core/runtime/otherWindows";
import { LOCAL_FIRST_UPDATED_EVENT } from "../../local-first/outbox";
import { listUnsentIds } from "../../local-first/outboxQueue";
import { runOutboxSyncExclusive } from "../../local-first/outboxRunner";
import type { LocalSyncModule } from "../../local-first/sync/moduleMarkers";
import { joinOutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import {
  createSyncLoop,
  hasMoved,
  type PassCounts,
  type SyncLoop,
  type SyncRun,
} from "../../local-first/sync/syncLoop";
import { refreshCollections } from "../loading/refreshCollections";
import { readRefusedStock } from "../loading/refusedStock";
import { outboxHandlers } from "../outboxHandlers";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { showNotification } from "../services/notices";
import { isCloudSessionReady, useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { noteSentImports } from "../state/importChanges";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { updateSyncStatus, useSyncStatus } from "../state/syncStatus";
import { createSyncSession } from "./createSyncSession";
import { settleDeliveredTwice } from "./deliveredTwice";
import { refreshLocalSyncStatus, useLocalSyncStatus, useNativeSyncGuard, useSlowSyncNotice } from "./localSyncStatus";
import { tellSyncOutcome } from "./syncNotices";

/** The open store's loop, while its changes can be sent. */
let loop: SyncLoop | null = null;

/** Call it after a change on the device. */
export function requestOutboxSync(): void {
  loop?.sendNow();
}

/** Something of the open store is on its way to the cloud. */
export const isSendingChanges = () => loop?.isSending() ?? false;

/** Sends now, for a person who is told the result. */
export function syncLocalOutboxNow(): void {
  if (!useSession.getState().isOnline) {
    showNotification("No hay conexion. Quorvi conservara la cola local para sincronizar luego.", "error");
  } else if (!isCloudSessionReady()) {
    showNotification(
      "Quorvi esta validando el acceso seguro de este dispositivo. La sincronizacion comenzara automaticamente.",
      "error",
    );
  } else loop?.sendForPerson();
}

/** Brings the open store's changes to the cloud for as long as there is a network and the cloud knows who sends them. */
export function useOutboxSync(): void {
  const storeId = useSession(getActiveStoreId);
  const canSend = useCanReachCloud() && storeId !== "";
  useLocalSyncStatus(storeId);
  useSlowSyncNotice(useSession(({ isOnline }) => isOnline));
  useNativeSyncGuard();
  useEffect(() => {
    if (!canSend) return;
    const started = startLoop(storeId, (run, announcements) => {
      void tellSyncOutcome(storeId, run, syncLocalOutboxNow);
      // Another window may have sent what waited here, and this one isn't told.
      void refreshLocalSyncStatus(storeId);
      readMovedStock(storeId, run, announcements);
    });
    loop = started;
    window.addEventListener(LOCAL_FIRST_UPDATED_EVENT, started.sendSoon);
    return () => {
      window.removeEventListener(LOCAL_FIRST_UPDATED_EVENT, started.sendSoon);
      started.stop();
      loop = null;
    };
  }, [canSend, storeId]);
  useOtherStoresSync(storeId, canSend);
}

/**
 * Sends what was sold in the account's other stores before somebody changed to this one: nobody may open those here for
 * a long time. Refusals are reported when a store is opened.
 */
function useOtherStoresSync(openStoreId: string, canSend: boolean): void {
  const storeIds = useCollections(({ stores }) => stores.map(({ id }) => id).join("|"));
  useEffect(() => {
    if (!canSend) return;
    const otherIds = storeIds.split("|").filter((id) => id && id !== openStoreId);
    const loops = otherIds.map((id) => startLoop(id, () => {}));
    return () => {
      for (const started of loops) started.stop();
    };
  }, [canSend, openStoreId, storeIds]);
}

function startLoop(
  storeId: string,
  onRunEnd: (run: SyncRun, announcements: readonly Announcement[]) => void,
): SyncLoop {
  let announcements: Announcement[] = [];
  const started = createSyncLoop({
    listUnsent: () => listUnsentIds(storeId),
    async runPass() {
      const { counts, announcement } = await runPass(storeId);
      announcements.push(announcement);
      return counts;
    },
    onRunEnd(run) {
      onRunEnd(run, announcements);
      announcements = [];
    },
  });
  started.sendNow();
  // The cloud may have refused them when the network broke off.
  settleDeliveredTwice(storeId).catch(() => {});
  // The last run may have ended before the other devices heard of what it had sent.
  void touchLocalSyncMarkers([], { storeId, reason: "outbox-untold" });
  return started;
}

/** The running message to the store's other devices. The next pass doesn't wait for it. */
type Announcement = Promise<LocalSyncModule[]>;

interface PassLimits {
  maxOperations?: number;
  inventoryRetryMutationId?: string;
}

async function runPass(
  storeId: string,
  limits: PassLimits = {},
): Promise<{ counts: PassCounts; announcement: Announcement }> {
  await renewCloudTime();
  const { session, announceChanges } = createSyncSession(storeId);
  const handlers = joinOutboxHandlers(outboxHandlers, session);
  // All windows have the same changes to send. If two did so at once, stock could seem to be missing for a sale that
  // was already sent.
  const counts = await withoutSending(storeId, () =>
    showSending(storeId, () => runOutboxSyncExclusive({ storeId, handlers, ...limits })),
  );
  const announcement = announceChanges();
  // Only now: the pass has just shown what was refused.
  const settled = counts.conflicts > 0 ? await settleDeliveredTwice(storeId) : 0;
  const conflicts = Math.max(0, counts.conflicts - settled);
  return { counts: { ...counts, synced: counts.synced + settled, conflicts }, announcement };
}

/** Shows that changes are being sent, so that the buttons for it are disabled. */
async function showSending<Result>(storeId: string, send: () => Promise<Result>): Promise<Result> {
  if (getActiveStoreId(useSession.getState()) !== storeId) return send();
  updateSyncStatus({ sendingStoreId: storeId });
  try {
    return await send();
  } finally {
    if (useSyncStatus.getState().sendingStoreId === storeId) updateSyncStatus({ sendingStoreId: "" });
  }
}

/** Runs a pass for a person who looks at what waits. The caller reports the result. */
export async function runPassForPerson(storeId: string, limits: PassLimits): Promise<PassCounts> {
  const { counts, announcement } = await runPass(storeId, limits);
  readMovedStock(storeId, counts, [announcement]);
  return counts;
}

/** Does work during which no window of this device sends anything of the store. */
export function withoutSending<Result>(storeId: string, work: () => Promise<Result>): Promise<Result> {
  return withoutOtherWindows(`quorvi-outbox-${storeId}`, work);
}

/** Sends what waits until nothing is left, or nothing moves any more: what the cloud doesn't take now stays here. */
export async function settleOutbox(storeId: string): Promise<void> {
  const listUnsent = async () => (await listUnsentIds(storeId)).join("|");
  let last = "";
  // A full device can't note what has arrived, and would send it for ever.
  for (let unsent = await listUnsent(); unsent && unsent !== last; unsent = await listUnsent()) {
    last = unsent;
    const { counts } = await runPass(storeId);
    if (!hasMoved(counts)) break;
  }
}

/**
 * Does work that deletes in the cloud. Changes still on their way there would bring the records back, so they are sent
 * first.
 */
export async function withSettledOutbox<Result>(storeId: string, work: () => Promise<Result>): Promise<Result> {
  await settleOutbox(storeId);
  return withoutSending(storeId, work);
}

function readMovedStock(storeId: string, { conflicts }: PassCounts, announcements: readonly Announcement[]): void {
  void showJoinedChanges(storeId, announcements);
  if (conflicts > 0) readRefusedStock(storeId).catch(tellUnreadStock);
}

function tellUnreadStock(error: unknown): void {
  console.warn("What the cloud has of a refused sale's products could not be read:", error);
}

/** Products and imports with a change that waited here were left alone when others changed them. */
async function showJoinedChanges(storeId: string, announcements: readonly Announcement[]): Promise<void> {
  const changedModules = (await Promise.all(announcements)).flat();
  if (changedModules.includes("imports")) noteSentImports();
  if (changedModules.includes("inventory")) await refreshCollections(storeId, ["inventory"]);
}

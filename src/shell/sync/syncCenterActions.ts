import { APP_VERSION, BUILD_ID } from "../../core/settings/buildInfo";
import { sanitizeInventorySyncDiagnostic } from "../../inventory/sync/inventorySyncDiagnostic";
import { discardOutboxOperation } from "../../local-first/discardOperation";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { isRecoverableInventoryOutboxOperation } from "../../local-first/recoverableInventoryEdit";
import type { PassCounts } from "../../local-first/sync/syncLoop";
import { markForManualReview } from "../../local-first/sync-center/manualReview";
import { getReversalRetryDecision } from "../../local-first/sync-center/reversalQueue";
import { getItemOperation, type SyncCenterItem } from "../../local-first/sync-center/syncCenterItems";
import { showNotification } from "../services/notices";
import { isCloudSessionReady, isValidatedInvitedDevice } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId, getEffectiveProfile, isMatrixAdmin } from "../state/storeViews";
import { useSyncCenter } from "../state/syncCenter";
import { refreshLocalSyncStatus } from "./localSyncStatus";
import { isSendingChanges, runPassForPerson } from "./outboxSync";
import { mayManageSync } from "./syncCenter";
import { loadReversalOperations, loadSyncCenterItems, trackReversals, trackSyncCenterItems } from "./syncCenterLists";

/** What people do about changes that the cloud doesn't have. Nothing here deletes one, or cancels anything elsewhere. */
const tellProblem = (text: string) => showNotification(text, "error");

const NOT_VALIDATED = "Quorvi esta validando el acceso seguro de este dispositivo. Intenta de nuevo en unos segundos.";
const NOTHING_READY = "No habia pendientes listos para sincronizar.";

/** An ordinary pass, oldest first. Only an edit of a product goes by itself, also when it was refused. */
export async function retrySyncCenterItem(item: SyncCenterItem): Promise<void> {
  const problem = findRetryProblem();
  if (problem) return tellProblem(problem);
  const { retryingId, isRetryingAll } = useSyncCenter.getState();
  if (retryingId || isRetryingAll || isSendingChanges()) return;
  const operation = getItemOperation(item);
  const clientMutationId = operation?.clientMutationId;
  if (!clientMutationId) {
    return tellProblem("Este pendiente no se puede reintentar desde aquí.");
  }
  const isOnItsOwn = isRecoverableInventoryOutboxOperation(operation);
  useSyncCenter.setState({ retryingId: item.id || clientMutationId });
  await retry({
    limits: { maxOperations: 5, ...(isOnItsOwn && { inventoryRetryMutationId: clientMutationId }) },
    track: trackSyncCenterItems,
    describeSuccess: (count) => `Sincronizacion completada: ${count} operacion(es).`,
    conflicts: "Hay pendientes que requieren revision manual.",
    failed: "Algunos pendientes siguen fallando. Revisa el detalle.",
    nothing: NOTHING_READY,
    broken: "No se pudo reintentar la sincronizacion.",
  });
  useSyncCenter.setState({ retryingId: "" });
}

export async function retryAllSyncCenterItems(): Promise<void> {
  const problem = findRetryProblem();
  if (problem) return tellProblem(problem);
  const review = "Algunos pendientes requieren revision. Revisa el centro local.";
  useSyncCenter.setState({ isRetryingAll: true });
  await retry({
    limits: { maxOperations: 10 },
    track: trackSyncCenterItems,
    describeSuccess: (count) => `Sincronizacion local completada: ${count} operacion(es).`,
    conflicts: review,
    failed: review,
    nothing: "No hay pendientes listos para sincronizar.",
    broken: "No se pudo sincronizar la cola local.",
  });
  useSyncCenter.setState({ isRetryingAll: false });
}

function findRetryProblem(): string {
  if (!mayManageSync()) return "Tu perfil no tiene permiso para reintentar pendientes.";
  if (!isCloudSessionReady()) return NOT_VALIDATED;
  return useSession.getState().isOnline ? "" : "Sin conexion. Tus datos siguen guardados en este dispositivo.";
}

export async function retryReversalOperation(operation: OutboxOperation): Promise<void> {
  if (!mayManageSync()) return tellProblem("Tu perfil no tiene permiso para reintentar reversos.");
  if (!isCloudSessionReady()) return tellProblem(NOT_VALIDATED);
  const { allowed, reason } = getReversalRetryDecision(operation, { isOnline: useSession.getState().isOnline });
  if (!allowed) return tellProblem(reason || "Este reverso no puede reintentarse todavia.");
  if (useSyncCenter.getState().retryingReversalId) return;
  useSyncCenter.setState({ retryingReversalId: operation.clientMutationId });
  await retry({
    limits: { maxOperations: 5 },
    track: trackReversals,
    describeSuccess: (count) => `Sincronizacion completada: ${count} operacion(es).`,
    conflicts: "El reverso requiere revision manual antes de sincronizar.",
    failed: "No se pudo sincronizar. El reverso sigue en pendientes.",
    nothing: "No habia reversos listos para sincronizar.",
    broken: "No se pudo reintentar el reverso.",
  });
  useSyncCenter.setState({ retryingReversalId: "" });
}

interface Retry {
  limits: Parameters<typeof runPassForPerson>[1];
  track(operation: "retry-attempt" | "retry-success" | "retry-failed"): void;
  describeSuccess(count: number): string;
  conflicts: string;
  failed: string;
  nothing: string;
  /** The pass itself came to no end. */
  broken: string;
}

async function retry({ limits, track, describeSuccess, ...texts }: Retry): Promise<void> {
  const storeId = getActiveStoreId(useSession.getState());
  track("retry-attempt");
  const fail = (text: string) => {
    track("retry-failed");
    tellProblem(text);
  };
  let counts: PassCounts;
  try {
    counts = await runPassForPerson(storeId, limits);
    await reloadLists(storeId);
  } catch (error) {
    console.warn("What waits could not be sent again:", error);
    fail(texts.broken);
    return;
  }
  if (counts.synced) {
    track("retry-success");
    showNotification(describeSuccess(counts.synced));
  } else if (counts.conflicts) fail(texts.conflicts);
  else if (counts.failed) fail(texts.failed);
  else showNotification(texts.nothing);
}

/** Reads the lists again after the outbox was changed by hand. Those that nobody sees are read when they open. */
async function reloadLists(storeId: string): Promise<void> {
  await refreshLocalSyncStatus(storeId);
  const { isCenterOpen, isPendingReviewOpen, isReversalsPanelOpen } = useSyncCenter.getState();
  await Promise.all([
    (isCenterOpen || isPendingReviewOpen) && loadSyncCenterItems({ isQuiet: true }),
    isReversalsPanelOpen && loadReversalOperations({ isQuiet: true }),
  ]);
}

const NOT_MANAGED = "Tu perfil no tiene permiso para gestionar pendientes locales.";

export async function markSyncCenterItemForManualReview(item: SyncCenterItem): Promise<void> {
  if (!mayManageSync()) return tellProblem(NOT_MANAGED);
  const clientMutationId = getItemOperation(item)?.clientMutationId;
  if (!clientMutationId) return tellProblem("Este pendiente no se puede cambiar desde aquí.");
  await markAndTell(clientMutationId, "Pendiente marcado para revision manual.");
}

export async function markReversalForManualReview({ clientMutationId }: OutboxOperation): Promise<void> {
  if (!mayManageSync()) return tellProblem(NOT_MANAGED);
  if (clientMutationId) await markAndTell(clientMutationId, "Reverso marcado para revision manual.");
}

async function markAndTell(clientMutationId: string, success: string): Promise<void> {
  const session = useSession.getState();
  const reviewer = getEffectiveProfile(session, useCollections.getState());
  const isMarked = await markForManualReview(clientMutationId, reviewer).catch(() => false);
  await reloadLists(getActiveStoreId(session));
  if (isMarked) showNotification(success);
  else tellProblem("No se pudo marcar: el registro pudo cambiar o empezar a sincronizarse. Vuelve a revisar.");
}

/** Gives up a change that needn't be sent any more, on a device that was admitted with one profile. */
export async function discardPendingFromReview(clientMutationId: string): Promise<boolean> {
  if (!isValidatedInvitedDevice()) return false;
  const session = useSession.getState();
  const storeId = getActiveStoreId(session);
  const profileId = session.selectedProfile?.id ?? "";
  const isDiscarded = await discardOutboxOperation(clientMutationId, { storeId, profileId });
  await reloadLists(storeId);
  return isDiscarded;
}

/** The head of a report: who made it, where and with which build. */
export function getSyncCenterExportContext() {
  const session = useSession.getState();
  const collections = useCollections.getState();
  const profile = getEffectiveProfile(session, collections);
  const { authUser, isOnline } = session;
  return {
    storeInfo: { storeId: getActiveStoreId(session), name: getActiveStore(session, collections)?.name ?? "" },
    userInfo: {
      uid: authUser?.uid ?? "",
      email: authUser?.email ?? "",
      profileId: profile?.id ?? "",
      profileRole: isMatrixAdmin(session) ? "administrador" : profile?.role || "perfil",
    },
    appInfo: {
      appVersion: APP_VERSION,
      appBuildId: BUILD_ID,
      userAgent: globalThis.navigator?.userAgent ?? "",
      online: isOnline,
    },
    debugSummary: window.quorviFirestoreDebugSummary?.() ?? null,
    readDiagnostic: sanitizeInventorySyncDiagnostic,
  };
}

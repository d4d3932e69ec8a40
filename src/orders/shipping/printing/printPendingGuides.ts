import { getDoc } from "firebase/firestore";
import { ownerDoc } from "../../../core/backend/accountPaths";
import { stopNativeFileOperationGuard } from "../../../core/native/guards";
import { toFields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText } from "../../../core/rules/text";
import { waitTwoFrames } from "../../../core/runtime/busyIndicator";
import {
  clearGuideJobProgress,
  hasGuideJobProgress,
  startGuideJobProgress,
} from "../../../core/runtime/guideJobProgress";
import type { ShippingDesk } from "../shippingDesk";
import { type ShowProgress, startBatchProgress } from "./batchProgress";
import {
  createGuideBatchJob,
  type GuideBatchJob,
  loadGuideBatchJob,
  removeGuideBatchJob,
  saveGuideBatchJob,
} from "./guideBatchJob";
import { markSavedBatch, UnmarkedGuides } from "./markSavedBatch";
import { listPendingGuides } from "./pendingGuides";
import { printGuideBatch, showBatchResult } from "./printGuideBatch";

/**
 * Puts all waiting guides into one file to print. A guide that can't be downloaded stays pending, and the others go on.
 * If the file can't be saved, all of them stay pending.
 */
export async function printPendingGuides(desk: ShippingDesk, generateMissingGuides = false): Promise<void> {
  const { settings, actions } = desk.shell.getState();
  if (hasGuideJobProgress()) return;
  const job = findSavedBatch(settings.activeStoreId) ?? createBatch(desk, generateMissingGuides);
  if (!job || !settings.isOnline) {
    const refusal = job
      ? "No se pudo confirmar el estado de las guias en este momento."
      : "No hay guias pendientes por imprimir.";
    actions.showNotification(refusal, "error");
    return;
  }
  startGuideJobProgress(job.jobId);
  saveGuideBatchJob(job);
  const show = startBatchProgress(job.jobId);
  try {
    await waitTwoFrames();
    await (job.stage === "file_saved" ? confirmSavedBatch(desk, job, show) : printGuideBatch(desk, job, show));
  } catch (error) {
    console.warn("No se pudo terminar el lote de guías:", error);
    const message = firstText(toFields(error).message) || "No se pudo alistar el lote de guias pendientes.";
    actions.showNotification(message, error instanceof UnmarkedGuides ? "warning" : "error");
  } finally {
    removeGuideBatchJob(job);
    void stopNativeFileOperationGuard().catch(() => {});
    clearGuideJobProgress(job.jobId);
  }
}

/**
 * A batch that has its file. One that broke off before left nothing to continue with, and somebody may no longer want
 * new guides.
 */
function findSavedBatch(storeId: string): GuideBatchJob | undefined {
  const job = loadGuideBatchJob(storeId);
  return job?.stage === "file_saved" ? job : undefined;
}

function createBatch(desk: ShippingDesk, generateMissingGuides: boolean): GuideBatchJob | null {
  const { ready, awaiting } = listPendingGuides(desk);
  const targets = generateMissingGuides ? [...ready, ...awaiting] : ready;
  const { activeStoreId } = desk.shell.getState().settings;
  return createGuideBatchJob(
    activeStoreId,
    targets.map(({ id }) => id),
    generateMissingGuides,
  );
}

/** The last time the application was closed before its guides were marked. */
async function confirmSavedBatch(desk: ShippingDesk, job: GuideBatchJob, show: ShowProgress): Promise<void> {
  show(97, "Confirmando un archivo ya guardado...");
  const orders = await loadOrdersByIds(desk, job.includedOrderIds).catch((cause: unknown) => {
    throw new UnmarkedGuides(undefined, { cause });
  });
  await markSavedBatch(desk, job, orders);
  const counts = { guideCount: orders.length, queuedCount: 0, skippedCount: 0 };
  const text = "El archivo de guias ya guardado quedo confirmado correctamente.";
  showBatchResult(desk, { savedFile: job.savedFile, blob: null, ...counts, skipped: [] }, text);
}

/** Finds the orders. Those that the page doesn't have are read from the cloud. */
async function loadOrdersByIds({ shell }: ShippingDesk, ids: readonly string[]): Promise<StoreRow[]> {
  const { data, settings } = shell.getState();
  const orders = await Promise.all(
    ids.map(async (id) => {
      const listed = data.orders.find((order) => order.id === id);
      if (listed) return listed;
      const stored = (await getDoc(ownerDoc(settings.shippingOwnerUid, "orders", id))).data();
      return stored && { ...stored, id };
    }),
  );
  return orders.filter((order) => order !== undefined);
}

import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { isInClosedBooks } from "../../core/rules/closedBooks";
import { toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { firstText } from "../../core/rules/text";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { keepsBooks } from "../../finance/guideCost/guideCost";
import { followUnansweredChange } from "../../pos/commit/inCloud/unansweredChange";
import { waitsAsNew, waitsForOtherChange } from "../../pos/sync/reversalEligibility";
import { hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { OrderRecord } from "../../sales/records/saleRecords";
import { isWorkUntouched } from "../../sales/voiding/madeToOrderGoods";
import { explainOrderFailure } from "../flow/orderRefusals";
import { findCancellationProblem, UNSYNCED_ORDER } from "./cancellationRecords";
import type { CancellationShell } from "./cancellationShell";
import { type CurrentRecords, findCurrentEntry, findRecord, readCurrentRecords } from "./currentRecords";
import { findDrawerOfDeal } from "./dealDrawer";
import { cancelOrderOnDevice, findOfflineProblem } from "./offlineCancellation";

interface CancellationRequest {
  /** The row as it was when somebody asked to cancel it. */
  entry: OrderListEntry;
  reason: string;
  /** True once somebody has read that the carrier's guide isn't cancelled with the order. */
  isGuideVoidedByHand: boolean;
  /** True if the carrier has collected the order, and owes the store that money. */
  isCollected?: boolean;
  /** What the carrier keeps for the guide of a parcel that had left. */
  guideCost?: number;
  /** True if nobody has begun with the work, and its supplies come back. Without it, the work's steps tell. */
  areSuppliesUnused?: boolean;
  /** The turn whose drawer the money comes out of, where somebody has chosen it. */
  giverId?: string;
}

/** Whether the dialog may ask for the reason. The person is told why not, before they have written it. */
export function requestOrderCancellation(
  shell: CancellationShell,
  entry: OrderListEntry,
  { canManageOrders }: { canManageOrders: boolean },
): boolean {
  const { actions } = shell;
  const problem = canManageOrders
    ? findCancellationProblem(entry) || findDeviceProblem(shell, entry)
    : "Solo un administrador puede anular pedidos.";
  if (problem) actions.showNotification(problem, "error");
  return !problem;
}

/** Without a network the device cancels it, and the cloud follows. It also follows with what it has yet to hear of. */
const isCancelledInCloud = ({ settings }: CancellationShell, entry: OrderListEntry) =>
  settings.isOnline && !waitsAsNew(entry);

/** Why it has to wait for the cloud; empty for what can be cancelled there now. */
function findDeviceProblem(shell: CancellationShell, entry: OrderListEntry): string {
  if (isCancelledInCloud(shell, entry)) return "";
  const problem = findOfflineProblem(shell, entry);
  return problem && shell.settings.isOnline ? UNSYNCED_ORDER : problem;
}

/**
 * Cancels an order, a sale or store credit with all that goes with it. True when nothing is left to ask: it is cancelled, or
 * has to wait. Otherwise the person has been told what is wrong, and can mend it or try again.
 */
export async function cancelOrder(shell: CancellationShell, request: CancellationRequest): Promise<boolean> {
  const { showNotification } = shell.actions;
  const refuse = (message: string) => {
    showNotification(message, "error");
    return false;
  };
  const reason = request.reason.trim();
  const known = findCurrentEntry(shell, request.entry);
  const goesToCloud = isCancelledInCloud(shell, known);
  if (waitsForOtherChange(known) || (shell.settings.isOnline && findDeviceProblem(shell, known))) {
    refuse(UNSYNCED_ORDER);
    return true;
  }
  let current: CurrentRecords | undefined;
  try {
    const { collection, record } = findRecord(known);
    await shell.actions.onRecordNeededInCloud(collection, record);
    if (goesToCloud) current = await awaitCloudWrite(() => readCurrentRecords(shell, known));
  } catch (error) {
    const text = "No se pudo verificar la versión actual del pedido. Intenta de nuevo.";
    return refuse(explainOrderFailure(error, text));
  }
  if (goesToCloud && !current) return refuse("El pedido ya no está disponible para esta tienda.");
  const entry = current?.entry ?? known;
  if (isVoid(entry)) {
    if (current && isOwnCancellation(shell, entry, reason)) return cancelInCloud(shell, current, { reason });
    if (current) showOrder(shell, current);
    showNotification("Este pedido ya está anulado.");
    return false;
  }
  if (current) showOrder(shell, current);
  const problem = findCancellationProblem(entry) || (reason ? "" : "La anulacion necesita justificacion.");
  if (problem) return refuse(problem);
  const { isCollected, giverId = findDrawerOfDeal(shell, entry).giverId } = request;
  const { areSuppliesUnused = isWorkUntouched(entry) } = request;
  const agreed = { reason, isCollected, areSuppliesUnused, giverId, guideCost: request.guideCost };
  if (!current) return cancelWithoutNetwork(shell, entry, agreed);
  if (hasEnvios99GuideCreated(entry) && !request.isGuideVoidedByHand) {
    return refuse("Confirma la anulacion manual de la guia en 99Envios antes de continuar.");
  }
  return cancelInCloud(shell, current, agreed);
}

/** Whether this person may write down what a guide has cost. The books of a closed year have counted it. */
export const mayNoteGuideCost = (entry: OrderListEntry, { settings }: CancellationShell): boolean =>
  keepsBooks(settings.selectedProfile) && !isInClosedBooks(entry, settings.financesClosedAt);

function showOrder({ actions }: CancellationShell, { entry, record }: CurrentRecords): void {
  if (entry.sourceType === "order") actions.onLocalOrderCreated(record as object as OrderRecord);
}

type AgreedCancellation = Pick<
  CancellationRequest,
  "reason" | "isCollected" | "areSuppliesUnused" | "giverId" | "guideCost"
>;

async function cancelInCloud(
  shell: CancellationShell,
  current: CurrentRecords,
  request: AgreedCancellation,
): Promise<boolean> {
  try {
    await runWithBusyIndicator("Anulando pedido...", async () => {
      const { cancelOrderOnline, followEarlierCancellation } = await import("./onlineCancellation");
      if (isVoid(current.entry)) await followEarlierCancellation(shell, current);
      else await cancelOrderOnline(shell, current, request);
    });
  } catch (error) {
    console.error("No se pudo anular pedido:", error);
    shell.actions.showNotification(explainOrderFailure(error, "No se pudo anular el pedido"), "error");
    followUnansweredChange(shell.actions, error, "order-canceled");
    return false;
  }
  announceCancellation(shell, current.entry);
  return true;
}

/** The last try got there, and only its answer was lost. */
function isOwnCancellation({ settings }: CancellationShell, entry: OrderListEntry, reason: string): boolean {
  const profileId = settings.selectedProfile?.id ?? "";
  return reason !== "" && entry.cancelReason === reason && entry.canceledByProfileId === profileId;
}

function announceCancellation({ actions }: CancellationShell, entry: OrderListEntry): void {
  const cancelled = { orderId: entry.id, status: "canceled" };
  actions.onOrderNotification({ ...cancelled, eventType: "order_cancelled" });
  if (toFields(entry.customOrder).enabled === true) {
    actions.onCustomOrderNotification({ ...cancelled, eventType: "custom_order_cancelled" });
  }
  if (hasEnvios99GuideCreated(entry)) {
    const eventType = "shipping_cancel_manual_required";
    actions.onShippingNotification({ eventType, orderId: entry.id, status: "manual_required" });
  }
  actions.showNotification("Pedido anulado y auditado");
}

async function cancelWithoutNetwork(
  shell: CancellationShell,
  entry: OrderListEntry,
  request: AgreedCancellation,
): Promise<boolean> {
  const { showNotification } = shell.actions;
  try {
    await cancelOrderOnDevice(shell, entry, request);
  } catch (error) {
    showNotification(firstText(toFields(error).message) || "No se pudo anular offline de forma segura.", "error");
    return false;
  }
  showNotification("Pedido anulado localmente. Pendiente de sincronizar.");
  return true;
}

import { getCloudTime } from "../../../core/backend/cloudTime";
import type { StoreRow } from "../../../core/rules/storeRow";
import { runWithBusyIndicator } from "../../../core/runtime/busyIndicator";
import { listSalePayments } from "../../../finance/drawer/payments";
import { findOrderForSale, isOrderOfSale } from "../../../sales/records/saleOrderLinks";
import type { SaleRecord } from "../../../sales/records/saleRecords";
import { isLeftToPerson, ORDER_LEFT_OPEN } from "../../../sales/voiding/voidPlan";
import { UNTIL_READ } from "../../../ui/feedback/notification";
import { findGivingDrawer } from "../../register/givingDrawer";
import type { PosStores } from "../../sale/posSaleState";
import type { PosSettings, PosShell } from "../../sale/posShell";
import { restoreCatalogOrderForSale } from "../../storage/catalogOrderRecovery";
import { findVoidProblem } from "../../sync/offlineVoids";
import { findReversalProblem, REVERSAL_REASON_MESSAGES, waitsAsNew } from "../../sync/reversalEligibility";
import { followUnansweredChange } from "../inCloud/unansweredChange";
import { VOIDED_SALE_MESSAGE } from "../saleChecks";
import type { Cancellation } from "./cancellationRecords";
import { voidSaleOnDevice } from "./offlineCancellation";
import { leaveToOperation } from "./restaurantBills";

/** Why a sale can't be voided now, as far as the device knows; empty when it can. Another device may have voided it. */
export function findCancellationProblem({ data, settings }: PosShell, sale: { id: string }): string {
  const current = data.allSales.find(({ id }) => id === sale.id);
  if (!current) return VOIDED_SALE_MESSAGE;
  const problem = findVoidProblem(current);
  if (problem || isVoidedInCloud(settings, current)) return problem;
  const { activeStoreId: storeId, selectedProfile } = settings;
  // The stock is looked up when the sale is voided.
  const voiding = {
    storeId,
    profileId: selectedProfile?.id ?? "",
    earlier: null,
    inventoryPlan: [],
    isStockReturned: true,
  };
  const reason = findReversalProblem(current, voiding);
  return reason ? REVERSAL_REASON_MESSAGES[reason] : "";
}

/**
 * Whether the cloud voids a sale first. It follows the device without a network, and with a sale that it has yet to
 * hear of.
 */
const isVoidedInCloud = ({ isOnline }: PosSettings, sale: StoreRow) => isOnline && !waitsAsNew(sale);

/**
 * Voids a sale: its stock comes back, its money no longer counts, and it says who did so and why, and out of which
 * turn's drawer the money comes. With a network all of this is in the cloud before anybody is told so; without one it
 * is on the device, and the cloud follows. True once it is done.
 */
export async function cancelSale(
  stores: PosStores,
  sale: { id: string },
  justification: string,
  chosenGiverId?: string,
): Promise<boolean> {
  const shell = stores.shell.getState();
  const { showNotification } = shell.actions;
  // The sale's present state: another device may have voided it while somebody wrote the reason.
  const current = shell.data.allSales.find(({ id }) => id === sale.id);
  const text = "Esta cuenta debe anularse desde Operación para conservar su trazabilidad.";
  if (current && leaveToOperation(stores, current, text)) return false;
  const reason = justification.trim();
  const problem = findCancellationProblem(shell, sale) || (reason ? "" : "La anulacion necesita justificacion.");
  if (!current || problem) {
    showNotification(problem, "error");
    return false;
  }
  try {
    await shell.actions.onRecordNeededInCloud("sales", current);
  } catch (error) {
    console.error("No se pudo enviar la venta antes de anularla:", error);
    showNotification("No se pudo anular la transacción", "error");
    return false;
  }
  // The cloud compares this time with when the sale arrived there, or else with when it was made by this device's
  // clock.
  const goesToCloud = isVoidedInCloud(shell.settings, current);
  const canceledAt = goesToCloud ? getCloudTime() : new Date().toISOString();
  const giverId = chosenGiverId ?? findGivingDrawer(shell, listSalePayments(current)).giverId;
  const cancellation = { shell, sale: current as object as SaleRecord, reason, canceledAt, giverId };
  const isVoided = await (goesToCloud ? cancelInCloud(cancellation) : cancelOnDevice(cancellation));
  if (isVoided) restoreCatalogOrderForSale(shell.settings.activeStoreId, current);
  return isVoided;
}

async function cancelInCloud(cancellation: Cancellation): Promise<boolean> {
  const { actions } = cancellation.shell;
  const { showNotification } = actions;
  try {
    const isVoided = await runWithBusyIndicator("Anulando transacción...", async () => {
      const { voidSaleInCloud } = await import("./onlineCancellation");
      return voidSaleInCloud(cancellation);
    });
    const voided = "Transacción anulada y stock restaurado";
    if (isVoided && isOrderLeft(cancellation)) {
      showNotification(`${voided}. ${ORDER_LEFT_OPEN}`, "warning", UNTIL_READ);
    } else if (isVoided) showNotification(voided);
    else showNotification(REVERSAL_REASON_MESSAGES.already_canceled, "error");
    return isVoided;
  } catch (error) {
    console.error("No se pudo anular la venta:", error);
    showNotification("No se pudo anular la transacción", "error");
    followUnansweredChange(actions, error, "pos-sale-canceled");
    return false;
  }
}

function isOrderLeft({ shell, sale }: Cancellation): boolean {
  const { data, settings } = shell;
  const order = findOrderForSale({ ...sale }, data.orders, settings.activeStoreId);
  return order !== null && isOrderOfSale({ ...order }, { ...sale }) && isLeftToPerson({ ...sale }, order);
}

async function cancelOnDevice(cancellation: Cancellation): Promise<boolean> {
  const { showNotification } = cancellation.shell.actions;
  try {
    await voidSaleOnDevice(cancellation);
    const voided = "Transaccion anulada localmente. Pendiente de sincronizar.";
    if (isOrderLeft(cancellation)) showNotification(`${voided} ${ORDER_LEFT_OPEN}`, "warning", UNTIL_READ);
    else showNotification(voided);
    return true;
  } catch (error) {
    const message = error instanceof Error ? error.message : "";
    showNotification(message || "No se pudo anular offline de forma segura.", "error");
    return false;
  }
}

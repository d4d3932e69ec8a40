import { type Fields, toFields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { toText } from "../../../core/rules/text";
import type { MadeToOrderTask } from "../../../goods/model/productRecord";
import { applyChecklist } from "../../../sales/customOrders/checklistEdit";
import { describeHandedOverWork } from "../../../sales/customOrders/customOrderState";
import { orderHasShipping } from "../../../sales/records/orderStatus";
import type { OrderRecord } from "../../../sales/records/saleRecords";
import type { PosStores } from "../../sale/posSaleState";
import type { PosShell } from "../../sale/posShell";

/** Details of made-to-order work, noted while the customer is still there. */
export interface CustomOrderDetails {
  note: string;
  /** YYYY-MM-DD, or empty without a promise. */
  dueDate: string;
  checklist: readonly MadeToOrderTask[];
}

/** The order whose details are to be entered: the one just recorded, if something has to be made for it. */
export function getCustomOrderFollowUp(order: OrderRecord | null | undefined): OrderRecord | null {
  return order && toFields(order.customOrder).enabled === true ? order : null;
}

/** Whether the customer may have it already: it is paid, and nobody sends it. */
export const mayBeTakenAlong = (order: OrderRecord): boolean => Boolean(order.saleId) && !orderHasShipping(order);

/** Keeps what was noted, all of it or as much as there was time for. What fails leaves the dialog open. */
export async function saveCustomOrderDetails(
  { sale, shell }: PosStores,
  { note, dueDate, checklist }: CustomOrderDetails,
  { omit = false, isTaken = false } = {},
): Promise<void> {
  const { customOrderFollowUp: order } = sale.getState();
  const { actions, settings } = shell.getState();
  if (!order) return;
  const work = toFields(order.customOrder);
  const now = new Date().toISOString();
  const customOrder = {
    ...work,
    ...applyChecklist(work, checklist, now),
    note: note.trim(),
    dueDate: dueDate || null,
    followUpCompletedAt: omit ? null : now,
    updatedAt: now,
    ...(isTaken && describeHandedOverWork(work, now)),
  };
  try {
    await actions.saveCustomOrderLocalFirst({ order: { ...order }, customOrder });
  } catch (error) {
    console.error("No se pudieron guardar los detalles del encargo:", error);
    actions.showNotification("No se pudieron guardar los detalles del encargo en la cola local.", "error");
    return;
  }
  const eventType = isTaken
    ? "custom_order_completed"
    : omit
      ? "custom_order_pending_attention"
      : "custom_order_status_changed";
  actions.onCustomOrderNotification({
    eventType,
    orderId: order.id,
    status: toText(toFields(customOrder).statusId),
    dedupeKey: [eventType, settings.activeStoreId, order.id, now].join(":"),
  });
  sale.setState({ customOrderFollowUp: null });
  if (isTaken) {
    const taken = { ...order, customOrder };
    const action = { label: "DESHACER", durationMs: 10_000, onClick: () => takeBack(taken, work, actions) };
    actions.showNotification("Encargo entregado: ya no hay que hacerlo.", "success", action);
    return;
  }
  actions.showNotification(
    omit ? "Encargo creado. Puedes completar detalles despues." : "Detalles del encargo guardados localmente.",
  );
}

/** Has the work made after all: nobody would begin it because of a wrong tap. */
async function takeBack(taken: StoreRow, { statusId, statusLabel }: Fields, actions: PosShell["actions"]) {
  const now = new Date().toISOString();
  const begun = { statusId, statusLabel, isCompleted: false, completedAt: null, lastStatusChangedAt: now };
  const customOrder = { ...toFields(taken.customOrder), ...begun, updatedAt: now };
  try {
    await actions.saveCustomOrderLocalFirst({ order: taken, customOrder });
    actions.showNotification("El encargo está otra vez por hacer.");
  } catch (error) {
    console.error("No se pudo deshacer la entrega del encargo:", error);
    actions.showNotification("No se pudo deshacer. Cambia su estado en Estado de encargos > Historial.", "error");
  }
}

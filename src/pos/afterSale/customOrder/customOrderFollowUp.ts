import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import type { MadeToOrderTask } from "../../../goods/model/productRecord";
import { applyChecklist } from "../../../sales/customOrders/checklistEdit";
import type { OrderRecord } from "../../../sales/records/saleRecords";
import type { PosStores } from "../../sale/posSaleState";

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

/** Keeps what was noted, all of it or as much as there was time for. What fails leaves the dialog open. */
export async function saveCustomOrderDetails(
  { sale, shell }: PosStores,
  { note, dueDate, checklist }: CustomOrderDetails,
  { omit = false } = {},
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
  };
  try {
    await actions.saveCustomOrderLocalFirst({ order: { ...order }, customOrder });
  } catch (error) {
    console.error("No se pudieron guardar los detalles del encargo:", error);
    actions.showNotification("No se pudieron guardar los detalles del encargo en la cola local.", "error");
    return;
  }
  const eventType = omit ? "custom_order_pending_attention" : "custom_order_status_changed";
  actions.onCustomOrderNotification({
    eventType,
    orderId: order.id,
    status: toText(work.statusId),
    dedupeKey: [eventType, settings.activeStoreId, order.id, now].join(":"),
  });
  sale.setState({ customOrderFollowUp: null });
  actions.showNotification(
    omit ? "Encargo creado. Puedes completar detalles despues." : "Detalles del encargo guardados localmente.",
  );
}

import { ownerDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { getCloudTime } from "../../../core/backend/cloudTime";
import { runCloudTransaction } from "../../../core/backend/cloudTransaction";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import { hasSameContent } from "../../../core/rules/fingerprint";
import type { StoreRow } from "../../../core/rules/storeRow";
import { hasEnvios99GuideCreated } from "../../../sales/parcel/envios99Guide";
import { saveOrderShippingQuote } from "../quotes/orderQuote";
import type { ShippingDesk } from "../shippingDesk";
import { buildShippingLog } from "../shippingLog";
import { waitForOrderInCloud } from "../waitForOrderInCloud";
import { isRealOrder } from "./guideRequests";

class GuideExists extends Error {
  override message = "Este pedido ya tiene una guia registrada.";
}

/**
 * The same for an order in the panel. The offer that is chosen there is saved first: without its carrier, the price of the
 * shipping would be owed to the store's own courier.
 */
export function markPanelGuideExternal(desk: ShippingDesk, order: StoreRow): void {
  markGuideExternal(desk, order, async () => {
    const { panel } = desk.state.getState();
    const isSaved = !panel || hasSameContent(panel.quoteSnapshot, getEnvios99Shipment(panel.order));
    return isSaved || saveOrderShippingQuote(desk);
  });
}

/**
 * Notes that somebody got the guide at the carrier's own counter or portal, so that nobody asks for another. Where
 * `prepare` gives false, it has told the person why not.
 */
export function markGuideExternal(desk: ShippingDesk, order: StoreRow, prepare = async () => true): void {
  const { showNotification, setConfirmDialog } = desk.shell.getState().actions;
  if (!isRealOrder(order)) {
    showNotification("Solo un pedido real puede marcar guia externa.", "error");
  } else if (hasEnvios99GuideCreated(order)) {
    showNotification(new GuideExists().message, "error");
  } else {
    setConfirmDialog({
      title: "Guia gestionada fuera de la integracion",
      msg: "Marca este pedido como gestionado manualmente fuera del flujo automatico de Quorvi. No se llamara a 99Envios ni se creara guia por API.",
      confirmText: "Marcar manual",
      waitSeconds: 3,
      danger: false,
      action: async () => {
        if (await prepare()) await saveExternalGuide(desk, order);
      },
    });
  }
}

async function saveExternalGuide(desk: ShippingDesk, order: StoreRow): Promise<void> {
  const { actions } = desk.shell.getState();
  try {
    await waitForOrderInCloud(desk, order.id);
    const { settings } = desk.shell.getState();
    const change = { id: crypto.randomUUID(), type: "shipping_manual_external_guide", date: getCloudTime() };
    const log = buildShippingLog(desk, order, change);
    const marked = await writeMark(settings.shippingOwnerUid, order.id, log);
    actions.onCloudRecordsWritten("orders", [marked]);
    actions.onCloudRecordsWritten("authorization_logs", [log]);
    actions.showNotification("Pedido marcado como guia gestionada fuera de Quorvi.", "success");
    if (desk.state.getState().panel?.order.id === order.id) desk.state.setState({ panel: null });
  } catch (error) {
    console.warn("No se pudo marcar la guía manual:", error);
    const message = error instanceof GuideExists ? error.message : "No se pudo marcar la guia manual.";
    actions.showNotification(message, "error");
    // The guide that came in between is to be seen.
    void actions.onRefreshRecords("orders");
  }
}

/** A guide can arrive while somebody still thinks about the question. Its number must not get lost. */
function writeMark(ownerUid: string, orderId: string, log: StoreRow): Promise<StoreRow> {
  const place = ownerDoc(ownerUid, "orders", orderId);
  return awaitCloudWrite(() =>
    runCloudTransaction(place.firestore, async (transaction) => {
      const stored = (await transaction.get(place)).data();
      if (!stored) throw new Error("El pedido ya no está disponible.");
      const shipment = toFields(getEnvios99Shipment(stored));
      // Marked already: only the answer to that got lost.
      if (!shipment.manualExternalGuide && hasEnvios99GuideCreated(stored)) throw new GuideExists();
      const updatedAt = getCloudTime();
      const marks = buildExternalGuideMarks(shipment, updatedAt);
      const patch = Object.fromEntries(Object.entries(marks).map(([field, value]) => [`shipping.${field}`, value]));
      transaction.update(place, { ...patch, updatedAt });
      transaction.set(ownerDoc(ownerUid, "authorization_logs", log.id), log);
      return { id: orderId, shipping: { ...toFields(stored.shipping), ...marks }, updatedAt };
    }),
  );
}

const EXTERNAL = { status: "manual_external", statusLabel: "Guia gestionada fuera de Quorvi" };

const buildExternalGuideMarks = (shipment: Fields, now: string) => ({
  ...EXTERNAL,
  envios99: {
    ...shipment,
    ...EXTERNAL,
    provider: "99envios",
    manualExternalGuide: true,
    realGuideCreated: false,
    cancelManualRequired: true,
    generationStatus: "manual_external",
    requiresProviderCheck: false,
    canRetryGeneration: false,
    error: "",
    errorHint: "",
    lastErrorSanitized: null,
    generationCompletedAt: now,
    generationFailedAt: "",
    updatedAt: now,
  },
});

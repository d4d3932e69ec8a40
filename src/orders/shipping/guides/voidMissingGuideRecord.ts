/*
 * Lets a person confirm that a guide is gone at the carrier, then has the backend reset the
 * order's guide record so that the order can be quoted again. The dialog only holds the action;
 * once confirmed, it runs through the order tasks, waits for the order in the cloud, sends the
 * request and feeds the returned records back to the shell. Errors from any of these steps end in
 * one notification.
 */
import { shippingCenterClient } from "../../../core/backend/backendClients";
import { describeFailure } from "../../../core/backend/refusals";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import type { StoreRow } from "../../../core/rules/storeRow";
import { getEnvios99GuideNumber } from "../../../sales/parcel/envios99Guide";
import type { OrderTasks } from "../../flow/orderTasks";
import { forgetPrintedGuide } from "../printing/markGuides";
import type { ShippingDesk } from "../shippingDesk";
import { waitForOrderInCloud } from "../waitForOrderInCloud";

const FAILED = "No se pudo anular el registro de la guía.";

/** Quorvi names a guide that 99Envios doesn't have, or has cancelled: once a person has made sure, the order can get another one. */
export function voidMissingGuideRecord(desk: ShippingDesk, tasks: OrderTasks, order: StoreRow): void {
  const { setConfirmDialog } = desk.shell.getState().actions;
  setConfirmDialog({
    title: "Anular registro interno de guía",
    msg: "Revisa primero el portal de 99Envios y confirma que esta guía no existe allí o está cancelada. Esta acción solo elimina el registro en Quorvi; no cancela una guía real ni devuelve dinero en 99Envios. Si la guía sigue activa, no continúes porque podrías generar y pagar un envío duplicado. Se conservará el pedido y el envío cobrado al cliente.",
    confirmText: "Ya lo verifiqué; anular registro",
    waitSeconds: 5,
    action: () => tasks.run("guideReset", order.id, () => resetMissingGuide(desk, order)),
  });
}

async function resetMissingGuide(desk: ShippingDesk, order: StoreRow): Promise<void> {
  const { settings, actions } = desk.shell.getState();
  try {
    // The request goes out only after this wait has succeeded. A failure here lands in the catch
    // below, with nothing reset.
    await waitForOrderInCloud(desk, order.id);
    // Guide number and attempt come from the order as it was when the dialog opened. A missing or
    // non-numeric attempt is sent as 0.
    const answer = await shippingCenterClient.resetMissingGuide<Fields | null>({
      ownerUid: settings.shippingOwnerUid.trim(),
      storeId: settings.activeStoreId,
      orderId: order.id,
      guideNumber: getEnvios99GuideNumber(order),
      generationAttempt: Number(toFields(getEnvios99Shipment(order)).generationAttempt) || 0,
      confirmedNoGuideInProvider: true,
    });
    const { ok, order: freed, sale } = toFields(answer) as { ok?: boolean; order?: StoreRow; sale?: StoreRow };
    // An answer without ok, or without the freed order, counts as a failure: no record is taken
    // over and the printed guide isn't forgotten.
    if (!ok || !freed) throw new Error(FAILED);
    actions.onCloudRecordsReceived("orders", [freed]);
    if (sale) actions.onCloudRecordsReceived("sales", [sale]);
    forgetPrintedGuide(desk, order);
    actions.showNotification("Registro anulado. Ya puedes volver a cotizar y generar la guía.", "success");
  } catch (error) {
    actions.showNotification(describeFailure(error, FAILED), "error");
  }
}

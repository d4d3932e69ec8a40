/*
 * Puts an order that has a guide number into the desk's state as the guide to print; for one
 * without a number it only shows an error and leaves the state as it was.
 */
import type { StoreRow } from "../../../pos/sale/posShell";
import { getEnvios99GuideNumber } from "../../../shipping/guides/envios99Guide";
import type { ShippingDesk } from "../shippingDesk";

/** Asks whether the order's guide is to be downloaded now. */
export function openGuidePrintPrompt({ state, shell }: ShippingDesk, order: StoreRow): void {
  if (getEnvios99GuideNumber(order)) state.setState({ guideToPrint: order });
  else {
    const { showNotification } = shell.getState().actions;
    showNotification("Este pedido aún no tiene un número de guía 99Envios.", "error");
  }
}

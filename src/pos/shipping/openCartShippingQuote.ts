import { toFields } from "../../core/rules/cloudValues";
import { isWorkWithOpenAdvance } from "../../sales/records/orderEditGuards";
import { QUOTED_IN_ORDERS_MESSAGE } from "../commit/saleChecks";
import type { PosStores } from "../sale/posSaleState";

/** Carriers are asked with the store's own account: without one, somebody is asked to connect it. */
export function openCartShippingQuote({ sale, shell }: PosStores): void {
  const { settings, actions } = shell.getState();
  if (!settings.envios99Enabled) {
    const message = "Activa 99Envios desde Administracion de tienda > Carrito para cotizar envios.";
    actions.showNotification(message, "error");
  } else if (isWorkWithOpenAdvance(toFields(sale.getState().editingLayaway))) {
    actions.showNotification(QUOTED_IN_ORDERS_MESSAGE, "error");
  } else if (!settings.isEnvios99Connected) {
    sale.setState({ shippingAccountWindow: "connect" });
  } else {
    sale.setState({ dialog: "shipping-quote" });
  }
}

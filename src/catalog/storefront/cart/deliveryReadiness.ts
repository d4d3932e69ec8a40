import type { DeliveryQuoteSelection } from "../../../restaurant/delivery/deliveryQuote";
import type { RestaurantMenuContext } from "../../../restaurant/guest/menuContext";

interface MenuDelivery {
  settings: Pick<RestaurantMenuContext["settings"], "deliveryPricing" | "authoritativeDeliveryQuotesReady">;
}

/** Why a restaurant's guest can't send the order yet; empty when they can, and in any other store. */
export function describeMissingDelivery(menu: MenuDelivery | null, delivery: DeliveryQuoteSelection | null): string {
  if (!menu?.settings.deliveryPricing.enabled) return "";
  if (!menu.settings.authoritativeDeliveryQuotesReady) {
    return "La estimación GPS ya está disponible, pero el cobro automático se habilitará cuando la tarifa pueda validarse de forma segura.";
  }
  return delivery?.ready && delivery.quote?.authoritative
    ? ""
    : "Ubica tu dirección y espera la cotización final antes de enviar el pedido.";
}

import type { normalizeRestaurantSettings } from "../../../restaurant/settings/restaurantSettings";
import type { DeliveryQuoteSelection } from "../orderingProps";

type DeliverySettings = Pick<
  ReturnType<typeof normalizeRestaurantSettings>,
  "enabled" | "deliveryPricing" | "authoritativeDeliveryQuotesReady"
>;

/** Whether guests learn from where they are what bringing it costs. */
export const isDeliveryPriced = ({ enabled, deliveryPricing }: DeliverySettings) => enabled && deliveryPricing.enabled;

/** Why a restaurant's guest can't send the order yet; empty when they can, and in any other store. */
export function describeMissingDelivery(settings: DeliverySettings, delivery: DeliveryQuoteSelection | null): string {
  if (!isDeliveryPriced(settings)) return "";
  if (!settings.authoritativeDeliveryQuotesReady) {
    return "La estimación GPS ya está disponible, pero el cobro automático se habilitará cuando la tarifa pueda validarse de forma segura.";
  }
  return delivery?.ready && delivery.quote?.authoritative
    ? ""
    : "Ubica tu dirección y espera la cotización final antes de enviar el pedido.";
}

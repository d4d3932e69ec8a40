import type { DeliveryQuoteSelection } from "../../../restaurant/delivery/deliveryQuote";
import type { RestaurantMenuContext } from "../../../restaurant/guest/menuContext";
import { describeClosedHours, describeUnservedDish } from "../../../restaurant/settings/orderingHours";

/** Stands where a guest orders, until the restaurant has answered what it offers now. */
export const ASKING_RESTAURANT = "Consultando al restaurante…";

type MenuDelivery = Pick<RestaurantMenuContext, "orderingHours"> & {
  awaitsMap?: boolean;
  settings: Pick<RestaurantMenuContext["settings"], "deliveryPricing" | "authoritativeDeliveryQuotesReady">;
};

interface GuestOrder {
  lines: readonly { name: string; categoryId?: string }[];
  delivery: DeliveryQuoteSelection | null;
  /** True when the guest fetches the order, which needs no price for a delivery. */
  isFetched: boolean;
  now: number;
}

/** Returns why a restaurant's guest can't send the order yet. Empty when they can, and in any other store. */
export function describeMissingDelivery(menu: MenuDelivery | null, order: GuestOrder): string {
  if (!menu) return "";
  const { lines, delivery, isFetched, now } = order;
  const time = { now, scheduledFor: delivery?.scheduledFor };
  const hindrance =
    describeClosedHours(menu.orderingHours, time) || describeUnservedDish(menu.orderingHours, lines, time);
  if (hindrance || isFetched || !menu.settings.deliveryPricing.enabled) return hindrance;
  if (menu.awaitsMap) return ASKING_RESTAURANT;
  if (!menu.settings.authoritativeDeliveryQuotesReady) {
    return "La estimación GPS ya está disponible, pero el cobro automático se habilitará cuando la tarifa pueda validarse de forma segura.";
  }
  return delivery?.ready && delivery.quote?.authoritative
    ? ""
    : `${describeNextStep(delivery)} antes de enviar el pedido.`;
}

/** Names the next step. Guests who have given their location aren't asked for it again. */
function describeNextStep(delivery: DeliveryQuoteSelection | null): string {
  if (delivery?.quote?.coverageStatus === "covered") {
    return isDeliveryAddress(delivery.address)
      ? "Confirma la ruta y el precio final"
      : "Escribe tu dirección y confirma el precio final";
  }
  return "Ubica tu dirección y espera la cotización final";
}

const SHORTEST_ADDRESS = 5;

/** Returns false for an address that is too short for a courier to find. */
export const isDeliveryAddress = (address: string) => address.trim().length >= SHORTEST_ADDRESS;

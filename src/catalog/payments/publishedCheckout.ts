import type { Fields } from "../../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { isColombiaStore } from "../../core/rules/storeCountry";
import { readCheckoutMethods } from "./checkoutMethods";

/**
 * Returns the payment settings that are published for buyers. They can only pay online in Colombia, and not in
 * restaurants.
 */
export function readPublishedCheckout(store: Fields) {
  const isRestaurant = isRestaurantModeEnabled(store);
  const mayTakePayments = !isRestaurant && isColombiaStore(store);
  const hasPayments = store.catalogPaymentsEnabled === true;
  return {
    catalogPaymentsEnabled: mayTakePayments && hasPayments,
    catalogCheckoutEnabled: mayTakePayments && (hasPayments || store.catalogCheckoutEnabled === true),
    catalogWhatsAppCheckoutEnabled: isRestaurant || store.catalogWhatsAppCheckoutEnabled !== false,
    catalogCheckoutMethods: readCheckoutMethods(store.catalogCheckoutMethods),
  };
}

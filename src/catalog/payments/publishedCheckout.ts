import type { Fields } from "../../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { isColombiaStore } from "../../core/rules/storeCountry";
import { readCheckoutMethods } from "./checkoutMethods";

/** What buyers read of a store's record. They pay online in Colombia alone, and not in restaurants. */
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

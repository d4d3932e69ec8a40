import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { isColombiaStore } from "../../core/rules/storeCountry";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import type { CatalogCheckoutMethod } from "../snapshot/snapshotRecord";
import { MOST_BASIS_POINTS } from "./checkoutSettings";

const MOST_METHODS = 5;

export function readCheckoutMethods(stored: unknown): CatalogCheckoutMethod[] {
  const methods = asArray(stored).slice(0, MOST_METHODS).map(toFields);
  return methods
    .map(({ provider, label, basisPoints, fixedCop }) => ({
      provider: sanitizePlainText(provider, 40),
      label: sanitizePlainText(label, 80),
      basisPoints: Math.min(MOST_BASIS_POINTS, Math.round(toAmount(basisPoints))),
      fixedCop: Math.round(toAmount(fixedCop)),
    }))
    .filter(({ provider }) => provider);
}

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

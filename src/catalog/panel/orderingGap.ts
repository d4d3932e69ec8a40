import type { StoreRecord } from "../../core/rules/accountRecords";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { readPublishedCheckout } from "../payments/publishedCheckout";
import { catalogContactSettings, isReachable } from "../settings/catalogContactSettings";
import { isPublicOrderingAllowed } from "../storeContacts";

/** The setting that is missing for a catalog to take orders. */
export type OrderingGap = "whatsapp" | "payments";

/**
 * Finds out why buyers can't order. They need the store's chat or a way to pay. Undefined if they can order, or if the
 * store only wants to show its products. Restaurants decide themselves when they take orders.
 */
export function findOrderingGap(store: StoreRecord): OrderingGap | undefined {
  const { catalogCheckoutEnabled, catalogWhatsAppCheckoutEnabled } = readPublishedCheckout({ ...store });
  if (isRestaurantModeEnabled(store) || !isPublicOrderingAllowed(store) || catalogCheckoutEnabled) return undefined;
  if (!catalogWhatsAppCheckoutEnabled) return "payments";
  return isReachable(catalogContactSettings.read(store), store) ? undefined : "whatsapp";
}

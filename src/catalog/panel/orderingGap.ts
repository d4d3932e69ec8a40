import type { StoreRecord } from "../../core/rules/accountRecords";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { readPublishedCheckout } from "../payments/publishedCheckout";
import { catalogContactSettings, isReachable } from "../settings/catalogContactSettings";
import { isPublicOrderingAllowed } from "../storeContacts";

/** What a store has to set before its catalog takes orders. */
export type OrderingGap = "whatsapp" | "payments";

/**
 * Buyers have a cart once they can send it to the store's chat, or pay. None where they can, or where the store only wants to show
 * what it has; a restaurant says for itself when it serves.
 */
export function findOrderingGap(store: StoreRecord): OrderingGap | undefined {
  const { catalogCheckoutEnabled, catalogWhatsAppCheckoutEnabled } = readPublishedCheckout({ ...store });
  if (isRestaurantModeEnabled(store) || !isPublicOrderingAllowed(store) || catalogCheckoutEnabled) return undefined;
  if (!catalogWhatsAppCheckoutEnabled) return "payments";
  return isReachable(catalogContactSettings.read(store), store) ? undefined : "whatsapp";
}

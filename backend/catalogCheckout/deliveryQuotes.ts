import type { RestaurantSettings } from "../../src/restaurant/settings/restaurantSettings";
import type { Draft } from "../draft";
import type { FunctionCall } from "../functionCall";
import { type StorePlace, toStoreKey } from "../storePlace";
import type { OpenShop } from "./openShop";
import type { PricedCart } from "./priceCart";
import { getQuoteLife } from "./quoteLife";
import { refuseOrder } from "./refusals";

/**
 * Returns true if a restaurant names a price for each delivery. Without a map nobody can say how far away a guest lives.
 * The restaurant then settles the price with the guest, like a restaurant without delivery prices.
 */
export const quotesDeliveries = (call: FunctionCall, { deliveryPricing }: RestaurantSettings): boolean =>
  deliveryPricing.enabled && call.hasService("maps");

/** A restaurant's price for bringing an order to one address. The restaurant is bound to it until it expires. */
export interface DeliveryQuote extends StorePlace {
  id: string;
  expiresAt: string;
  deliveryFee: number;
  address: string;
  addressReference: string;
  /** The guest's position. Like the distance by road, it is shown to whoever delivers the order. */
  customerLocation: { latitude: number | null; longitude: number | null };
  distanceKm: number;
  estimatedMinutes: { min: number; max: number };
  /** An ISO time. Empty when the order should come as soon as possible. */
  scheduledFor: string;
  /** The goods that the price was made for, with their prices. */
  goods: string;
}

const QUOTE_TABLE = "restaurant-delivery-quotes";

export const describeQuotedGoods = ({ lines }: Pick<PricedCart, "lines">): string =>
  JSON.stringify(lines.map(({ cartKey, quantity, price }) => `${cartKey} ${quantity} ${price}`).sort());

/** Keeps a quote for a limited time, so that no address stays behind of somebody who didn't order. */
export function keepDeliveryQuote(draft: Draft, quote: DeliveryQuote): void {
  draft.set(QUOTE_TABLE, quote.id, quote, getQuoteLife(quote));
}

export function findDeliveryQuote({ call, place, now }: OpenShop, quoteId: string, cart: PricedCart): DeliveryQuote {
  const quote = call.draft.get<DeliveryQuote>(QUOTE_TABLE, quoteId);
  if (!quote || toStoreKey(quote) !== toStoreKey(place)) {
    throw refuseOrder("delivery", "No encontramos el valor de tu domicilio. Confirma de nuevo tu ubicación.");
  }
  if (quote.expiresAt <= now || quote.goods !== describeQuotedGoods(cart)) {
    throw refuseOrder("delivery", "El valor de tu domicilio cambió. Confirma de nuevo tu ubicación.");
  }
  return quote;
}

import { type StorePlace, toStoreKey } from "../accessRules";
import type { Draft } from "../database";
import type { OpenShop } from "./openShop";
import { refuseOrder } from "./refusals";

/** What a restaurant asks for bringing an order to one address. It binds the restaurant until it expires. */
export interface DeliveryQuote extends StorePlace {
  id: string;
  expiresAt: string;
  deliveryFee: number;
  address: string;
  addressReference: string;
  /** ISO; empty for as soon as possible. */
  scheduledFor: string;
  /** What the goods cost that it was made for: a smaller order may be dearer to bring. */
  subtotal: number;
}

const QUOTE_TABLE = "restaurant-delivery-quotes";

export function keepDeliveryQuote(draft: Draft, quote: DeliveryQuote): void {
  draft.set(QUOTE_TABLE, quote.id, quote);
}

export function findDeliveryQuote({ call, place, now }: OpenShop, quoteId: string, subtotal: number): DeliveryQuote {
  const quote = call.draft.get<DeliveryQuote>(QUOTE_TABLE, quoteId);
  if (!quote || toStoreKey(quote) !== toStoreKey(place)) {
    throw refuseOrder("delivery", "No encontramos el valor de tu domicilio. Confirma de nuevo tu ubicación.");
  }
  if (quote.expiresAt <= now || subtotal !== quote.subtotal) {
    throw refuseOrder("delivery", "El valor de tu domicilio cambió. Confirma de nuevo tu ubicación.");
  }
  return quote;
}

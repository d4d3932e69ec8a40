import { toFields } from "../../../core/rules/cloudValues";
import { asArray, toText } from "../../../core/rules/text";
import { toTimestampMs } from "../../../core/rules/timestamps";
import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import type { DeliveryQuoteSelection } from "../../../restaurant/delivery/deliveryQuote";
import type { CartWish } from "./buyerCart";

/**
 * What a buyer wants, until an order of it stands. Phones load a page again by themselves, and whoever pays at a gateway leaves it:
 * both find the cart as it was. It ends with the tab.
 */
export interface KeptCart {
  wishes: readonly CartWish[];
  /** With another one, or none, it would be another order. */
  promotionCode: string;
  /** The buyer is about to pay it in the catalog, and not to talk it over with the store. */
  isPaidHere: boolean;
  /** What the goods cost in the cart when the buyer went on from it: they read at the payment if it is more by then. 0 before. */
  shownSubtotal: number;
  /** Of the cart at a gateway, which hasn't said yet whether the money came. */
  payment: OpenPayment | null;
  /** What all at a restaurant's table eat from, by its lines' keys. */
  sharedDishes: readonly string[];
  /** Where a restaurant's guest wants it. Their next order goes there too. */
  delivery: DeliveryQuoteSelection | null;
}

interface OpenPayment {
  sessionId: string;
  /** What is paid there: more may lie in the cart by now. */
  wishes: readonly CartWish[];
}

const getKey = (cartId: string) => `quorvi:buyer-cart:v1:${cartId}`;

export function keepCart(cartId: string, cart: KeptCart): void {
  if (cart.wishes.length === 0 && !cart.payment && !cart.delivery) removeStored(getKey(cartId), "sessionStorage");
  else writeStored(getKey(cartId), JSON.stringify(cart), "sessionStorage");
}

export function readKeptCart(cartId: string): KeptCart {
  const cart = toFields(readStoredJson(getKey(cartId), "sessionStorage"));
  const { wishes, promotionCode, isPaidHere, shownSubtotal, payment, sharedDishes, delivery } = cart;
  const { sessionId, wishes: paid } = toFields(payment);
  const open = { sessionId: toText(sessionId), wishes: readWishes(paid) };
  return {
    wishes: readWishes(wishes),
    promotionCode: toText(promotionCode),
    isPaidHere: isPaidHere === true,
    shownSubtotal: Number(shownSubtotal) || 0,
    payment: open.sessionId ? open : null,
    sharedDishes: asArray(sharedDishes).map(toText),
    delivery: delivery ? readDelivery(delivery as DeliveryQuoteSelection) : null,
  };
}

/** Nobody knows how long the page was away: a price that may be over is asked for again. */
function readDelivery(delivery: DeliveryQuoteSelection): DeliveryQuoteSelection {
  const { quote } = delivery;
  const isOver = quote?.authoritative === true && (toTimestampMs(quote.expiresAt) ?? 0) <= Date.now();
  return isOver ? { ...delivery, quote: null, ready: false } : delivery;
}

const readWishes = (stored: unknown): CartWish[] =>
  asArray(stored)
    .map(toFields)
    .map(({ cartKey, productId, name, quantity, variantId, addonIds }) => ({
      cartKey: toText(cartKey),
      productId: toText(productId),
      name: toText(name),
      quantity: Math.floor(Number(quantity)),
      variantId: toText(variantId),
      addonIds: asArray(addonIds).map(toText),
    }))
    .filter(({ cartKey, quantity }) => cartKey !== "" && quantity > 0);

import { toFields } from "../../../core/rules/cloudValues";
import { asArray, toText } from "../../../core/rules/text";
import { toTimestampMs } from "../../../core/rules/timestamps";
import type { DeliveryQuoteSelection } from "../../../restaurant/delivery/deliveryQuote";
import { readStoreMemory, removeStoreMemory, writeStoreMemory } from "../storeMemory";
import type { CartWish } from "./buyerCart";

/**
 * A buyer's cart, kept until it is ordered or the tab is closed. It survives when a phone reloads the page by itself,
 * and when the buyer leaves the page to pay at a gateway.
 */
export interface KeptCart {
  wishes: readonly CartWish[];
  /** The campaign's code. It is kept because a change of the code would make it another order. */
  promotionCode: string;
  /** True when the buyer is about to pay in the catalog, and not by agreement with the store. */
  isPaidHere: boolean;
  /**
   * The price of the goods when the buyer left the cart. The payment window tells them if it has risen since. 0 before
   * that.
   */
  shownSubtotal: number;
  /** The payment that is open at a gateway, until it is known whether the money came. */
  payment: OpenPayment | null;
  /** The keys of the lines that a restaurant's table shares. */
  sharedDishes: readonly string[];
  /** Where a restaurant's guest wants the order. It is kept for their next order too. */
  delivery: DeliveryQuoteSelection | null;
  /** Whether a restaurant's guest fetches the order. Undefined until they have chosen. */
  isFetched?: boolean;
}

interface OpenPayment {
  sessionId: string;
  /** What the payment covers. The cart may contain more by now. */
  wishes: readonly CartWish[];
}

const getKey = (cartId: string) => `quorvi:buyer-cart:v1:${cartId}`;

export function keepCart(cartId: string, cart: KeptCart): void {
  if (cart.wishes.length === 0 && !cart.payment && !cart.delivery) removeStoreMemory(getKey(cartId), "sessionStorage");
  else writeStoreMemory(getKey(cartId), cart, "sessionStorage");
}

export function readKeptCart(cartId: string): KeptCart {
  const cart = toFields(readStoreMemory(getKey(cartId), "sessionStorage")[0]);
  const { wishes, promotionCode, isPaidHere, shownSubtotal, payment, sharedDishes, delivery, isFetched } = cart;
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
    isFetched: typeof isFetched === "boolean" ? isFetched : undefined,
  };
}

/** Drops a price that has expired while the page was closed, so that it is requested again. */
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

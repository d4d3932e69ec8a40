/*
 * Works out what a checkout page may offer: the delivery, the price before any payment method, and
 * one choice for each way to pay. `priceCheckout` reads the wanted delivery first, because the
 * cart is priced for its channel, and prices the delivery after the cart, because a restaurant's
 * quote is looked up with it. Each payment method then adds its own costs to the sum of both.
 * Whatever the store doesn't accept is thrown as a refusal, so a result is only returned for a
 * checkout that passed the checks.
 */
import type { CheckoutPaymentMethod, CheckoutQuote } from "../../src/catalog/storefront/checkout/checkoutRecords";
import { toFields } from "../../src/core/rules/cloudValues";
import { roundMoney } from "../../src/core/rules/money";
import { withoutDust } from "../../src/core/rules/recordAmounts";
import { normalizeCatalogWholesaleSettings } from "../../src/goods/model/wholesaleSettings";
import { normalizeRestaurantSettings } from "../../src/restaurant/settings/restaurantSettings";
import { envios99MinimumDeclaredValue } from "../../src/shipping/quotes/declaredValue";
import { PESOS, toGatewayAmount } from "../catalogPayments/gatewayMoney";
import { listPaymentMethods, readCheckoutSettings, type StorePaymentMethod } from "../catalogPayments/paymentMethods";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { findStock } from "../stock/orderStock";
import { type DeliveryQuote, findDeliveryQuote } from "./deliveryQuotes";
import type { OpenShop } from "./openShop";
import { findParcelQuote, type ParcelQuote } from "./parcelQuotes";
import { type PricedCart, priceCart } from "./priceCart";
import { refuseOrder } from "./refusals";

/**
 * Serves as the id and provider of the choice and as the payment method for `priceCart`.
 * `findStage` in `catalogOrders.ts` compares with the same text, and would take any other for a
 * gateway.
 */
const AT_DOOR = "cashondelivery";

/** How the buyer gets the goods, and what that costs. */
export interface CheckoutDelivery {
  mode: "pickup" | "shipping";
  price: number;
  /** Set when a carrier delivers. */
  parcel?: ParcelQuote;
  /** Set when the restaurant delivers. */
  restaurant?: DeliveryQuote;
}

/** One way to pay, with everything that raises or lowers the price. */
export interface CheckoutChoice {
  method: CheckoutPaymentMethod;
  /**
   * The listed methods share one cart. Paying at the door has its own, priced for that method.
   */
  cart: PricedCart;
}

interface PricedCheckout {
  delivery: CheckoutDelivery;
  quote: CheckoutQuote;
  choices: CheckoutChoice[];
}

/** Prices everything that a buyer can choose from. The order itself is priced by the same rules when it is placed. */
export function priceCheckout(shop: OpenShop, request: PlainRecord): PricedCheckout {
  const asked = readDelivery(shop, request);
  const channel = asked.mode === "shipping" ? "delivery" : "pickup";
  const cart = priceCart(shop, request, { channel });
  checkOnlineOrder(shop, cart);
  findStock({ ...shop, ...shop.place }, cart.lines);
  const delivery = priceDelivery(shop, request, asked, cart);
  const settings = readCheckoutSettings(shop.call, shop.place);
  // The minimum applies to carriers only. A restaurant that delivers itself collects any amount.
  const minimumSubtotal = delivery.restaurant ? 0 : envios99MinimumDeclaredValue;
  // A restaurant's delivery can always be paid at the door, a parcel only if the store has the
  // carrier switched on. A pickup has neither, so it never gets this choice.
  const isCollectable = Boolean(delivery.restaurant ?? (delivery.parcel && settings.shipping99Enabled));
  const choices = listPaymentMethods(shop.call, shop.place).map((method) => priceMethod(shop, method, cart, delivery));
  if (isCollectable && cart.subtotal >= minimumSubtotal) {
    const collected = priceCart(shop, request, { channel, paymentMethod: AT_DOOR });
    choices.push(priceAtDoor(shop, collected, delivery));
  }
  // The quote leaves out what a payment method adds. Goods for 50,000 and delivery for 8,000 give
  // a total of 58,000 here, and each choice has its own total.
  const { subtotal, originalSubtotal, discountAmount, promotion } = cart;
  return {
    delivery,
    quote: {
      subtotal,
      originalSubtotal,
      discountAmount,
      promotion: promotion && { name: promotion.name },
      shipping: delivery.price,
      total: withoutDust(subtotal + delivery.price),
      cashOnDeliveryPolicy: { enabled: isCollectable, minimumSubtotal },
    },
    choices,
  };
}

type AskedDelivery = Pick<CheckoutDelivery, "mode"> & { quoteId: string; optionId: string; restaurantQuoteId: string };

/** Refuses if the store doesn't hand over orders at its door. */
export function requirePickup({ settings, isRestaurant }: OpenShop): void {
  if (settings.catalogPickupEnabled) return;
  const [who, otherWay] = isRestaurant ? ["Este restaurante", "Pídelo a domicilio."] : ["Esta tienda", "Elige envío."];
  throw refuseOrder("delivery", `${who} no entrega pedidos en el local. ${otherWay}`);
}

function readDelivery(shop: OpenShop, request: PlainRecord): AskedDelivery {
  const asked = toFields(request.delivery);
  // Anything but "shipping" counts as pickup, even a request without a delivery, and is then
  // refused if the store has no pickup.
  const mode = asked.mode === "shipping" ? "shipping" : "pickup";
  if (mode === "pickup") requirePickup(shop);
  return {
    mode,
    quoteId: readText(asked, "shippingQuoteId"),
    optionId: readText(asked, "shippingOptionId"),
    restaurantQuoteId: readText(asked, "restaurantDeliveryQuoteId"),
  };
}

/** Refuses what isn't paid online. The catalog of a page that thinks otherwise is outdated. */
function checkOnlineOrder({ call, place, store, settings, isRestaurant }: OpenShop, cart: PricedCart): void {
  // A restaurant that takes delivery orders gets past this check even with its online checkout
  // switched off. The checks of the cart below still apply to it.
  const delivers = isRestaurant && normalizeRestaurantSettings(store).deliveryOrderingEnabled;
  if (!delivers && !readCheckoutSettings(call, place).checkoutEnabled) {
    throw refuseOrder("payment", "Esta tienda no recibe pagos en línea por ahora.");
  }
  if (cart.hasMadeToOrder) throw refuseOrder("cart", "Los productos por encargo no se pagan en línea.");
  if (cart.mayPayOnline) return;
  // The order is refused either way. The settings only decide whether the buyer is told a minimum
  // quantity or sent to the chat.
  const { onlinePaymentsEnabled, minimumQuantity } = normalizeCatalogWholesaleSettings(settings);
  throw refuseOrder(
    "cart",
    onlinePaymentsEnabled
      ? `Los pedidos mayoristas se pagan en línea desde ${minimumQuantity} unidades.`
      : "Esta tienda recibe los pedidos mayoristas por WhatsApp.",
  );
}

function priceDelivery(
  shop: OpenShop,
  request: PlainRecord,
  { mode, restaurantQuoteId, ...parcelChoice }: AskedDelivery,
  cart: PricedCart,
): CheckoutDelivery {
  if (mode === "pickup") return { mode, price: 0 };
  const pricesItself = shop.isRestaurant && normalizeRestaurantSettings(shop.store).deliveryPricing.enabled;
  // A restaurant with its own delivery prices never falls back to a carrier: without a quote id,
  // the lookup still runs with what was sent. A quote id leads here for other shops too.
  if (pricesItself || restaurantQuoteId) {
    const restaurant = findDeliveryQuote(shop, restaurantQuoteId, cart);
    return { mode, price: restaurant.deliveryFee, restaurant };
  }
  const parcel = findParcelQuote(shop, request, parcelChoice);
  return { mode, price: parcel.price, parcel };
}

function priceMethod(
  { settings: { currency } }: OpenShop,
  method: StorePaymentMethod,
  cart: PricedCart,
  delivery: CheckoutDelivery,
): CheckoutChoice {
  const { id, provider, label, isDefault, basisPoints, fixedCop, transfer } = method;
  const due = withoutDust(cart.subtotal + delivery.price);
  // The fixed amount was agreed on in pesos. The same number of dollars would be a fortune.
  const fixed = currency.code === PESOS ? fixedCop : 0;
  // The percentage is taken of goods and delivery together, and 10,000 basis points are the whole
  // amount. With 58,000 due, 300 basis points and a fixed 900 in pesos, this is 58,000 + 1,740 +
  // 900 = 60,640.
  const wanted = due + roundMoney((due * basisPoints) / 10_000) + fixed;
  const total = provider === "transfer" ? withoutDust(wanted) : toGatewayAmount(wanted, currency.code);
  // Taken from the final total, so that the amount due and the adjustment add up to what is
  // charged. It is negative when the gateway's rounding takes off more than the fees add: 100.75
  // charged as 100 gives -0.75.
  const adjustmentAmount = withoutDust(total - due);
  const prices = { subtotal: cart.subtotal, shipping: delivery.price, adjustmentAmount, total };
  // The prices come last, so no field of `transfer` can replace them.
  return { cart, method: { id, provider, label, isDefault, ...transfer, ...prices } };
}

/**
 * Prices an order that is paid at the door. A carrier's price is final once it includes collecting the money. Until
 * then it is an estimate.
 */
function priceAtDoor({ isRestaurant }: OpenShop, cart: PricedCart, delivery: CheckoutDelivery): CheckoutChoice {
  const { subtotal } = cart;
  const prices = {
    subtotal,
    shipping: delivery.price,
    adjustmentAmount: 0,
    total: withoutDust(subtotal + delivery.price),
  };
  // A restaurant's own price is final at once. A parcel whose quote doesn't say that the money is
  // collected counts as an estimate.
  const finalShippingQuote = delivery.restaurant !== undefined || delivery.parcel?.isCollected === true;
  const label = isRestaurant ? "Al recibir" : "Contra entrega";
  return { cart, method: { id: AT_DOOR, provider: AT_DOOR, label, isDefault: false, ...prices, finalShippingQuote } };
}

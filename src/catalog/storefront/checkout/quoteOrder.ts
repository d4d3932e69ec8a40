import type { CatalogClient } from "../../../core/backend/catalogClient";
import { findDaneMunicipality, loadDaneMunicipalities } from "../../../shipping/places/municipalities";
import type {
  BuyerSnapshot,
  CheckoutCart,
  CheckoutDelivery,
  CheckoutPaymentMethod,
  CheckoutQuote,
  CheckoutQuoteAnswer,
  CheckoutQuoteRequest,
  CheckoutShippingOption,
  ShippingOptionsAnswer,
  ShippingOptionsRequest,
} from "./checkoutRecords";
import { isBelowCashOnDeliveryMinimum, isCashOnDelivery } from "./paymentMethods";
import {
  cacheCatalogShippingQuote,
  clearCachedCatalogShippingQuote,
  readCachedCatalogShippingQuote,
} from "./quoteCache";
import { startQuoteDeadline } from "./quoteDeadline";
import { isShippingQuoteExpiredError, QUOTE_WITHOUT_VALUE } from "./quoteFailures";
import {
  isSelected,
  NO_SHIPPING,
  normalizeShippingOptions,
  type ShippingSelection,
  selectFirst,
  UNKNOWN_PLACE,
} from "./shippingQuote";

/** What the cloud needs for the price of an order. */
export interface QuotedOrder {
  client: Pick<CatalogClient, "quote" | "shippingOptions">;
  cart: CheckoutCart;
  customer: BuyerSnapshot;
  deliveryMode: "pickup" | "shipping";
  /** The id of a restaurant's own price for the delivery. Empty when carriers deliver. */
  restaurantDeliveryQuoteId: string;
  /** The key under which the carriers' prices are stored on this device. */
  cacheKey: string;
}

/** A cart with its price and the ways to pay it. */
export interface OrderQuote {
  quote: CheckoutQuote;
  methods: CheckoutPaymentMethod[];
  /** The buyer, with the code of their municipality if it had to be looked up. */
  customer: BuyerSnapshot;
  shipping: ShippingSelection;
  /** Undefined if no carrier was asked again. */
  options?: CheckoutShippingOption[];
}

interface QuoteSteps {
  /** A carrier's offer that the buyer already has. */
  base?: ShippingSelection;
  /** Called when the carriers' prices are too old and are requested again. */
  onExpired: () => void;
}

/**
 * Gets the price of a cart that is paid in advance. If a carrier delivers it, that price is requested first, and then
 * the total.
 */
export async function quoteOrder(order: QuotedOrder, { base, onExpired }: QuoteSteps): Promise<OrderQuote> {
  const { client, cart, deliveryMode, restaurantDeliveryQuoteId, cacheKey } = order;
  const usesCarriers = deliveryMode === "shipping" && !restaurantDeliveryQuoteId;
  const inTime = startQuoteDeadline(deliveryMode);
  const askPrice = (shipping: ShippingSelection) =>
    inTime(askForPrice(client, { ...cart, delivery: describeDelivery(order, shipping) }));

  let delivery: CarrierOffer = { customer: order.customer, shipping: base ?? NO_SHIPPING };
  if (usesCarriers && !base) delivery = readKeptOffer(order) ?? delivery;
  if (usesCarriers && !isSelected(delivery.shipping)) delivery = await askCarriers(order, delivery.customer, inTime);
  let answer: CheckoutQuoteAnswer;
  try {
    answer = await askPrice(delivery.shipping);
  } catch (error) {
    if (!usesCarriers || !isShippingQuoteExpiredError(error)) throw error;
    clearCachedCatalogShippingQuote(cacheKey);
    onExpired();
    delivery = await askCarriers(order, delivery.customer, inTime);
    answer = await askPrice(delivery.shipping);
  }
  const priced = readQuote(answer, restaurantDeliveryQuoteId !== "");
  if (usesCarriers && !hasShippingValue(priced, delivery.shipping)) throw new Error(QUOTE_WITHOUT_VALUE);
  return { ...priced, ...delivery };
}

export function describeDelivery(
  { deliveryMode: mode, restaurantDeliveryQuoteId }: Pick<QuotedOrder, "deliveryMode" | "restaurantDeliveryQuoteId">,
  { quoteId, optionId }: ShippingSelection,
): CheckoutDelivery {
  return { mode, shippingQuoteId: quoteId, shippingOptionId: optionId, restaurantDeliveryQuoteId };
}

type CarrierOffer = Pick<OrderQuote, "customer" | "shipping" | "options">;

function readKeptOffer({ cacheKey, customer }: QuotedOrder): CarrierOffer | null {
  const kept = readCachedCatalogShippingQuote(cacheKey);
  if (!kept) return null;
  const { options, localityCode, ...shipping } = kept;
  return { customer: { ...customer, localityCode }, shipping, options };
}

async function askCarriers(
  { client, cart, cacheKey }: QuotedOrder,
  buyer: BuyerSnapshot,
  inTime: ReturnType<typeof startQuoteDeadline>,
): Promise<CarrierOffer> {
  const customer = buyer.localityCode ? buyer : await findLocality(buyer, inTime);
  const answer = await inTime(askStandardOptions({ client, cart }, customer));
  if (!answer.options.length) throw new Error("No hay transportadoras disponibles para este destino.");
  cacheCatalogShippingQuote(cacheKey, answer, customer.localityCode ?? "");
  return { customer, shipping: selectFirst(answer), options: answer.options };
}

export const askForPrice = ({ quote }: QuotedOrder["client"], request: CheckoutQuoteRequest) =>
  quote<CheckoutQuoteAnswer>(request);

export const askForCarriers = ({ shippingOptions }: QuotedOrder["client"], request: ShippingOptionsRequest) =>
  shippingOptions<ShippingOptionsAnswer>(request);

/** Requests the carriers' prices for an order that is paid in advance. */
export async function askStandardOptions(
  { client, cart }: Pick<QuotedOrder, "client" | "cart">,
  customer: BuyerSnapshot,
): Promise<ShippingOptionsAnswer> {
  const answer = await askForCarriers(client, { ...cart, customer });
  return { ...answer, options: normalizeShippingOptions(answer.options) };
}

async function findLocality(buyer: BuyerSnapshot, inTime: ReturnType<typeof startQuoteDeadline>) {
  const place = findDaneMunicipality(await inTime(loadDaneMunicipalities()), buyer);
  if (!place) throw new Error(UNKNOWN_PLACE);
  return { ...buyer, city: place.city, department: place.department, localityCode: place.value };
}

/** Removes payment on delivery for small amounts, which carriers don't collect. A restaurant's own courier does. */
function readQuote({ quote, methods }: CheckoutQuoteAnswer, isRestaurantDelivery: boolean) {
  const { cashOnDeliveryPolicy: policy } = quote;
  const enabled = policy.enabled || (!isRestaurantDelivery && methods.some(isCashOnDelivery));
  const refusesCashOnDelivery = !isRestaurantDelivery && isBelowCashOnDeliveryMinimum(quote);
  return {
    quote: { ...quote, cashOnDeliveryPolicy: { ...policy, enabled } },
    methods: refusesCashOnDelivery ? methods.filter((method) => !isCashOnDelivery(method)) : methods,
  };
}

/** Returns false when a carrier's price was lost on the way. Its delivery is never free. */
function hasShippingValue({ quote, methods }: Pick<OrderQuote, "quote" | "methods">, shipping: ShippingSelection) {
  const isPriced = methods.length === 0 || methods.some((method) => method.shipping > 0);
  return isSelected(shipping) && quote.shipping > 0 && isPriced;
}

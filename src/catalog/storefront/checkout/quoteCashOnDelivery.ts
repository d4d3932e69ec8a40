import type { CheckoutPaymentMethod, CheckoutShippingOption, ShippingOptionsAnswer } from "./checkoutRecords";
import { isCashOnDelivery } from "./paymentMethods";
import { cacheCatalogShippingQuote } from "./quoteCache";
import { isBaseQuoteInvalidError, isCarrierUnavailableError } from "./quoteFailures";
import {
  askForCarriers,
  askForPrice,
  askStandardOptions,
  describeDelivery,
  type OrderQuote,
  type QuotedOrder,
} from "./quoteOrder";
import { isSelected, normalizeShippingOptions, type ShippingSelection, selectFirst } from "./shippingQuote";

interface CashOnDeliveryQuote extends Omit<OrderQuote, "options"> {
  method: CheckoutPaymentMethod;
  /** The offer of the carrier that also collects the money. */
  option: CheckoutShippingOption;
  /** The prepaid offer, kept for buyers who choose another method after all. */
  standardShipping: ShippingSelection;
  /** The carrier of the prepaid offer, if that price had to be requested again. */
  standardOption?: CheckoutShippingOption;
}

/** The prepaid offer on which the price with collection is based. */
type StandardOffer = Pick<CashOnDeliveryQuote, "standardShipping" | "standardOption">;

/**
 * Requests the binding price of a parcel that is paid on delivery. `isWanted` says whether the buyer is still waiting
 * for it.
 */
export function quoteCashOnDelivery(
  order: QuotedOrder,
  standardShipping: ShippingSelection,
  isWanted: () => boolean,
): Promise<CashOnDeliveryQuote> {
  const standard: StandardOffer = { standardShipping };
  return retryCashOnDeliveryQuote(async () => {
    const { cashOnDelivery, options, ...offer } = await askCollectingCarriers(order, standard, isWanted);
    const [option] = normalizeShippingOptions(options);
    if (!option || cashOnDelivery !== true) {
      throw new Error("No fue posible confirmar una tarifa final contra entrega.");
    }
    const shipping = selectFirst({ ...offer, options: [option] });
    const delivery = describeDelivery({ deliveryMode: "shipping", restaurantDeliveryQuoteId: "" }, shipping);
    const { quote, methods } = await askForPrice(order.client, { ...order.cart, delivery });
    const method = methods.find((offered) => isCashOnDelivery(offered) && offered.finalShippingQuote);
    if (!method) throw new Error("La tarifa contra entrega no pudo confirmarse de forma segura.");
    return { quote, methods, method, shipping, option, customer: order.customer, ...standard };
  }, isWanted);
}

/** Requests the price with collection. If the prepaid price is too old, both are requested again. */
async function askCollectingCarriers(
  order: QuotedOrder,
  standard: StandardOffer,
  isWanted: () => boolean,
): Promise<ShippingOptionsAnswer> {
  const { client, cart, customer, cacheKey } = order;
  const askOver = ({ quoteId, optionId }: ShippingSelection) =>
    askForCarriers(client, {
      ...cart,
      customer,
      paymentMode: "cash_on_delivery",
      baseShippingQuoteId: quoteId,
      baseShippingOptionId: optionId,
    });
  try {
    return await askOver(standard.standardShipping);
  } catch (error) {
    if (!isBaseQuoteInvalidError(error) || !isWanted()) throw error;
    const renewed = await askStandardOptions(order, customer);
    const selection = selectFirst(renewed);
    if (!isSelected(selection)) throw error;
    Object.assign(standard, { standardShipping: selection, standardOption: renewed.options[0] });
    if (isWanted()) cacheCatalogShippingQuote(cacheKey, renewed, customer.localityCode ?? "");
    return askOver(selection);
  }
}

const CASH_ON_DELIVERY_RETRY_DELAYS_MS = [0, 700, 1_500];

/** Tries again after a failure, unless the carrier doesn't deliver there, which won't change in a second. */
async function retryCashOnDeliveryQuote<Quote>(
  askOnce: () => Promise<Quote>,
  isWanted: () => boolean = () => true,
): Promise<Quote> {
  let failure: unknown;
  for (const delayMs of CASH_ON_DELIVERY_RETRY_DELAYS_MS) {
    if (delayMs) await new Promise((resolve) => setTimeout(resolve, delayMs));
    if (failure && !isWanted()) break;
    try {
      return await askOnce();
    } catch (error) {
      failure = error;
      if (isCarrierUnavailableError(error)) break;
    }
  }
  throw failure;
}

import type { ShippingOptionsAnswer } from "../../src/catalog/storefront/checkout/checkoutRecords";
import { UNKNOWN_PLACE } from "../../src/catalog/storefront/checkout/shippingQuote";
import { toCompactKey, toFields } from "../../src/core/rules/cloudValues";
import { includedInCodChargeMode } from "../../src/shipping/quotes/cashOnDelivery";
import { buildEnvios99QuoteForm, type Envios99QuoteForm } from "../../src/shipping/quotes/quoteForm";
import { type Envios99QuoteOption, normalizeEnvios99QuoteOptions } from "../../src/shipping/quotes/quoteOptions";
import { buildEnvios99QuoteRequest, type Envios99QuoteRequest } from "../../src/shipping/quotes/quoteRequest";
import { buildEnvios99QuoteSnapshot } from "../../src/shipping/quotes/quoteSnapshot";
import { buildCartPreviewOrder, type ShippingOrder } from "../../src/shipping/quotes/shippingOrder";
import { getShippingOrigin } from "../../src/shipping/quotes/shippingOrigin";
import { type QuoteOperation, stabilizeIncludedShippingQuote } from "../../src/shipping/quotes/stabilizeQuote";
import { getShippingChargeAmount } from "../../src/shipping/shippingCharges";
import { PESOS } from "../catalogPayments/gatewayMoney";
import { readCheckoutSettings } from "../catalogPayments/paymentMethods";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import type { Carriers } from "../services/carriers";
import { findCarrierAccess } from "../shipping/carrierAccounts";
import { findMunicipality } from "../shipping/municipalities";
import { type StorePlace, toStoreKey } from "../storePlace";
import { describeCart } from "./describeCart";
import type { OpenShop } from "./openShop";
import type { PricedCart } from "./priceCart";
import { getQuoteLife } from "./quoteLife";
import { refuseOrder } from "./refusals";

/** A carrier's price for one cart and one destination. It is valid only for these, and only until it expires. */
export interface ParcelQuote extends StorePlace {
  id: string;
  expiresAt: string;
  /** True when the price includes that the carrier collects the money. */
  isCollected: boolean;
  cart: string;
  carrierName: string;
  price: number;
  estimatedDelivery: string;
  /** The offer from which the store makes the guide. */
  snapshot: PlainRecord;
}

const QUOTE_TABLE = "catalog-parcel-quotes";

/**
 * What carriers are asked for a buyer's parcel. They may take their time, so it contains everything that is needed of
 * the store.
 */
export interface AskedParcel {
  place: StorePlace;
  isCollected: boolean;
  cart: string;
  order: ShippingOrder;
  form: Envios99QuoteForm;
  /**
   * The carriers that the store prefers. The first of them that takes the parcel gets it. When there are none, the
   * cheapest carrier does.
   */
  wantedCarriers: readonly string[];
  carriers: Carriers;
  /** Gives access to the store's account with the carriers. */
  access: string;
}

/** A carrier's offer for the parcel. */
type ParcelOffer = Omit<ParcelQuote, "id">;

/**
 * Prepares the request to the carriers that the store works with. When the money has to be collected, only the carrier
 * that the buyer has already been shown is asked.
 */
export function prepareParcel(shop: OpenShop, request: PlainRecord, cart: PricedCart): AskedParcel {
  const isCollected = request.paymentMode === "cash_on_delivery";
  const base = isCollected
    ? findParcelQuote(shop, request, {
        quoteId: readText(request, "baseShippingQuoteId"),
        optionId: readText(request, "baseShippingOptionId"),
      })
    : undefined;
  const { call, account, place } = shop;
  const { shipping99Enabled, carrierPriorities } = readCheckoutSettings(call, place);
  const shippingOrigin = getShippingOrigin(shop.store);
  const connection = findCarrierAccess(call, account, place);
  // The carriers' prices are in pesos. Added to dollars, a parcel would cost thousands.
  const sellsInPesos = shop.settings.currency.code === PESOS;
  const hasCarriers = shipping99Enabled && connection && call.hasService("carriers");
  // Without the city of the store's warehouse no carrier can answer, however often the buyer tries, and whatever
  // address they give.
  if (!hasCarriers || !shippingOrigin.code || !sellsInPesos) {
    throw refuseOrder("noCarrier", "Esta tienda no cotiza envíos en línea por ahora.");
  }
  const customer = readDestination(request.customer);
  const order = buildCartPreviewOrder({
    cart: cart.lines,
    cartSubtotal: cart.subtotal,
    cartTotal: cart.subtotal,
    discountPercent: 0,
    discountAmount: 0,
    hasShipping: true,
    shippingTotal: 0,
    shippingOrigin,
    selectedCustomer: { ...customer, id: "" },
    paymentMethod: isCollected ? "Contra entrega" : "Transferencia",
  });
  const form = buildEnvios99QuoteForm(order, order.shippingOrigin);
  return {
    place,
    isCollected,
    cart: describeCart(request),
    order,
    form: { ...form, shippingChargeMode: includedInCodChargeMode },
    wantedCarriers: base ? [base.carrierName] : carrierPriorities,
    carriers: call.requireService("carriers"),
    access: connection.access,
  };
}

/**
 * Asks the carriers for an offer. A carrier that collects the money also collects its own price, and charges more for
 * that.
 */
export async function askForParcel(parcel: AskedParcel): Promise<ParcelOffer> {
  const { place, isCollected, cart, order, form, carriers, access } = parcel;
  const quote = (quoteInput: Envios99QuoteRequest) => carriers.quoteParcel({ ...quoteInput }, access);
  const quoteInput = buildEnvios99QuoteRequest(order, form);
  const quoteResult = await quote(quoteInput).catch(refuseQuote);
  const option = chooseOption(parcel, normalizeEnvios99QuoteOptions(quoteResult.quotes));
  const chosen = buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult, selectedQuoteId: option.id });
  const snapshot = isCollected ? await includeShipping({ order, form, quoteSnapshot: chosen }, quote) : chosen;
  return {
    ...place,
    isCollected,
    cart,
    snapshot,
    expiresAt: readText(option, "expiresAt"),
    carrierName: option.carrierName,
    price: getShippingChargeAmount(snapshot),
    estimatedDelivery: readText(option, "estimatedDelivery"),
  };
}

async function includeShipping(
  offer: Pick<AskedParcel, "order" | "form"> & { quoteSnapshot: PlainRecord },
  quote: (quoteInput: Envios99QuoteRequest) => Promise<PlainRecord>,
): Promise<PlainRecord> {
  const askAgain: QuoteOperation = ({ quoteInput }) => quote(quoteInput);
  const settled = await stabilizeIncludedShippingQuote({ ...offer, quote: askAgain }).catch(refuseQuote);
  if (settled.stabilized) return settled.quoteSnapshot;
  throw refuseOrder("quote", "La transportadora no dio un precio estable por cobrar este pedido.");
}

/** The carriers' own words are meant for the store. The page has its own text for buyers. */
function refuseQuote(error: Error): never {
  throw refuseOrder("quote", error.message);
}

export function keepParcelQuote(call: FunctionCall, offer: ParcelOffer): ShippingOptionsAnswer {
  const quote: ParcelQuote = { ...offer, id: call.newId() };
  call.draft.set(QUOTE_TABLE, quote.id, quote, getQuoteLife(quote));
  const { id: quoteId, expiresAt, carrierName, price: estimatedPrice, estimatedDelivery, isCollected } = quote;
  const options = [{ id: readText(quote.snapshot, "quoteId"), carrierName, estimatedPrice, estimatedDelivery }];
  return { quoteId, expiresAt, options, cashOnDelivery: isCollected };
}

function readDestination(customer: unknown) {
  const record = toFields(customer);
  const [city, department] = [readText(record, "city"), readText(record, "department")];
  const municipality = findMunicipality({ city, department });
  if (municipality) return { city, department, localityCode: municipality.value };
  throw refuseOrder("delivery", UNKNOWN_PLACE);
}

function chooseOption(
  { wantedCarriers, isCollected }: AskedParcel,
  options: readonly Envios99QuoteOption[],
): Envios99QuoteOption {
  const [cheapest] = options;
  if (!cheapest) throw refuseOrder("noCarrier", "No hay transportadoras disponibles para este destino.");
  if (wantedCarriers.length === 0) return cheapest;
  const byCarrier = new Map(options.toReversed().map((option) => [toCompactKey(option.carrierName), option]));
  const found = wantedCarriers.flatMap((name) => byCarrier.get(toCompactKey(name)) ?? [])[0];
  if (found) return found;
  const reason = isCollected ? "collectingCarrier" : "preferredCarrier";
  throw refuseOrder(reason, "La transportadora de la tienda no tiene tarifa para este destino.");
}

/**
 * Returns the offer that a buyer chose before. After a change of the cart, or once the price has expired, the buyer has
 * to ask for another.
 */
export function findParcelQuote(
  { call, place, now }: OpenShop,
  request: PlainRecord,
  { quoteId, optionId }: { quoteId: string; optionId: string },
): ParcelQuote {
  const quote = quoteId ? call.draft.get<ParcelQuote>(QUOTE_TABLE, quoteId) : undefined;
  const isOfStore = quote && toStoreKey(quote) === toStoreKey(place);
  if (!isOfStore || quote.snapshot.quoteId !== optionId) {
    throw refuseOrder(
      "baseUnknown",
      "La transportadora seleccionada ya no está disponible. Vuelve a cotizar el envío.",
    );
  }
  if (quote.expiresAt <= now) throw refuseOrder("baseExpired", "La cotización de envío venció. Vuelve a cotizar.");
  if (quote.cart !== describeCart(request)) {
    throw refuseOrder("otherCart", "El carrito cambió. Vuelve a cotizar el envío.");
  }
  return quote;
}

/**
 * Refuses an order that doesn't go to the priced destination. Otherwise somebody could pay for a parcel to the next
 * street and have it sent to the jungle.
 */
export function checkDestination(quote: ParcelQuote, customer: unknown): void {
  const { destino } = toFields(quote.snapshot.quoteRequest);
  if (readDestination(customer).localityCode === toFields(destino).codigo) return;
  throw refuseOrder("otherCart", "El destino cambió. Vuelve a cotizar el envío.");
}

import type { ShippingOptionsAnswer } from "../../src/catalog/storefront/checkout/checkoutRecords";
import { UNKNOWN_PLACE } from "../../src/catalog/storefront/checkout/shippingQuote";
import { toCompactKey, toFields } from "../../src/core/rules/cloudValues";
import { includedInCodChargeMode } from "../../src/shipping/quotes/cashOnDelivery";
import { buildEnvios99QuoteForm } from "../../src/shipping/quotes/quoteForm";
import { type Envios99QuoteOption, normalizeEnvios99QuoteOptions } from "../../src/shipping/quotes/quoteOptions";
import { buildEnvios99QuoteRequest, type Envios99QuoteRequest } from "../../src/shipping/quotes/quoteRequest";
import { buildEnvios99QuoteSnapshot, type Envios99QuoteSnapshot } from "../../src/shipping/quotes/quoteSnapshot";
import { buildCartPreviewOrder } from "../../src/shipping/quotes/shippingOrder";
import { getShippingOrigin } from "../../src/shipping/quotes/shippingOrigin";
import { type StorePlace, toStoreKey } from "../accessRules";
import { readCheckoutSettings } from "../catalogPayments/paymentMethods";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { findConnectedEmail } from "../shipping/carrierAccounts";
import { findMunicipality } from "../shipping/municipalities";
import { quoteParcel } from "../shipping/quotes";
import type { OpenShop } from "./openShop";
import { describeCart } from "./orderKeys";
import type { PricedCart } from "./priceCart";
import { getQuoteLife } from "./quoteLife";
import { refuseOrder } from "./refusals";

/** A carrier's price for one cart and one destination. It holds until it expires, and for nothing else. */
export interface ParcelQuote extends StorePlace {
  id: string;
  expiresAt: string;
  /** Its price includes that the carrier collects the money. */
  isCollected: boolean;
  cart: string;
  carrierName: string;
  price: number;
  estimatedDelivery: string;
  /** From which the store makes the guide. */
  snapshot: Envios99QuoteSnapshot;
}

const QUOTE_TABLE = "catalog-parcel-quotes";

/**
 * The store says which carriers it works with: the first of them that takes the parcel. Collecting the money is asked of the
 * carrier that the buyer has been shown.
 */
export function quoteCartParcel(shop: OpenShop, request: PlainRecord, cart: PricedCart): ShippingOptionsAnswer {
  const isCollected = request.paymentMode === "cash_on_delivery";
  const base = isCollected
    ? findParcelQuote(shop, request, {
        quoteId: readText(request, "baseShippingQuoteId"),
        optionId: readText(request, "baseShippingOptionId"),
      })
    : undefined;
  const customer = readDestination(request.customer);
  const order = buildCartPreviewOrder({
    cart: cart.lines,
    cartSubtotal: cart.subtotal,
    cartTotal: cart.subtotal,
    discountPercent: 0,
    discountAmount: 0,
    hasShipping: true,
    shippingTotal: 0,
    shippingOrigin: getShippingOrigin(shop.store),
    selectedCustomer: { ...customer, id: "" },
    paymentMethod: isCollected ? "Contra entrega" : "Transferencia",
  });
  const form = buildEnvios99QuoteForm(order, order.shippingOrigin);
  const quoteInput = buildEnvios99QuoteRequest(order, { ...form, shippingChargeMode: includedInCodChargeMode });
  const quoteResult = askCarriers(shop, quoteInput);
  const option = chooseOption(shop, normalizeEnvios99QuoteOptions(quoteResult.quotes), base);
  const expiresAt = readText(option, "expiresAt");
  const quote: ParcelQuote = {
    ...{ ...shop.place, id: shop.call.newId(), expiresAt, isCollected, cart: describeCart(request) },
    carrierName: option.carrierName,
    price: Math.round(option.estimatedPrice),
    estimatedDelivery: readText(option, "estimatedDelivery"),
    snapshot: buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult, selectedQuoteId: option.id, now: shop.now }),
  };
  shop.call.draft.set(QUOTE_TABLE, quote.id, quote, getQuoteLife(quote));
  const { id, carrierName, price: estimatedPrice, estimatedDelivery } = quote;
  const options = [{ id: option.id, carrierName, estimatedPrice, estimatedDelivery }];
  return { quoteId: id, expiresAt, options, cashOnDelivery: isCollected };
}

function readDestination(customer: unknown) {
  const record = toFields(customer);
  const [city, department] = [readText(record, "city"), readText(record, "department")];
  const municipality = findMunicipality({ city, department });
  if (municipality) return { city, department, localityCode: municipality.value };
  throw refuseOrder("delivery", UNKNOWN_PLACE);
}

function askCarriers({ call, account, place }: OpenShop, quoteInput: Envios99QuoteRequest): PlainRecord {
  const isConnected = findConnectedEmail(call.draft, account, place) !== "";
  // Without its warehouse's city no carrier can answer, however often the buyer tries.
  if (!readCheckoutSettings(call, place).shipping99Enabled || !isConnected || !quoteInput.origen.codigo) {
    throw refuseOrder("noCarrier", "Esta tienda no cotiza envíos en línea por ahora.");
  }
  const [silence, ...silentCarriers] = call.wantedOutcome.split(" ");
  try {
    return quoteParcel({ ...quoteInput }, silence === "without" ? silentCarriers : []);
  } catch (error) {
    // The carriers' own words are for the store.
    if (error instanceof ServiceError) throw refuseOrder("quote", error.message);
    throw error;
  }
}

function chooseOption(
  { call, place }: OpenShop,
  options: readonly Envios99QuoteOption[],
  base: ParcelQuote | undefined,
): Envios99QuoteOption {
  const [cheapest] = options;
  if (!cheapest) throw refuseOrder("noCarrier", "No hay transportadoras disponibles para este destino.");
  const { carrierPriorities } = readCheckoutSettings(call, place);
  const wanted = base ? [base.carrierName] : carrierPriorities;
  if (wanted.length === 0) return cheapest;
  const byCarrier = new Map(options.toReversed().map((option) => [toCompactKey(option.carrierName), option]));
  const found = wanted.flatMap((name) => byCarrier.get(toCompactKey(name)) ?? [])[0];
  if (found) return found;
  const reason = base ? "collectingCarrier" : "preferredCarrier";
  throw refuseOrder(reason, "La transportadora de la tienda no tiene tarifa para este destino.");
}

/** What a buyer chose before. Whoever changes the cart, or lets the price expire, asks for another. */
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

/** Nobody pays for a parcel to the next street and has it sent to the jungle. */
export function checkDestination(quote: ParcelQuote, customer: unknown): void {
  if (readDestination(customer).localityCode === quote.snapshot.quoteRequest.destino.codigo) return;
  throw refuseOrder("otherCart", "El destino cambió. Vuelve a cotizar el envío.");
}

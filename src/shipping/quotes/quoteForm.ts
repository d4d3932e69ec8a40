import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { asArray, firstText } from "../../core/rules/text";
import {
  appliesCashOnDelivery,
  getPaymentState,
  normalizeShippingChargeMode,
  resolveEnvios99Insurance,
  type ShippingChargeMode,
} from "./cashOnDelivery";
import { getGoodsCollection, getStatedValue } from "./declaredValue";
import type { OfficePickupSelection } from "./officePickup";
import { getOrderDestinationAddress, hasMoved } from "./orderCustomer";
import { estimatePackageFromItems, type PackageEstimate } from "./packageEstimate";
import { getDestination } from "./quotedDestination";
import { isQuotedForOtherGoods } from "./quotedGoods";
import type { ShippingOrder } from "./shippingOrder";
import { getOrderShippingOrigin } from "./shippingOrigin";
import { clipText, joinPlace, toPositiveNumber } from "./values";

/** The smallest measures that carriers accept, in kilograms and centimetres. */
export const smallestPackage = { peso: 1, largo: 10, ancho: 10, alto: 10 };

/** The values that a person can change before asking for prices. Numbers are kept as texts, as they are typed. */
export interface Envios99QuoteForm {
  origenCodigo: string;
  origenNombre: string;
  origenDepartamento: string;
  origenLabel: string;
  origenAddress: string;
  destinoCodigo: string;
  destinoNombre: string;
  destinoDepartamento: string;
  destinoLabel: string;
  destinoAddress: string;
  peso: string;
  largo: string;
  ancho: string;
  alto: string;
  /** The estimate from the products' measures. Null when the measures come from elsewhere. */
  packageEstimate: PackageEstimate | null;
  /**
   * The price of the goods, which the carrier collects. The insured value can be higher, because carriers have a
   * minimum.
   */
  baseDeclaredValue: string;
  valorDeclarado: string;
  diceContener: string;
  deliveryType: string;
  shippingChargeMode: ShippingChargeMode;
  aplicaContrapago: boolean;
  seguro99: boolean;
  seguro99plus: boolean;
  transportadoraPais: string;
  transportadoraNombre: string;
  tipoDocumento: string;
  /** True when somebody typed the destination, so that it no longer follows the customer. */
  destinationManuallyUnlocked?: boolean;
  destinationDetachedFromCustomer?: boolean;
  /** The office where the buyer picks up the parcel. */
  officePickup?: OfficePickupSelection | null;
}

/**
 * Builds the initial form for an order. Values of an earlier quote come first, and then those of the order, its
 * customer and the store.
 */
export function buildEnvios99QuoteForm(order: ShippingOrder, storeOrigin: unknown): Envios99QuoteForm {
  const shipment = toFields(getEnvios99Shipment(order));
  const savedRequest = toFields(shipment.quoteRequest);
  const customer = toFields(order.customerSnapshot);
  const carrier = toFields(shipment.transportadora);
  const origin = getOrderShippingOrigin(order, storeOrigin, savedRequest);
  const aplicaContrapago = appliesCashOnDelivery(order, undefined, savedRequest);
  // A lost parcel is worth what is in it by now.
  const statedValue = isQuotedForOtherGoods(shipment, order.items) ? undefined : savedRequest.valorDeclarado;
  return {
    origenCodigo: origin.code,
    origenNombre: origin.city,
    origenDepartamento: origin.department,
    origenLabel: origin.label,
    origenAddress: origin.address,
    ...readDestination(order, savedRequest),
    ...readPackage(order, savedRequest),
    baseDeclaredValue: String(getGoodsCollection(order)),
    valorDeclarado: String(getStatedValue(order, statedValue, aplicaContrapago)),
    diceContener: firstText(shipment.diceContener, describeContents(order)).slice(0, 30),
    deliveryType: "address",
    shippingChargeMode: normalizeShippingChargeMode(shipment.shippingChargeMode),
    aplicaContrapago,
    ...resolveEnvios99Insurance(order, undefined, savedRequest),
    transportadoraPais: clipText(firstText(carrier.pais, "colombia"), 40),
    transportadoraNombre: clipText(firstText(carrier.nombre, "servientrega"), 60),
    tipoDocumento: clipText(firstText(customer.documentType, "CC"), 12),
  };
}

function readDestination(order: ShippingOrder, savedRequest: Fields) {
  const saved = toFields(savedRequest.destino);
  const customer = toFields(order.customerSnapshot);
  const shipping = toFields(order.shipping);
  const destinoNombre = clipText(firstText(saved.nombre, shipping.city, customer.city), 80);
  const destinoDepartamento = clipText(firstText(saved.departamento, customer.department, customer.state), 80);
  const destinoAddress = firstText(
    savedRequest.destinoAddress,
    savedRequest.direccionDestino,
    getOrderDestinationAddress(order),
  );
  return {
    destinoCodigo: clipText(firstText(saved.codigo, customer.localityCode, customer.cityCode), 40),
    destinoNombre,
    destinoDepartamento,
    destinoLabel: joinPlace(destinoNombre, destinoDepartamento),
    destinoAddress: clipText(destinoAddress, 180),
  };
}

/** Returns the form with the destination that the order has now, which its customer or its quote may have changed. */
export function readdressQuoteForm(form: Envios99QuoteForm, order: ShippingOrder): Envios99QuoteForm {
  return { ...form, ...readDestination(order, toFields(toFields(getEnvios99Shipment(order)).quoteRequest)) };
}

function readPackage(order: ShippingOrder, { peso, largo, ancho, alto }: Fields) {
  const saved = { peso, largo, ancho, alto };
  const isSaved = Object.values(saved).every((measure) => toPositiveNumber(measure));
  const estimate = isSaved ? estimateChangedPackage(order, saved) : estimatePackageFromItems(asArray(order.items));
  const measures = estimate ?? (isSaved ? saved : smallestPackage);
  return {
    peso: String(measures.peso),
    largo: String(measures.largo),
    ancho: String(measures.ancho),
    alto: String(measures.alto),
    packageEstimate: estimate ?? null,
  };
}

/**
 * The parcel of an order whose goods have changed since it was quoted. Undefined where what was measured then still holds, or
 * says more, because some of its products have no measures of their own.
 */
function estimateChangedPackage(order: ShippingOrder, { peso }: Fields): PackageEstimate | undefined {
  if (!isQuotedForOtherGoods(getEnvios99Shipment(order), order.items)) return undefined;
  const estimate = estimatePackageFromItems(asArray(order.items));
  return estimate && (!estimate.missingItems || estimate.peso > Number(peso)) ? estimate : undefined;
}

function describeContents(order: ShippingOrder): string {
  const names = asArray(order.items).map((line) => firstText(toFields(line).name));
  return clipText(names.filter(Boolean).slice(0, 3).join(", "), 30) || "Productos";
}

/**
 * Adds what somebody typed for this parcel alone to the quote, since its guide is made from the order, perhaps on
 * another day. Values that the form had taken from the order aren't added, so that a corrected address still counts. The
 * customer's address at this time is noted too, because the order may get another customer. So is how it is paid, since
 * what is paid later mustn't be collected again.
 */
export function keepTypedDetails(quote: Fields, form: Envios99QuoteForm, order: ShippingOrder): Fields {
  const { aplicaContrapago, diceContener, destinoAddress, destinoNombre, destinationDetachedFromCustomer } = form;
  const request = toFields(quote.quoteRequest);
  const ownAddress = clipText(getOrderDestinationAddress(order), 180);
  // This can't rely on the form's flag alone. After the form is opened again, it no longer knows that somebody typed an
  // address other than the customer's.
  const wasTyped = Boolean(request.destinoAddress);
  const isForOtherPlace =
    destinationDetachedFromCustomer || wasTyped || (ownAddress !== "" && destinoAddress !== ownAddress);
  const isInOtherCity =
    destinationDetachedFromCustomer && hasMoved(toFields(order.customerSnapshot).city, destinoNombre);
  const isOwnAddress = destinoAddress === ownAddress && !wasTyped && !isInOtherCity;
  return {
    ...quote,
    quotedDestination: isForOtherPlace ? "" : getDestination(order.customerSnapshot),
    diceContener: diceContener === describeContents(order) ? "" : diceContener,
    quoteRequest: {
      ...request,
      destinoAddress: isOwnAddress ? "" : destinoAddress,
      AplicaContrapago: aplicaContrapago,
      quotedPayment: getPaymentState(order),
    },
  };
}

export function unlockQuoteFormDestination(form: Envios99QuoteForm): Envios99QuoteForm {
  return { ...form, destinationManuallyUnlocked: true, destinationDetachedFromCustomer: true };
}

/** Changing one of these fields makes the quote invalid. */
const envios99QuoteFormFields: readonly string[] = [
  "aplicaContrapago",
  "seguro99",
  "seguro99plus",
  "deliveryType",
  "valorDeclarado",
  "baseDeclaredValue",
  "shippingChargeMode",
  "destinoNombre",
  "destinoDepartamento",
  "destinoCodigo",
  "destinoLabel",
  "destinoAddress",
  "origenNombre",
  "origenDepartamento",
  "origenCodigo",
  "origenLabel",
  "origenAddress",
  "peso",
  "largo",
  "ancho",
  "alto",
  "diceContener",
];
export const quoteDataChangedMessage = "Los datos cambiaron. Vuelve a cotizar para actualizar precios.";

export function isQuoteInvalidatingField(field: string): boolean {
  return envios99QuoteFormFields.includes(field);
}

/**
 * Returns the form's notice after a change. The notice that the data changed stays until there are new prices, even
 * while choosing a city still fills in other fields.
 */
export function getNoticeAfterChange(notice: string, isOutdated: boolean): string {
  return isOutdated || notice === quoteDataChangedMessage ? quoteDataChangedMessage : "";
}

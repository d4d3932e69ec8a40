/*
 * Freezes one chosen offer into a flat record that can be stored with the order and used later to
 * make the guide. The offer is picked first, then its amounts and service are settled by comparing
 * what the offer says with what was requested. Those settled values are written both at the top
 * level and into `quoteRequest` and `quoteAccounting`, so the copies agree with each other. The
 * function changes none of its inputs and makes no calls to a carrier.
 */
import { toCompactKey, toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { includedInCodChargeMode, normalizeShippingChargeMode } from "./cashOnDelivery";
import { clampDeclaredValue, getOrderDeclaredValue } from "./declaredValue";
import { getEnvios99DeliveryTypeByApiId } from "./deliveryTypes";
import { describeGoods } from "./quotedGoods";
import { type Envios99QuoteOption, type Envios99QuoteResult, selectEnvios99QuoteOption } from "./quoteOptions";
import type { Envios99QuoteRequest } from "./quoteRequest";
import type { ShippingOrder } from "./shippingOrder";
import { firstPositive, parsePositiveInteger, toPositiveNumber } from "./values";

interface ChosenQuote {
  order: ShippingOrder;
  quoteInput: Envios99QuoteRequest;
  quoteResult: Envios99QuoteResult;
  /** The id of the chosen option. When missing, the first option is used. */
  selectedQuoteId?: string;
  /**
   * The ISO time for both `createdAt` and `updatedAt`. The current time is used when it is
   * missing; a test passes its own to get a fixed result.
   */
  now?: string;
}

/**
 * Derived from the builder, so a field that is added to or removed from the returned object
 * changes this type as well.
 */
export type Envios99QuoteSnapshot = ReturnType<typeof buildEnvios99QuoteSnapshot>;

/** Returns the chosen offer with everything that is needed to make its guide later. Throws when there is no offer. */
export function buildEnvios99QuoteSnapshot({
  order,
  quoteInput,
  quoteResult,
  selectedQuoteId,
  now = new Date().toISOString(),
}: ChosenQuote) {
  // The options come back sorted with the cheapest first, so a missing id gives the cheapest
  // offer. An id that matches no offer does the same without an error, so a caller that needs
  // exactly its own offer has to compare `quoteId` afterwards.
  const option = selectEnvios99QuoteOption(quoteResult, selectedQuoteId);
  const carrier = toFields(option.transportadora);
  const deliveryType = getEnvios99DeliveryTypeByApiId(quoteInput.IdTipoEntrega);
  const serviceId = getServiceId(option, quoteInput);
  const charge = getCharge(order, quoteInput, option);
  const { baseDeclaredValue, declaredValue, shippingChargeAmount, shippingChargeMode } = charge;
  // There are two outcomes for the accounting: the shipping is added to the collected amount, or
  // it counts as deducted from it. Any mode other than the included one falls under the second.
  const isIncluded = shippingChargeMode === includedInCodChargeMode;
  // `dryRun` is false only when the result says so explicitly; a result without the field counts
  // as a dry run. `estimatedPrice` and `shippingChargeAmount` hold the same number. In
  // `quoteRequest`, `valorDeclarado` is the settled value and may differ from the one that was
  // sent, and `IdServicio` stays as requested while `selectedIdServicio` names the service of the
  // offer.
  return {
    provider: "99envios",
    providerLabel: "99Envios",
    mode: firstText(quoteResult.mode, "mock"),
    status: "quoted",
    statusLabel: quoteResult.realRequest ? "Cotizacion 99Envios lista" : "Cotizacion guardada",
    dryRun: quoteResult.dryRun !== false,
    realGuideCreated: false,
    orderId: toText(order.id),
    orderNumber: toText(order.orderNumber),
    quotedGoods: describeGoods(order.items),
    quoteId: option.id,
    deliveryType: deliveryType.value,
    deliveryTypeLabel: deliveryType.label,
    deliveryTypeApiId: deliveryType.apiId,
    carrierName: option.carrierName || "Transportadora mock",
    serviceName: option.serviceName || "Servicio mock",
    serviceId,
    estimatedPrice: shippingChargeAmount,
    ...charge,
    collectionValue: declaredValue,
    shippingIncludedInDeclared: isIncluded,
    quoteAccounting: {
      productsDeclaredValue: baseDeclaredValue,
      declaredValue,
      collectionValue: declaredValue,
      shippingChargeAmount,
      shippingChargeMode,
      shippingAddedToCollection: isIncluded,
      shippingDeductedFromCollection: !isIncluded,
    },
    estimatedDelivery: toText(option.estimatedDelivery),
    priceBreakdown: toFields(option.priceBreakdown),
    effectiveness: option.effectiveness ?? null,
    providerQuoteId: toText(option.providerQuoteId || option.id),
    transportadora: {
      pais: firstText(carrier.pais, "colombia"),
      // Some offers name their carrier only in a text. It is used here, so that the guide isn't requested from another
      // carrier.
      nombre: firstText(carrier.nombre, toCompactKey(option.carrierName), "servientrega"),
    },
    quoteRequest: {
      origen: quoteInput.origen,
      destino: quoteInput.destino,
      IdTipoEntrega: quoteInput.IdTipoEntrega,
      IdServicio: quoteInput.IdServicio,
      selectedIdServicio: serviceId,
      valorDeclarado: declaredValue,
      peso: quoteInput.peso,
      alto: quoteInput.alto,
      largo: quoteInput.largo,
      ancho: quoteInput.ancho,
      fecha: quoteInput.fecha,
      baseDeclaredValue,
      shippingChargeAmount,
      shippingChargeMode,
      AplicaContrapago: quoteInput.AplicaContrapago,
      seguro99: quoteInput.seguro99,
      seguro99plus: quoteInput.seguro99plus,
    },
    guideNumber: "",
    guidePdfUrl: "",
    rawProviderRef: firstText(quoteResult.rawProviderRef, "quote-only"),
    createdAt: now,
    updatedAt: now,
  };
}

/**
 * Returns the offer's amounts. Its own values take precedence over the requested ones, except for the price of the
 * goods, which the carrier can't change.
 */
function getCharge(order: ShippingOrder, quoteInput: Envios99QuoteRequest, option: Envios99QuoteOption) {
  const optionRequest = toFields(option.quoteRequest);
  // The declared value is looked up in the offer, then in the request stored in the offer, then in
  // the current request. In a plain offer without either, a requested 80000 is what reaches the
  // clamp, together with the order's own value. The base value skips the offer entirely. The mode
  // uses `||`, so an empty text also moves on to the next source.
  return {
    declaredValue: clampDeclaredValue(
      firstPositive(option.declaredValue, optionRequest.valorDeclarado, quoteInput.valorDeclarado),
      getOrderDeclaredValue(order),
    ),
    baseDeclaredValue: quoteInput.baseDeclaredValue,
    shippingChargeAmount: toPositiveNumber(option.estimatedPrice),
    shippingChargeMode: normalizeShippingChargeMode(
      option.shippingChargeMode || optionRequest.shippingChargeMode || quoteInput.shippingChargeMode,
    ),
  };
}

function getServiceId(option: Envios99QuoteOption, quoteInput: Envios99QuoteRequest): number {
  // Only the first text that isn't empty is tried as a number. A service name such as "Normal"
  // gives none, so the requested `IdServicio` is used, and 1 if that isn't usable either.
  const named = firstText(option.serviceId, option.IdServicio, option.providerQuoteId, option.serviceName);
  return parsePositiveInteger(named) || parsePositiveInteger(quoteInput.IdServicio, 1);
}

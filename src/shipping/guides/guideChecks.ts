/*
 * Finds the first thing that stands in the way of a guide and returns its message for the user.
 * The checks go from the form to the quoted goods, the destination, the recipient and finally the
 * money. Each returns at once, so an order with several gaps shows them one at a time. The amounts
 * come from the pre-shipment request itself, so the check and the request share one calculation.
 */
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import {
  getEnvios99CollectionSummary,
  getIncludedShippingGuideError,
  uncoveredCollectionMessage,
} from "../quotes/collectionSummary";
import { describeCollectionMinimum, envios99MinimumDeclaredValue } from "../quotes/declaredValue";
import { getFormDeliveryType, isAddressDelivery } from "../quotes/deliveryTypes";
import { getDestinationAddress, getRecipientDocument, getRecipientPhone } from "../quotes/orderCustomer";
import { validateEnvios99QuoteForm } from "../quotes/quoteChecks";
import { GOODS_CHANGED, isQuotedForOtherGoods } from "../quotes/quotedGoods";
import type { Envios99QuoteForm } from "../quotes/quoteForm";
import type { ShippingOrder } from "../quotes/shippingOrder";
import { clipText } from "../quotes/values";
import { buildEnvios99PreShipmentRequest } from "./preShipmentRequest";
import { findRecipientLack } from "./recipient";

/** Returns why the carrier can't make a guide of the chosen offer yet, or an empty text when it can. */
export function getEnvios99GuideReadinessError(form: Envios99QuoteForm, quote: unknown, order: ShippingOrder): string {
  // The check of the parcel's contents is the last one of the form.
  const formError = validateEnvios99QuoteForm(form, order);
  if (formError) return formError;
  if (isQuotedForOtherGoods(quote, order.items)) return GOODS_CHANGED;
  const { quoteRequest } = toFields(quote);
  if (!getFormDeliveryType(form, quoteRequest).preShipmentSupported) {
    return "La API de pre-guia 99Envios solo tiene confirmado IdTipoEntrega=1 para entrega en direccion. Re-cotiza con entrega en direccion antes de generar guia.";
  }
  if (isAddressDelivery(form, quoteRequest) && !getDestinationAddress(form, order)) {
    return "Completa la direccion destino antes de generar la guia 99Envios.";
  }
  // The code in the form wins over the quoted one, so a wrong code there is refused even if the
  // quote holds a good one.
  const quotedDestination = toFields(toFields(quoteRequest).destino);
  // The limit of 40 is far above 8, so a code that is too long fails here instead of being cut
  // into a valid one.
  if (!/^\d{8}$/.test(clipText(firstText(form.destinoCodigo, quotedDestination.codigo), 40))) {
    return "Selecciona una ciudad destino DANE valida de 8 digitos antes de generar guia 99Envios.";
  }
  const lack = findRecipientLack({
    name: firstText(order.customerName, toFields(order.customerSnapshot).name),
    document: getRecipientDocument(order),
  });
  // The lacks are found together but reported apart, with the phone between them: name, phone,
  // document.
  if (lack.surname) {
    return "El nombre del cliente debe estar completo. No es posible generar la guia con un solo nombre.";
  }
  if (!getRecipientPhone(order)) return "El cliente debe tener telefono para pedidos contra entrega y envios.";
  if (lack.document) return "El cliente debe tener documento para generar guia real en 99Envios.";
  // Of an order that was paid in part, too little can be left.
  const { AplicaContrapago, valorDeclarado } = buildEnvios99PreShipmentRequest(order, form, quote);
  // Only a guide that collects money has this minimum; one that collects nothing passes with a
  // lower value.
  if (AplicaContrapago && valorDeclarado < envios99MinimumDeclaredValue) {
    return describeCollectionMinimum("Lo que falta por pagar de este pedido tiene");
  }
  // A collection that needs a new quote is reported first. Otherwise the last check's answer is
  // the result, and its empty text means that the guide can be made.
  const { requiresIncludedShippingRequote } = getEnvios99CollectionSummary(form, quote, order);
  return requiresIncludedShippingRequote
    ? uncoveredCollectionMessage
    : getIncludedShippingGuideError(form, quote, order);
}

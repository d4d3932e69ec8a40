import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { firstText } from "../../core/rules/text";
import { fallbackRecipientEmail } from "../../core/settings/deploymentSettings";
import {
  appliesCashOnDelivery,
  includedInCodChargeMode,
  normalizeShippingChargeMode,
  resolveEnvios99Insurance,
} from "../quotes/cashOnDelivery";
import { clampDeclaredValue, getCodCollectionValue, getOrderDeclaredValue } from "../quotes/declaredValue";
import { getDestinationAddress, getRecipientDocument, getRecipientPhone } from "../quotes/orderCustomer";
import { buildEnvios99QuoteForm, type Envios99QuoteForm, smallestPackage } from "../quotes/quoteForm";
import type { ShippingOrder } from "../quotes/shippingOrder";
import { clipText, firstPositive, toPositiveNumber } from "../quotes/values";
import { splitRecipientName } from "./recipient";

export type Envios99PreShipmentRequest = ReturnType<typeof buildEnvios99PreShipmentRequest>;

/**
 * Builds the request for an order's guide from the order alone, with the quote that is saved on it. The page and the
 * cloud both do so, since the cloud makes no guide for any other request. Both give the order its current customer
 * first.
 */
export function buildOrderPreShipmentRequest(order: ShippingOrder, options: { observation: string }) {
  // The warehouse isn't part of the request.
  const form = buildEnvios99QuoteForm(order, null);
  return buildEnvios99PreShipmentRequest(order, form, getEnvios99Shipment(order), options);
}

/** Builds the request for a guide, with the field names of 99Envios. */
export function buildEnvios99PreShipmentRequest(
  order: ShippingOrder,
  form: Envios99QuoteForm,
  quote: unknown,
  { observation = "" } = {},
) {
  const customer = toFields(order.customerSnapshot);
  const { quoteRequest, transportadora } = toFields(quote);
  const carrier = toFields(transportadora);
  const typed: Fields = { ...form };
  return {
    IdTipoEntrega: 1,
    IdServicio: 1,
    AplicaContrapago: appliesCashOnDelivery(order, form, quoteRequest),
    peso: toPositiveNumber(form.peso, smallestPackage.peso),
    largo: toPositiveNumber(form.largo, smallestPackage.largo),
    ancho: toPositiveNumber(form.ancho, smallestPackage.ancho),
    alto: toPositiveNumber(form.alto, smallestPackage.alto),
    diceContener: clipText(form.diceContener, 30) || "Productos",
    valorDeclarado: getDeclaredValue(order, form, quote),
    ...resolveEnvios99Insurance(order, form, quoteRequest),
    Destinatario: {
      tipoDocumento: clipText(firstText(form.tipoDocumento, customer.documentType, "CC"), 12),
      numeroDocumento: getRecipientDocument(order),
      ...splitRecipientName(firstText(order.customerName, customer.name)),
      telefono: getRecipientPhone(order),
      direccion: getDestinationAddress(form, order),
      idLocalidad: clipText(form.destinoCodigo, 40),
      correo: getRecipientEmail(customer),
    },
    Observaciones: getPreShipmentObservation(
      firstText(observation, typed.preShipmentObservation, typed.Observaciones, typed.observaciones),
    ),
    transportadora: {
      pais: clipText(firstText(carrier.pais, form.transportadoraPais, "colombia"), 40),
      nombre: clipText(firstText(carrier.nombre, form.transportadoraNombre, "servientrega"), 60),
    },
    origenCreacion: 1,
  };
}

/**
 * Returns the amount that the carrier collects, or insures when it collects nothing. The agreed total of an order takes
 * precedence.
 */
function getDeclaredValue(order: ShippingOrder, form: Envios99QuoteForm, quote: unknown): number {
  const snapshot = toFields(quote);
  const request = toFields(snapshot.quoteRequest);
  const isCollected = appliesCashOnDelivery(order, form, request);
  const mode = snapshot.shippingChargeMode || request.shippingChargeMode || form.shippingChargeMode;
  const isIncluded = isCollected && normalizeShippingChargeMode(mode) === includedInCodChargeMode;
  const quoted = isIncluded ? toPositiveNumber(request.valorDeclarado ?? snapshot.declaredValue) : 0;
  const fallback = quoted || clampDeclaredValue(form.valorDeclarado, getOrderDeclaredValue(order));
  const value = isCollected
    ? getCodCollectionValue(
        order,
        firstPositive(snapshot.baseDeclaredValue, request.baseDeclaredValue, form.baseDeclaredValue),
        firstPositive(snapshot.shippingChargeAmount, snapshot.estimatedPrice),
        fallback,
      )
    : fallback;
  return Math.round(value);
}

/** Returns a default address when the customer has none, because the carrier requires one. */
export function getRecipientEmail(customer: unknown): string {
  const email = clipText(toFields(customer).email).toLowerCase();
  return /^[^\s@]+@[^\s@.][^\s@]*\.[^\s@]+$/.test(email) ? email : fallbackRecipientEmail;
}

function getPreShipmentObservation(text: unknown): string {
  return clipText(text, 180) || "NA";
}

/*
 * Turns a request for a guide, together with the order it is for, into the parcel data that a
 * carrier gets. The price, the carrier's name and both city names come from the quote saved with
 * the order, while the recipient, contents, weight and declared value come from the request. The
 * checks run one after another before the result is built, and the first that fails throws a
 * refusal, so the caller learns one reason at a time.
 */
import { toFields } from "../../src/core/rules/cloudValues";
import { getEnvios99Shipment } from "../../src/core/rules/envios99Shipment";
import { digitsOnly, firstText } from "../../src/core/rules/text";
import { getQuoteCarrierName } from "../../src/sales/parcel/carrierNames";
import { getEnvios99QuoteExpiresAt } from "../../src/shipping/quoteExpiry";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";
import type { ParcelOrder } from "../services/carriers";
import { refuseAsCarrier } from "./refusals";

/** Returns what the carrier needs to know, or refuses as the carrier would. */
export function readParcelOrder(request: PlainRecord, order: PlainRecord, accountEmail: string): ParcelOrder {
  const quote = toFields(getEnvios99Shipment(order));
  const { origen, destino } = toFields(quote.quoteRequest);
  const recipient = toFields(request.Destinatario);
  const carrierKey = readText(toFields(request.transportadora), "nombre");
  const price = readNumber(quote, "shippingChargeAmount", "estimatedPrice");
  const expiresAt = getEnvios99QuoteExpiresAt(quote);
  const [document, phone] = [recipient.numeroDocumento, recipient.telefono].map(digitsOnly) as [string, string];
  const [address, cityCode] = [readText(recipient, "direccion"), readText(recipient, "idLocalidad")];

  if (price <= 0) throw refuseAsCarrier("El pedido no tiene una cotización guardada.");
  // Compares times as text, which works because toISOString writes UTC with fixed places. A quote
  // without an expiry time passes.
  if (expiresAt && expiresAt < new Date().toISOString()) {
    throw refuseAsCarrier("La cotización venció. Vuelve a cotizar antes de generar la guía.");
  }
  if (readNumber(request, "IdTipoEntrega") !== 1) throw refuseAsCarrier("Solo hay guías con entrega en dirección.");
  if (!readText(recipient, "nombre") || !readText(recipient, "primerApellido")) {
    throw refuseAsCarrier("El destinatario necesita nombre y apellido.");
  }
  // The pattern matches the empty text too, so a document without digits is refused just like
  // "000".
  if (/^0*$/.test(document)) throw refuseAsCarrier("El documento del destinatario no es válido.");
  if (phone.length < 7 || /^0*$/.test(phone)) throw refuseAsCarrier("El teléfono del destinatario no es válido.");
  // The city code needs eight digits: "76001000" passes, and the shorter "76001" is refused.
  if (!address || !/^\d{8}$/.test(cityCode)) throw refuseAsCarrier("La dirección del destinatario está incompleta.");
  return {
    accountEmail,
    carrierKey,
    carrierName: getQuoteCarrierName(quote) || carrierKey,
    orderNumber: firstText(order.orderNumber, order.id),
    price,
    recipient: {
      name: ["nombre", "primerApellido", "segundoApellido"]
        .map((part) => readText(recipient, part))
        .join(" ")
        .trim(),
      document,
      phone,
      address,
      cityCode,
      city: readText(toFields(destino), "nombre"),
    },
    origin: { city: readText(toFields(origen), "nombre") },
    contents: readText(request, "diceContener"),
    observation: readText(request, "Observaciones"),
    kg: readNumber(request, "peso"),
    declaredValue: readNumber(request, "valorDeclarado"),
    isCollected: request.AplicaContrapago === true,
  };
}

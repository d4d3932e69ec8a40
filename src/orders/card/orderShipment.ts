import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { formatMoney } from "../../core/rules/money";
import { firstText } from "../../core/rules/text";
import {
  getEnvios99GuideNumber,
  hasEnvios99GuideCreated,
  isEnvios99GuideJobPending,
} from "../../sales/parcel/envios99Guide";
import { getEnvios99DeliveryTypeApiId } from "../../shipping/quotes/deliveryTypes";
import { getShippingManagementBlockReason } from "../../shipping/quotes/shippingManagement";

/** The only delivery for which the carrier makes guides by itself. */
const TO_ADDRESS = 1;

/** Whether somebody chose an offer of 99Envios whose guide is still to be made. */
export function awaitsEnvios99Guide(order: Fields): boolean {
  const { quoteId, providerQuoteId } = toFields(getEnvios99Shipment(order));
  return firstText(quoteId, providerQuoteId) !== "" && !hasEnvios99GuideCreated(order);
}

export function canRequestEnvios99Guide(order: Fields): boolean {
  const shipment = toFields(getEnvios99Shipment(order));
  return (
    order.sourceType === "order" &&
    awaitsEnvios99Guide(order) &&
    !isEnvios99GuideJobPending(shipment) &&
    getEnvios99DeliveryTypeApiId(shipment) === TO_ADDRESS &&
    getShippingManagementBlockReason(order) === ""
  );
}

/** How far the parcel's guide is, and what somebody has to know or do about it; null without a shipment of 99Envios. */
export function describeEnvios99Shipment(order: Fields) {
  const shipment = getEnvios99Shipment(order);
  if (!shipment) return null;
  const { carrierName, estimatedPrice, manualExternalGuide, cancelManualRequired } = shipment;
  const isRequested = isEnvios99GuideJobPending(shipment);
  const guideNumber = getEnvios99GuideNumber(order);
  const isUncertain = shipment.requiresProviderCheck || shipment.generationStatus === "attention_required";
  const notes = [
    isForPickup(order, shipment) &&
      "Quorvi puede cotizar este tipo de entrega, pero la guia automatica solo esta habilitada para entrega en direccion.",
    isRequested && "El proceso continua aunque cierres la APK. Quorvi comprobara el resultado al volver.",
    isUncertain &&
      "No se pudo confirmar el resultado. Verifica 99Envios antes de volver a generar para evitar duplicados.",
    manualExternalGuide && "Guia marcada como gestionada fuera de Quorvi. Verifica estado manualmente.",
    cancelManualRequired && "La anulacion de esta guia debe hacerse manualmente desde el portal de 99Envios.",
  ];
  return {
    title: describeProgress(shipment, isRequested, guideNumber),
    carrier: [firstText(carrierName) || "99Envios", estimatedPrice && formatMoney(Number(estimatedPrice))]
      .filter(Boolean)
      .join(" "),
    guideNumber,
    notes: notes.filter((note) => typeof note === "string"),
  };
}

function describeProgress(shipment: Fields, isRequested: boolean, guideNumber: string): string {
  const { statusLabel, status, quoteId, providerQuoteId } = shipment;
  if (isRequested) return firstText(statusLabel) || "Generando guia en segundo plano";
  if (guideNumber) return "Guia generada";
  if (firstText(quoteId, providerQuoteId)) return firstText(statusLabel) || "Pendiente de generar guia";
  return firstText(statusLabel, status) || "Envio 99Envios";
}

/** The buyer fetches it from the carrier, or it goes where the carrier seldom does. */
function isForPickup(order: Fields, shipment: Fields): boolean {
  const isElsewhere = ![0, TO_ADDRESS].includes(getEnvios99DeliveryTypeApiId(shipment));
  return isElsewhere && awaitsEnvios99Guide(order) && getShippingManagementBlockReason(order) === "";
}

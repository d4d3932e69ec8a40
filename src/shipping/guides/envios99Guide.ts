import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toLowerText, toText } from "../../core/rules/text";
import { getEnvios99Shipment, isShippedElsewhere, type ShippedOrder } from "./envios99Shipment";

interface GuidedOrder extends ShippedOrder {
  guideNumber?: unknown;
  providerRef?: unknown;
}

const CREATED_STATUSES = ["guide_created", "guide_created_mock", "pre_guide_created", "label_ready", "purchased"];

/** Whether 99Envios has a guide for the parcel, or may have: then nobody cancels the order without looking there. */
export function hasEnvios99GuideCreated(order: GuidedOrder): boolean {
  const shipping = toFields(order.shipping);
  if (isShippedElsewhere(order, shipping)) return false;
  const references = listGuideReferences(order, shipping);
  // The carrier answers with zeros when it has made no guide.
  if (references.length > 0) return references.some((reference) => !/^0+$/.test(reference));
  return [shipping, toFields(getEnvios99Shipment(order))].some(
    (record) =>
      record.realGuideCreated ||
      record.cancelManualRequired ||
      record.guide_cancel_manual_required ||
      CREATED_STATUSES.includes(readStatus(record)),
  );
}

const REFERENCE_FIELDS = [
  "guideNumber",
  "providerRef",
  "numeroPreenvio",
  "numero_guia",
  "numeroGuia",
  "guia",
  "tracking",
  "trackingNumber",
];

/** All that can be a guide's number, zeros included. */
function listGuideReferences({ guideNumber, providerRef }: GuidedOrder, shipping: Fields): string[] {
  const shipment = toFields(shipping.envios99);
  const numbers = [shipment, shipping].flatMap((record) => REFERENCE_FIELDS.map((field) => record[field]));
  const references = [...numbers, shipment.carrierGuideNumber, guideNumber, providerRef];
  if (isGuideReference(shipment, shipping)) references.push(shipment.rawProviderRef);
  return references.map((reference) => toText(reference).trim()).filter(Boolean);
}

/** What stands there until the carrier gives a number. */
const PLACEHOLDERS = ["quote-only", "mock-pre-shipment-only", "99envios-response"];

function isGuideReference(shipment: Fields, shipping: Fields): boolean {
  const isPlaceholder = PLACEHOLDERS.includes(toLowerText(shipment.rawProviderRef).trim());
  const isCreated = [shipping, shipment].some((record) => CREATED_STATUSES.includes(readStatus(record)));
  return !isPlaceholder && (Boolean(shipment.realGuideCreated) || isCreated);
}

function readStatus({ status }: Fields): string {
  return toLowerText(status).trim();
}

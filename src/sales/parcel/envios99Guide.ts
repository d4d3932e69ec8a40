import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment, isShippedElsewhere, type ShippedOrder } from "../../core/rules/envios99Shipment";
import { toLowerText, toText } from "../../core/rules/text";
import { isForCarrier } from "./carrierNames";

interface GuidedOrder extends ShippedOrder {
  guideNumber?: unknown;
  providerRef?: unknown;
}

const CREATED_STATUSES = ["guide_created", "guide_created_mock", "pre_guide_created", "label_ready", "purchased"];

/** Whether 99Envios has a guide for the parcel, or may have: then nobody cancels the order without looking there. */
export function hasEnvios99GuideCreated(order: GuidedOrder): boolean {
  const shipping = toFields(order.shipping);
  if (isShippedElsewhere(order, shipping)) return false;
  const places = [shipping, toFields(getEnvios99Shipment(order))];
  if (places.some(({ manualExternalGuide }) => manualExternalGuide)) return true;
  const references = listGuideReferences(order, shipping);
  // The carrier answers with zeros when it has made no guide.
  if (references.length > 0) return references.some((reference) => !/^0+$/.test(reference));
  return places.some(
    (record) =>
      record.realGuideCreated ||
      record.cancelManualRequired ||
      record.guide_cancel_manual_required ||
      CREATED_STATUSES.includes(readStatus(record)),
  );
}

/** Whether a carrier or a marketplace has priced the parcel or takes it, and not the store's own courier. */
export const isLeftToCarrier = (order: GuidedOrder & { customOrder?: unknown }): boolean =>
  [order.shipping, order.customOrder].some(isForCarrier) ||
  isShippedElsewhere(order, toFields(order.shipping)) ||
  getEnvios99Shipment(order) !== undefined ||
  hasEnvios99GuideCreated(order);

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

/** Everything in the order that may be a guide's number, zeros included, the likeliest first. */
function listGuideReferences({ guideNumber, providerRef }: GuidedOrder, shipping: Fields): string[] {
  const shipment = toFields(shipping.envios99);
  const readAll = (record: Fields) => REFERENCE_FIELDS.map((field) => record[field]);
  const references = [
    ...[shipment.guideNumber, shipment.carrierGuideNumber, ...readAll(shipment)],
    isGuideReference(shipment, shipping) && shipment.rawProviderRef,
    ...[...readAll(shipping), guideNumber, providerRef],
  ];
  return references.map((reference) => toText(reference || "").trim()).filter(Boolean);
}

/** The guide's number. Empty without a guide, and where the carrier answered with zeros. */
export function getEnvios99GuideNumber(order: GuidedOrder): string {
  const shipping = toFields(order.shipping);
  if (isShippedElsewhere(order, shipping)) return "";
  return listGuideReferences(order, shipping).find((reference) => !/^0+$/.test(reference)) ?? "";
}

/** The carrier was asked for a guide and hasn't answered yet. */
export function isEnvios99GuideJobPending(shipment: Fields): boolean {
  const { guideJobId, generationAttempt, generationQueuedAt, generationStatus } = shipment;
  const status = toLowerText(generationStatus || shipment.status).trim();
  const isJob = Boolean(guideJobId || Number(generationAttempt) > 0 || generationQueuedAt || generationStatus);
  return status === "guide_pending" || (isJob && ["queued", "processing"].includes(status));
}

/** Whether 99Envios made the guide and is paid for it. Trials and guides from elsewhere don't count. */
export function hasRealEnvios99Guide(order: GuidedOrder): boolean {
  const shipping = toFields(order.shipping);
  const shipment = getEnvios99Shipment(order);
  if (!shipment || shipment.dryRun || shipment.manualExternalGuide || shipping.manualExternalGuide) return false;
  const isTheirs =
    toLowerText(shipment.provider || shipping.provider).trim() === "99envios" ||
    Boolean(shipping.envios99 || order.shippingEnvios99 || order.envios99);
  const isTrial = ["mock", "dry-run"].includes(toLowerText(shipment.mode).trim());
  return isTheirs && !isTrial && !isEnvios99GuideJobPending(shipment) && getEnvios99GuideNumber(order) !== "";
}

/** The names under which the page of orders lists a printed guide. */
function getEnvios99OrderKeys(order: GuidedOrder & { id?: unknown; orderNumber?: unknown }): string[] {
  const keys = [order.id, order.orderNumber, getEnvios99GuideNumber(order)].map((key) => toText(key).trim());
  return [...new Set(keys)].filter(Boolean);
}

/** Whether the guide was printed, by a mark on the order or by this device's own list. */
export function isEnvios99GuideAlreadyPrinted(order: Fields, printedKeys: readonly string[]): boolean {
  const shipping = toFields(order.shipping);
  const places = [shipping, toFields(getEnvios99Shipment(order))];
  const isMarked =
    [order, ...places].some(({ guidePrintedAt, guidePrintBatchId }) => guidePrintedAt || guidePrintBatchId) ||
    places.some(({ printedAt }) => printedAt);
  return isMarked || getEnvios99OrderKeys(order).some((key) => printedKeys.some((printed) => printed.trim() === key));
}

const LONGEST_CANCEL_REASON = 180;

/** Only a person can cancel a guide, with the carrier itself: until then the shipment says so. */
export function buildEnvios99ManualCancelPatch(shipment: Fields, now: string, reason: string): Fields {
  return {
    ...shipment,
    status: "guide_cancel_manual_required",
    statusLabel: "Anulacion manual requerida en 99Envios",
    cancelErrorSanitized: "Endpoint de anulacion no confirmado por 99Envios.",
    cancelReason: reason.slice(0, LONGEST_CANCEL_REASON),
    cancelManualRequired: true,
    cancelRequestedAt: now,
    updatedAt: now,
  };
}

/** Texts that stand in place of a number until the carrier gives one. */
const PLACEHOLDERS = ["quote-only", "mock-pre-shipment-only", "99envios-response"];

function isGuideReference(shipment: Fields, shipping: Fields): boolean {
  const isPlaceholder = PLACEHOLDERS.includes(toLowerText(shipment.rawProviderRef).trim());
  const isCreated = [shipping, shipment].some((record) => CREATED_STATUSES.includes(readStatus(record)));
  return !isPlaceholder && (Boolean(shipment.realGuideCreated) || isCreated);
}

function readStatus({ status }: Fields): string {
  return toLowerText(status).trim();
}

import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import { isEnvios99GuideJobPending } from "../../sales/parcel/envios99Guide";
import { getEnvios99Shipment } from "../../sales/parcel/envios99Shipment";
import type { ShippingPanelProps } from "./shippingPanelProps";

/** What is known of an order's guide, wherever it stands: on the order, on the chosen offer or in the latest answer. */
export interface GuideState {
  exists: boolean;
  /** The carrier was asked for it, and hasn't answered yet. */
  isAwaited: boolean;
  /** Empty also where there is a guide whose number hasn't come yet. */
  reference: string;
  savedShipment: Fields | undefined;
}

export function getGuideState({
  order,
  quoteSnapshot,
  guideSnapshot,
}: Pick<ShippingPanelProps, "order" | "quoteSnapshot" | "guideSnapshot">): GuideState {
  const savedShipment = getEnvios99Shipment(order);
  const { realGuideCreated, status } = toFields(savedShipment);
  const reference = firstText(...[savedShipment, quoteSnapshot, guideSnapshot].map(getSnapshotGuideReference));
  const exists = reference !== "" || Boolean(realGuideCreated) || toLowerText(status) === "guide_created";
  return {
    exists,
    isAwaited: !exists && isEnvios99GuideJobPending(toFields(savedShipment)),
    reference,
    savedShipment,
  };
}

/** The carrier answers with zeros when it has made no guide. */
export function getSnapshotGuideReference(snapshot: unknown): string {
  const { guideNumber, providerRef } = toFields(snapshot);
  return [guideNumber, providerRef].map((value) => toText(value).trim()).find((text) => /[^0]/.test(text)) ?? "";
}

interface GuideFailure {
  status: string;
  code: string;
  message: string;
  hint: string;
  canRetry: boolean;
}

/** Why the order's last request of a guide gave none; null where nothing went wrong. */
export function getEnvios99GuideFailure(shipment: Fields): GuideFailure | null {
  const { status, lastErrorSanitized, error, statusLabel } = shipment;
  if (toLowerText(status) !== "failed" && !lastErrorSanitized && !error) return null;
  const details = toFields(lastErrorSanitized);
  return {
    status: firstText(details.status),
    code: firstText(details.code),
    message: firstText(details.message, error, statusLabel, "No se pudo generar la guia en 99Envios."),
    hint: firstText(details.hint, "Antes de reintentar, verifica que esta guia no exista en el portal de 99Envios."),
    canRetry: !("canRetry" in details) || Boolean(details.canRetry),
  };
}

export const manualCancelMessage = "La anulacion de esta guia debe hacerse manualmente desde el portal de 99Envios.";

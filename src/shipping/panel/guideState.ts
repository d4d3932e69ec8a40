import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import { isEnvios99GuideJobPending } from "../../sales/parcel/envios99Guide";
import type { ShippingPanelProps } from "./shippingPanelProps";

/** What is known about an order's guide, from the order, the chosen offer and the latest answer. */
export interface GuideState {
  exists: boolean;
  /** True when the carrier was asked for the guide and hasn't answered yet. */
  isAwaited: boolean;
  /** The number of the guide. It can be empty for a guide that exists, until its number arrives. */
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

/** Returns the number of the guide. Numbers of zeros are ignored, since carriers give them when they made no guide. */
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

/** Returns why the last request for a guide failed, or null when it didn't. */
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

import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import { isVoid } from "../../../core/rules/orderState";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText, toLowerText } from "../../../core/rules/text";
import { hasEnvios99GuideCreated, isEnvios99GuideJobPending } from "../../../sales/parcel/envios99Guide";

const SENT_STATUSES = ["shipped", "sent", "delivered", "completed"];

/** An order that can still get its guide from here. */
export function isGuideRequestCandidate(order: StoreRow): boolean {
  if (!order.id || SENT_STATUSES.includes(toLowerText(order.status)) || isVoid(order)) return false;
  const shipment = toFields(getEnvios99Shipment(order));
  const status = toLowerText(toFields(order.shipping).status || shipment.status);
  return !shipment.manualExternalGuide && status !== "manual_external" && !hasEnvios99GuideCreated(order);
}

export interface OpenGuideRequest {
  order: StoreRow;
  shipment: Fields;
}

/** Guides that were asked for: the carrier is making them, or somebody has to look or to try again. */
export function listOpenGuideRequests(orders: readonly StoreRow[]): OpenGuideRequest[] {
  return orders.flatMap((order) => {
    // Most orders of a store were never sent with 99Envios.
    const shipment = order.shipping ? getEnvios99Shipment(order) : undefined;
    const isOpen =
      shipment &&
      (isEnvios99GuideJobPending(shipment) || shipment.requiresProviderCheck || shipment.canRetryGeneration);
    return isOpen && isGuideRequestCandidate(order) ? [{ order, shipment }] : [];
  });
}

const readChangeTime = ({ order, shipment }: OpenGuideRequest) =>
  firstText(shipment.updatedAt, order.updatedAt, order.createdAt);

/** The one that the banner speaks of: what has just failed, else what changed last. */
export function findBannerRequest(
  orders: readonly StoreRow[],
  lastFailure: { orderId: string } | null,
): OpenGuideRequest | undefined {
  const failed = lastFailure && orders.find(({ id }) => id === lastFailure.orderId);
  if (failed && isGuideRequestCandidate(failed)) {
    return { order: failed, shipment: toFields(getEnvios99Shipment(failed)) };
  }
  return listOpenGuideRequests(orders).reduce<OpenGuideRequest | undefined>(
    (latest, request) => (latest && readChangeTime(latest) >= readChangeTime(request) ? latest : request),
    undefined,
  );
}

export const readAttempt = ({ generationAttempt }: Fields) => Math.max(1, Number(generationAttempt) || 0);

import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getCurrencySettings, getMoneyDecimals, roundMoney } from "../../core/rules/money";
import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { numberWithin, roundTo } from "../../core/rules/rounding";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import { normalizeRestaurantDeliveryPricing, type RestaurantDeliveryPricing } from "../settings/deliveryPricing";
import { type GeoPoint, normalizeGeoPoint } from "../settings/location";

/**
 * What it costs to bring an order to a guest, by how far they are. A guest's device estimates it while they choose; only what the
 * cloud says, which knows the streets, may be charged.
 */
export interface DeliveryCoverageQuote {
  coverageStatus: CoverageStatus;
  authoritative: boolean;
  accuracyMeters?: number;
  estimatedRouteKm?: number;
  maxCoverageKm?: number;
  /** The one that excludes the guest, or makes it dearer. */
  zone?: { id: string; label: string; type: string } | null;
  zoneSurcharge?: number;
  minimumOrder?: number;
  deliveryFee?: number;
  freeDelivery?: boolean;
  estimatedTotal?: number;
  estimatedMinutes?: { min: number; max: number };
  currency?: string;
  /** The next fields come only from the cloud. */
  quoteId?: string;
  total?: number;
  expiresAt?: string;
  /** The distance between the written address and the place on the map. */
  separationMeters?: number;
}

export type CoverageStatus =
  | ("disabled" | "location_required" | "location_inaccurate" | "outside_coverage" | "excluded_zone")
  | ("minimum_order_required" | "covered" | "routing_unavailable" | "address_validation_unavailable")
  | ("address_confirmation_required" | "address_location_mismatch");

/** Where a guest is. The accuracy is 0 for a place that was found by its address. */
export interface GuestPoint extends GeoPoint {
  accuracyMeters: number;
}

/** What a guest has told of where they want their order, and what that costs. */
export interface DeliveryQuoteSelection {
  customerLocation: LocatedGuest | null;
  address: string;
  addressReference: string;
  /** ISO; empty for as soon as possible. */
  scheduledFor: string;
  quote: DeliveryCoverageQuote | null;
  /** The inputs for which the quote was made. A binding one holds for nothing else. */
  quotedFor?: string;
  ready: boolean;
}

export interface LocatedGuest extends GuestPoint {
  /** And not by their device. */
  isFromAddress: boolean;
}

const WORST_ACCURACY_METERS = 250;
const EARTH_RADIUS_KM = 6_371;

const readAccuracy = numberWithin(0, 100_000, 0);

export function normalizeGuestPoint(stored: unknown): GuestPoint {
  const point = toFields(stored);
  return { ...normalizeGeoPoint(point), accuracyMeters: readAccuracy(point.accuracyMeters ?? point.accuracy) };
}

export const isValidGeoPoint = ({ latitude, longitude }: GeoPoint) => latitude !== null && longitude !== null;

/** The distance in a straight line; null if one of the places isn't known. */
export function getDistanceKm(one: GeoPoint, other: GeoPoint): number | null {
  if (one.latitude === null || one.longitude === null || other.latitude === null || other.longitude === null) {
    return null;
  }
  const toRadians = (degrees: number) => (degrees * Math.PI) / 180;
  const halfChord = (difference: number) => Math.sin(toRadians(difference) / 2) ** 2;
  const alongMeridian = halfChord(other.latitude - one.latitude);
  const shrinking = Math.cos(toRadians(one.latitude)) * Math.cos(toRadians(other.latitude));
  const h = Math.min(1, alongMeridian + shrinking * halfChord(other.longitude - one.longitude));
  return roundTo(EARTH_RADIUS_KM * 2 * Math.atan2(Math.sqrt(h), Math.sqrt(1 - h)), 3);
}

interface DeliveryRequest {
  restaurantLocation: GeoPoint;
  customerLocation: unknown;
  /** The prices as they are stored. */
  pricing: unknown;
  orderSubtotal?: number;
  /** The distance by road. Without it, the straight line is lengthened by the restaurant's factor. */
  routeKm?: number;
}

export function quoteRestaurantDelivery(request: DeliveryRequest): DeliveryCoverageQuote {
  const pricing = normalizeRestaurantDeliveryPricing(request.pricing);
  const orderSubtotal = toAmount(request.orderSubtotal);
  const answer = (coverageStatus: CoverageStatus, details: Partial<DeliveryCoverageQuote> = {}) => ({
    coverageStatus,
    authoritative: false,
    ...details,
  });
  if (!pricing.enabled) return answer("disabled");
  const guest = normalizeGuestPoint(request.customerLocation);
  const { accuracyMeters } = guest;
  if (!isValidGeoPoint(guest)) return answer("location_required");
  if (accuracyMeters > WORST_ACCURACY_METERS) return answer("location_inaccurate", { accuracyMeters });
  const straightLineKm = getDistanceKm(request.restaurantLocation, guest);
  if (straightLineKm === null) return answer("location_required");

  const estimatedRouteKm = roundTo(request.routeKm ?? straightLineKm * pricing.routeFactor, 2);
  const maxCoverageKm = Math.min(pricing.maxRadiusKm, pricing.bands.at(-1)?.upToKm ?? 0);
  const band = pricing.bands.find(({ upToKm }) => upToKm >= estimatedRouteKm);
  if (estimatedRouteKm > maxCoverageKm || !band) {
    return answer("outside_coverage", { estimatedRouteKm, maxCoverageKm });
  }
  const zones = findZones(pricing, guest);
  const excluded = zones.find(({ type }) => type === "excluded");
  if (excluded) return answer("excluded_zone", { estimatedRouteKm, zone: describeZone(excluded) });
  const { minimumOrder } = pricing;
  if (orderSubtotal < minimumOrder) return answer("minimum_order_required", { estimatedRouteKm, minimumOrder });
  const price = priceDelivery(pricing, { bandFee: band.fee, zones, orderSubtotal });
  return answer("covered", { estimatedRouteKm, maxCoverageKm, ...price });
}

type DeliveryZone = RestaurantDeliveryPricing["zones"][number];

function findZones({ zones }: RestaurantDeliveryPricing, guest: GeoPoint): DeliveryZone[] {
  return zones.filter(
    ({ enabled, center, radiusKm }) =>
      enabled && (getDistanceKm(center, guest) ?? Number.POSITIVE_INFINITY) <= radiusKm,
  );
}

const describeZone = ({ id, label, type }: DeliveryZone) => ({ id, label, type });

interface CoveredDelivery {
  bandFee: number;
  /** Around the guest. The dearest counts, and only that one. */
  zones: readonly DeliveryZone[];
  orderSubtotal: number;
}

function priceDelivery(pricing: RestaurantDeliveryPricing, { bandFee, zones, orderSubtotal }: CoveredDelivery) {
  const { freeDeliveryThreshold, rounding, estimatedMinutesMin: min, estimatedMinutesMax, currency } = pricing;
  const [dearest] = zones.toSorted((one, other) => other.surcharge - one.surcharge);
  const zoneSurcharge = dearest?.surcharge ?? 0;
  const freeDelivery = freeDeliveryThreshold > 0 && orderSubtotal >= freeDeliveryThreshold;
  const deliveryFee = freeDelivery ? 0 : roundFeeUp(bandFee + zoneSurcharge, rounding);
  return {
    deliveryFee,
    freeDelivery,
    zoneSurcharge,
    zone: dearest ? describeZone(dearest) : null,
    estimatedTotal: withoutDust(orderSubtotal + deliveryFee),
    currency,
    estimatedMinutes: { min, max: Math.max(min, estimatedMinutesMax) },
  };
}

/** The steps are for money in thousands: a fee of 4 dollars stays so, and one of 3.50 too. In pesos each fee is a multiple. */
function roundFeeUp(fee: number, step: number): number {
  const isInSteps = getCurrencySettings().currencyCode === "COP" || (getMoneyDecimals() === 0 && fee >= step);
  return isInSteps ? Math.ceil(fee / step) * step : roundMoney(fee);
}

export interface DeliveryQuoteInputs {
  customerLocation: unknown;
  address: string;
  addressReference: string;
  /** ISO; empty for as soon as possible. */
  scheduledFor: string;
  /** The lines of the cart. */
  items: readonly object[];
}

const MOST_LINES = 100;
const MOST_ADDONS = 30;

/** The request for a binding price. */
export function buildRestaurantDeliveryQuotePayload(inputs: DeliveryQuoteInputs & { catalogId: string }) {
  const catalogId = sanitizePlainText(inputs.catalogId, 180);
  const location = normalizeGuestPoint(inputs.customerLocation);
  if (!catalogId || !isValidGeoPoint(location)) {
    throw new Error("Falta una ubicación válida para cotizar el domicilio.");
  }
  const lines = asArray(inputs.items).slice(0, MOST_LINES).map(toFields).map(describeLine);
  return {
    catalogId,
    location,
    address: sanitizePlainText(inputs.address, 240),
    addressReference: sanitizePlainText(inputs.addressReference, 160),
    scheduledFor: sanitizePlainText(inputs.scheduledFor, 50),
    items: lines.filter(({ productId }) => productId),
  };
}

const readQuantity = numberWithin(1, 999, 1);

const describeLine = ({ productId, id, variantId, addonIds, quantity }: Fields) => ({
  productId: sanitizePlainText(productId || id, 180),
  variantId: sanitizePlainText(variantId, 180),
  addonIds: asArray(addonIds)
    .slice(0, MOST_ADDONS)
    .map((addon) => sanitizePlainText(addon, 180))
    .filter(Boolean),
  quantity: readQuantity(quantity),
});

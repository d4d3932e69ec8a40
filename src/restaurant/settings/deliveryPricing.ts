import { toFields } from "../../core/rules/cloudValues";
import { isSameValue } from "../../core/rules/fingerprint";
import { amountWithin } from "../../core/rules/recordAmounts";
import { numberWithin } from "../../core/rules/rounding";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import { normalizePlusCodeText } from "../delivery/plusCodeText";
import { type GeoPoint, normalizeGeoPoint } from "./location";
import { isMoneyInThousands } from "./proposedAmounts";

/** What a delivery costs up to a distance by road. */
export interface DeliveryBand {
  id: string;
  upToKm: number;
  fee: number;
}

/** A circle on the map where the restaurant doesn't deliver, or asks for more. */
export interface DeliveryZone {
  id: string;
  label: string;
  type: "excluded" | "surcharge";
  enabled: boolean;
  /** The text by which somebody named the zone's centre. */
  plusCode: string;
  center: GeoPoint;
  radiusKm: number;
  surcharge: number;
}

export interface RestaurantDeliveryPricing {
  /** Guests learn the price from where they are. */
  enabled: boolean;
  currency: string;
  /** How many times longer the road is than the straight line. */
  routeFactor: number;
  travelMode: "DRIVE" | "TWO_WHEELER";
  /** An order that is paid is closed once it is on its way, or once it is there. */
  paidAutoCloseStage: "dispatch" | "delivery";
  maxRadiusKm: number;
  /** 0 for none, as with the next. */
  minimumOrder: number;
  freeDeliveryThreshold: number;
  estimatedMinutesMin: number;
  estimatedMinutesMax: number;
  /** Fees are rounded up to a multiple of it. */
  rounding: number;
  /** At least one band, from near to far. */
  bands: DeliveryBand[];
  zones: DeliveryZone[];
}

export const MOST_BANDS = 12;
export const MOST_ZONES = 20;

const proposeBands = (near: number, farther: number, far: number): DeliveryBand[] => [
  { id: "band-1", upToKm: 2, fee: near },
  { id: "band-2", upToKm: 5, fee: farther },
  { id: "band-3", upToKm: 8, fee: far },
];
const bandsInThousands = proposeBands(4_000, 7_000, 10_000);
const bandsInUnits = proposeBands(2, 3, 5);

const readAmount = amountWithin(0, 100_000_000, 0);

export function normalizeRestaurantDeliveryPricing(stored: unknown): RestaurantDeliveryPricing {
  const pricing = toFields(stored);
  const bands = chooseBands(normalizeBands(pricing.bands), pricing.enabled === true);
  const farthestKm = bands.at(-1)?.upToKm ?? 0;
  return {
    enabled: pricing.enabled === true,
    currency: sanitizePlainText(pricing.currency, 8).toUpperCase() || "COP",
    routeFactor: numberWithin(1, 2, 1.25, 2)(pricing.routeFactor),
    travelMode: pricing.travelMode === "TWO_WHEELER" ? "TWO_WHEELER" : "DRIVE",
    paidAutoCloseStage: pricing.paidAutoCloseStage === "dispatch" ? "dispatch" : "delivery",
    maxRadiusKm: numberWithin(0.1, 100, farthestKm, 1)(pricing.maxRadiusKm),
    minimumOrder: readAmount(pricing.minimumOrder),
    freeDeliveryThreshold: readAmount(pricing.freeDeliveryThreshold),
    estimatedMinutesMin: numberWithin(5, 240, 30)(pricing.estimatedMinutesMin),
    estimatedMinutesMax: numberWithin(5, 360, 60)(pricing.estimatedMinutesMax),
    rounding: numberWithin(1, 100_000, 100)(pricing.rounding),
    bands,
    zones: normalizeZones(pricing.zones),
  };
}

/**
 * The stored bands, or a proposal. Saving the settings saves the proposal too. Until guests are charged these fees, it
 * follows the store's currency, so that nobody pays 4,000 dollars for two kilometres.
 */
function chooseBands(stored: DeliveryBand[], isEnabled: boolean): DeliveryBand[] {
  const isProposal = !isEnabled && [bandsInThousands, bandsInUnits].some((bands) => isSameValue(bands, stored));
  if (stored.length > 0 && !isProposal) return stored;
  return [...(isMoneyInThousands() ? bandsInThousands : bandsInUnits)];
}

/**
 * The prices as their settings show them: bands in the order in which they were added, and zones that still lack a
 * centre.
 */
export function getEditedDeliveryPricing(stored: unknown): RestaurantDeliveryPricing {
  const pricing = toFields(stored);
  const bands = chooseBands(readBands(pricing.bands), pricing.enabled === true);
  return { ...normalizeRestaurantDeliveryPricing(stored), bands, zones: readZones(pricing.zones) };
}

const readBands = (stored: unknown) => asArray(stored).slice(0, MOST_BANDS).map(normalizeBand);

/** Sorts the bands. Of two for the same distance the first holds. */
function normalizeBands(stored: unknown): DeliveryBand[] {
  const fromNearToFar = readBands(stored).sort((one, other) => one.upToKm - other.upToKm);
  return fromNearToFar.filter(({ upToKm }, index) => upToKm !== fromNearToFar[index - 1]?.upToKm);
}

function normalizeBand(stored: unknown, index: number): DeliveryBand {
  const band = toFields(stored);
  return {
    id: sanitizePlainText(band.id, 40) || `band-${index + 1}`,
    upToKm: numberWithin(0.1, 100, index + 1, 1)(band.upToKm),
    fee: amountWithin(0, 10_000_000, 0)(band.fee),
  };
}

const readZones = (stored: unknown) => asArray(stored).slice(0, MOST_ZONES).map(normalizeZone);

function normalizeZones(stored: unknown): DeliveryZone[] {
  return readZones(stored).filter(({ id, center }) => id && center.latitude !== null && center.longitude !== null);
}

function normalizeZone(stored: unknown, index: number): DeliveryZone {
  const zone = toFields(stored);
  return {
    id: sanitizePlainText(zone.id ?? `zone-${index + 1}`, 40),
    label: sanitizePlainText(zone.label, 80) || `Zona ${index + 1}`,
    type: zone.type === "excluded" ? "excluded" : "surcharge",
    enabled: zone.enabled !== false,
    plusCode: normalizePlusCodeText(zone.plusCode),
    center: normalizeGeoPoint(toFields(zone.center ?? zone)),
    radiusKm: numberWithin(0.05, 30, 0.5, 2)(zone.radiusKm),
    surcharge: amountWithin(0, 1_000_000, 0)(zone.surcharge),
  };
}

import { type Fields, toFields } from "../../core/rules/cloudValues";
import { roundTo } from "../../core/rules/rounding";
import { toSafeHttpUrl } from "../../core/rules/safeAddresses";
import { firstText, sanitizePlainText } from "../../core/rules/text";
import { mapSearchUrl } from "../../core/settings/deploymentSettings";

/** A place in degrees; null where it isn't known. */
export interface GeoPoint {
  latitude: number | null;
  longitude: number | null;
}

/** Where guests find the restaurant, and from where its deliveries leave. */
export interface RestaurantLocation extends GeoPoint {
  address: string;
  placeName: string;
  /** Two letters. */
  countryCode: string;
  mapsUrl: string;
}

export function normalizeRestaurantLocation(stored: unknown): RestaurantLocation {
  const location = toFields(stored);
  return {
    ...normalizeGeoPoint(location),
    address: sanitizePlainText(firstText(location.address, location.formattedAddress), 240),
    placeName: sanitizePlainText(firstText(location.placeName, location.label), 120),
    countryCode: readCountryCode(firstText(location.countryCode, location.country)),
    mapsUrl: toSafeHttpUrl(sanitizePlainText(location.mapsUrl, 500), { allowRelative: true }),
  };
}

/** Shows it on a map, from where people find the way. Empty for a place that nobody has described. */
export function buildRestaurantMapsUrl(stored: unknown): string {
  const { latitude, longitude, mapsUrl, placeName, address } = normalizeRestaurantLocation(stored);
  const hasPoint = latitude !== null && longitude !== null;
  const place = hasPoint ? `${latitude},${longitude}` : [placeName, address].filter(Boolean).join(", ");
  return mapsUrl || (place && buildMapSearchUrl(place));
}

export function buildMapSearchUrl(place: string): string {
  const link = new URL(mapSearchUrl);
  link.searchParams.set("query", place);
  return link.href;
}

/** Colombia's for what can't be one, such as a telephone's "+57". */
function readCountryCode(stored: string): string {
  const code = sanitizePlainText(stored, 2).toUpperCase();
  return /^[A-Z]{2}$/.test(code) ? code : "CO";
}

export function normalizeGeoPoint(point: Fields): GeoPoint {
  return {
    latitude: readCoordinate(point.latitude ?? point.lat, 90),
    longitude: readCoordinate(point.longitude ?? point.lng, 180),
  };
}

/** An emptied field is no place: 0 degrees lie in the Gulf of Guinea. */
export function readCoordinate(value: unknown, limit: number): number | null {
  const isWritten = typeof value === "number" || (typeof value === "string" && value.trim() !== "");
  const degrees = isWritten ? Number(value) : Number.NaN;
  return Math.abs(degrees) <= limit ? roundTo(degrees, 7) : null;
}

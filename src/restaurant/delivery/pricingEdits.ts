import type { DeliveryBand, DeliveryZone, RestaurantDeliveryPricing } from "../settings/deliveryPricing";
import type { GeoPoint } from "../settings/location";
import { numberNewEntry } from "../settings/settingIds";
import { encodePlusCode } from "./plusCodes";

const FARTHEST_KM = 100;

/** A little farther than the last one, for the same price. */
export function createDeliveryBand(bands: readonly DeliveryBand[]): DeliveryBand {
  const { upToKm, fee } = bands.at(-1) ?? { upToKm: 0, fee: 0 };
  return { id: numberNewEntry(bands, "band").id, upToKm: Math.min(FARTHEST_KM, upToKm + 2), fee };
}

/** Around the restaurant, until somebody says where. */
export function createDeliveryZone(zones: readonly DeliveryZone[], restaurant: GeoPoint): DeliveryZone {
  return {
    id: numberNewEntry(zones, "zone").id,
    label: `Zona ${zones.length + 1}`,
    type: "surcharge",
    enabled: true,
    plusCode: encodePlusCode(restaurant),
    center: { latitude: restaurant.latitude, longitude: restaurant.longitude },
    radiusKm: 0.5,
    surcharge: 0,
  };
}

const distanceStyle = new Intl.NumberFormat("es-CO");
const writeKm = (distance: number) => `${distanceStyle.format(distance)} km`;

/** Why no guest, or not each of its guests, pays what a band says; empty where all do. */
export function describeUnusedBand({ bands, maxRadiusKm }: RestaurantDeliveryPricing, index: number): string {
  const { upToKm = 0 } = bands[index] ?? {};
  if (bands.findIndex((band) => band.upToKm === upToKm) < index) return "No se aplica: otra franja llega hasta ahí.";
  if (upToKm <= maxRadiusKm) return "";
  const isBehindAnother = bands.some((band) => band.upToKm >= maxRadiusKm && band.upToKm < upToKm);
  const limit = `la cobertura máxima es de ${writeKm(maxRadiusKm)}.`;
  return isBehindAnother ? `No se aplica: ${limit}` : `Se aplica en parte: ${limit}`;
}

/** Says that the limit lies beyond all bands, so that nobody can order from farther away; empty if it doesn't. */
export function describeUnpricedDistance({ bands, maxRadiusKm }: RestaurantDeliveryPricing): string {
  const farthestKm = Math.max(...bands.map(({ upToKm }) => upToKm));
  return maxRadiusKm > farthestKm ? `Las franjas llegan hasta ${writeKm(farthestKm)}: más lejos no hay domicilio.` : "";
}

import { roundTo } from "../../src/core/rules/rounding";
import { removeAccents } from "../../src/core/rules/text";
import type { GeoPoint, RestaurantLocation } from "../../src/restaurant/settings/location";

/**
 * Stands in for a map service, which can't be reached from here. All towns are laid out as Colombian ones are: the calles are
 * numbered from south to north and the carreras from east to west, with a hundred metres between two of them.
 */
const BLOCK_KM = 0.1;
const KM_PER_DEGREE = 111.195;

/** In blocks. */
interface Corner {
  calle: number;
  carrera: number;
}

export interface FoundAddress {
  point: { latitude: number; longitude: number };
  /** With the number of the house, and not only the street. */
  isExact: boolean;
}

type KnownPlace = Record<keyof GeoPoint, number>;

/** Measured from the restaurant, whose own address is on the same map. Undefined for what names no street. */
export function findAddress(address: string, restaurant: RestaurantLocation & KnownPlace): FoundAddress | undefined {
  const { calle = 45, carrera = 13 } = readCorner(restaurant.address) ?? {};
  const there = readCorner(address);
  if (!there) return undefined;
  const northKm = ((there.calle ?? calle) - calle) * BLOCK_KM;
  const westKm = ((there.carrera ?? carrera) - carrera) * BLOCK_KM;
  return {
    point: {
      latitude: roundTo(restaurant.latitude + northKm / KM_PER_DEGREE, 7),
      longitude: roundTo(restaurant.longitude - westKm / getKmPerDegreeEast(restaurant), 7),
    },
    isExact: there.calle !== undefined && there.carrera !== undefined,
  };
}

const STREET =
  /\b(calle|cl|carrera|cra|kra|cr|kr)\b\.?\s*(\d+)[a-z]?(?:\s*(?:#|no\.?|numero)\s*(\d+)[a-z]?(?:\s*-\s*(\d+))?)?/;

/** "Calle 45 # 13-20": on calle 45, twenty metres past carrera 13. */
function readCorner(address: string): Partial<Corner> | undefined {
  const [, kind = "", street, crossing, metres = "0"] = STREET.exec(removeAccents(address.toLowerCase())) ?? [];
  if (!street) return undefined;
  const along = Number(street);
  const across = crossing === undefined ? undefined : Number(crossing) + Number(metres) / 100;
  return ["calle", "cl"].includes(kind) ? { calle: along, carrera: across } : { carrera: along, calle: across };
}

/** Nobody drives through houses. */
export function measureRouteKm(from: KnownPlace, to: KnownPlace): number {
  const northKm = Math.abs(to.latitude - from.latitude) * KM_PER_DEGREE;
  const eastKm = Math.abs(to.longitude - from.longitude) * getKmPerDegreeEast(from);
  return northKm + eastKm;
}

const getKmPerDegreeEast = ({ latitude }: KnownPlace) => KM_PER_DEGREE * Math.cos((latitude * Math.PI) / 180);

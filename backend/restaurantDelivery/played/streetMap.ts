import { roundTo } from "../../../src/core/rules/rounding";
import { removeAccents } from "../../../src/core/rules/text";
import type { FoundAddress, MappedPlace, Maps } from "../../services/outsideServices";

/**
 * Stands in for a map service, which can't be reached from here. All towns are laid out as Colombian ones are: the calles are
 * numbered from south to north and the carreras from east to west, with a hundred metres between two of them.
 */
const BLOCK_KM = 0.1;
const KM_PER_DEGREE = 111.195;

/** The position of a corner, in blocks. */
interface Corner {
  calle: number;
  carrera: number;
}

/**
 * Finds an address. Distances are measured from the restaurant, whose own address is on the same map. Returns undefined
 * for a text that names no street.
 */
function findAddress(address: string, restaurant: MappedPlace & { address: string }): FoundAddress | undefined {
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

/** Reads the position of an address. "Calle 45 # 13-20" is on calle 45, twenty metres past carrera 13. */
function readCorner(address: string): Partial<Corner> | undefined {
  const [, kind = "", street, crossing, metres = "0"] = STREET.exec(removeAccents(address.toLowerCase())) ?? [];
  if (!street) return undefined;
  const along = Number(street);
  const across = crossing === undefined ? undefined : Number(crossing) + Number(metres) / 100;
  return ["calle", "cl"].includes(kind) ? { calle: along, carrera: across } : { carrera: along, calle: across };
}

/** Measures along the streets, since nobody drives through houses. */
function measureRouteKm(from: MappedPlace, to: MappedPlace): number {
  const northKm = Math.abs(to.latitude - from.latitude) * KM_PER_DEGREE;
  const eastKm = Math.abs(to.longitude - from.longitude) * getKmPerDegreeEast(from);
  return northKm + eastKm;
}

const getKmPerDegreeEast = ({ latitude }: MappedPlace) => KM_PER_DEGREE * Math.cos((latitude * Math.PI) / 180);

/** Creates the map. A test can make it fail to find a way, with "routing_unavailable". */
export const createStreetMap = (wantedOutcome: string): Maps => ({
  findAddress: async (address, near) => findAddress(address, near),
  async measureRouteKm(from, to) {
    if (wantedOutcome === "routing_unavailable") throw new Error("A test wanted the map to fail.");
    return measureRouteKm(from, to);
  },
});

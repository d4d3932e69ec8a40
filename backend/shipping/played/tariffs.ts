import { toCompactKey } from "../../../src/core/rules/cloudValues";
import type { PriceBreakdown } from "../../services/carriers";

/** What a carrier asks. Amounts are in pesos, and a rate is a part of the declared value. */
export interface Carrier {
  key: string;
  name: string;
  /** The carrier's prices, as a multiple of the usual ones. */
  priceLevel: number;
  collectionRate: number;
  leastCollectionFee: number;
  mostKg: number;
  /** How many parcels in a hundred arrive. */
  effectiveness: number;
}

export const carriers: readonly Carrier[] = [
  {
    key: "interrapidisimo",
    name: "Interrapidisimo",
    priceLevel: 1,
    effectiveness: 91,
    mostKg: 60,
    collectionRate: 0.03,
    leastCollectionFee: 4_200,
  },
  {
    key: "coordinadora",
    name: "Coordinadora",
    priceLevel: 1.08,
    effectiveness: 94,
    mostKg: 80,
    collectionRate: 0.029,
    leastCollectionFee: 4_600,
  },
  {
    key: "tcc",
    name: "TCC",
    priceLevel: 1.16,
    effectiveness: 90,
    mostKg: 150,
    collectionRate: 0.027,
    leastCollectionFee: 5_000,
  },
  {
    key: "servientrega",
    name: "Servientrega",
    priceLevel: 1.12,
    effectiveness: 92,
    mostKg: 50,
    collectionRate: 0.032,
    leastCollectionFee: 4_800,
  },
  {
    key: "envia",
    name: "Envia",
    priceLevel: 0.95,
    effectiveness: 86,
    mostKg: 70,
    collectionRate: 0.034,
    leastCollectionFee: 3_900,
  },
];

/** Finds a carrier by its name, however it is written. */
export function findCarrier(name: string) {
  const key = toCompactKey(name);
  return carriers.find((carrier) => carrier.key === key);
}

export interface Parcel {
  /** The codes of both places, with eight digits each. */
  originCode: string;
  destinationCode: string;
  kg: number;
  /** The size, in centimetres. */
  length: number;
  width: number;
  height: number;
  declaredValue: number;
  isCollected: boolean;
  insurance: "none" | "basic" | "plus";
}

interface Way {
  firstKg: number;
  nextKg: number;
  delivery: string;
}

const WAYS = {
  city: { firstKg: 7_900, nextKg: 900, delivery: "1 día hábil" },
  region: { firstKg: 10_800, nextKg: 1_400, delivery: "1 a 2 días hábiles" },
  country: { firstKg: 14_600, nextKg: 2_300, delivery: "2 a 4 días hábiles" },
  remote: { firstKg: 27_500, nextKg: 5_200, delivery: "5 a 10 días hábiles" },
} satisfies Record<string, Way>;

/**
 * The first two digits of the places in remote departments: Amazonas, San Andrés, Guainía, Guaviare, Vaupés and
 * Vichada.
 */
const REMOTE_DEPARTMENTS = ["91", "88", "94", "95", "97", "99"];
const BOGOTA = "11";
const CUNDINAMARCA = "25";

function findWay({ originCode, destinationCode }: Parcel): Way {
  const readDepartment = (code: string) => (code.startsWith(BOGOTA) ? CUNDINAMARCA : code.slice(0, 2));
  const departments = [originCode, destinationCode].map(readDepartment);
  if (originCode.slice(0, 5) === destinationCode.slice(0, 5)) return WAYS.city;
  if (departments.some((department) => REMOTE_DEPARTMENTS.includes(department))) return WAYS.remote;
  return departments[0] === departments[1] ? WAYS.region : WAYS.country;
}

/** How much room counts as a kilogram: a large light parcel takes as much of it as a heavy one. */
const CUBIC_CM_PER_KG = 2_500;

function getChargedKg({ kg, length, width, height }: Parcel): number {
  return Math.max(1, Math.ceil(Math.max(kg, (length * width * height) / CUBIC_CM_PER_KG)));
}

const DECLARED_VALUE_RATE = 0.01;
const INSURANCE_RATES = { none: 0, basic: 0.004, plus: 0.009 };
const COMMISSION = 900;

export interface Price {
  breakdown: PriceBreakdown;
  delivery: string;
}

/** Returns undefined if the carrier doesn't take the parcel. */
export function priceParcel(carrier: Carrier, parcel: Parcel): Price | undefined {
  const kg = getChargedKg(parcel);
  if (kg > carrier.mostKg) return undefined;
  const way = findWay(parcel);
  const { declaredValue, isCollected, insurance } = parcel;
  const parts = {
    freight: Math.round((way.firstKg + way.nextKg * (kg - 1)) * carrier.priceLevel),
    cashOnDelivery: isCollected
      ? Math.max(carrier.leastCollectionFee, Math.round(declaredValue * carrier.collectionRate))
      : 0,
    declaredSurcharge: Math.round(declaredValue * DECLARED_VALUE_RATE),
    returnInsurance: Math.round(declaredValue * INSURANCE_RATES[insurance]),
    internalCommission: COMMISSION,
  };
  const total = Object.values(parts).reduce((sum, part) => sum + part, 0);
  return { breakdown: { ...parts, total }, delivery: way.delivery };
}

import { toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";
import { asArray, cutText, firstText, toLowerText, toText } from "../../core/rules/text";
import { keepFirstOfEachId, numberNewEntry } from "../settings/settingIds";

const PAPER_SIZES = ["58mm", "80mm", "a4", "letter"] as const;

export type StationPaper = (typeof PAPER_SIZES)[number];

/** A place in the kitchen that prepares its own lines of an order, and has its own ticket. */
export interface KitchenStation {
  id: string;
  label: string;
  /** The minutes that a line usually takes here. */
  prepMinutes: number;
  maxConcurrentLines: number;
  printEnabled: boolean;
  printerLabel: string;
  paperSize: StationPaper;
}

export const MOST_STATIONS = 12;

const defaultKitchenStations = [
  { id: "kitchen", label: "Cocina", prepMinutes: 15 },
  { id: "bar", label: "Bar", prepMinutes: 5 },
  { id: "desserts", label: "Postres", prepMinutes: 10 },
  { id: "packing", label: "Empaque", prepMinutes: 5 },
  { id: "expedition", label: "Expedición", prepMinutes: 3 },
];

export const readPrepMinutes = (value: unknown, fallback = 15): number => numberWithin(1, 180, fallback)(value);

export const readTrimmed = (value: unknown, maxLength?: number): string => cutText(toText(value).trim(), maxLength);

export function toStationId(value: unknown, fallback = ""): string {
  return (toLowerText(value) || fallback)
    .trim()
    .replace(/[^a-z0-9_-]+/g, "-")
    .replace(/^-+|-+$/g, "")
    .slice(0, 60);
}

/** A restaurant that configured none has the usual five. Of two with the same id the first holds. */
export function normalizeKitchenStations(stored: unknown): KitchenStation[] {
  const configured = asArray(stored);
  const stations = (configured.length > 0 ? configured : defaultKitchenStations).slice(0, MOST_STATIONS);
  return keepFirstOfEachId(stations.map((station, index) => normalizeStation(station, index + 1)));
}

function normalizeStation(stored: unknown, position: number): KitchenStation {
  const station = toFields(stored);
  const label = firstText(station.label, station.name) || `Estación ${position}`;
  return {
    id: toStationId(station.id, `station-${position}`),
    label: readTrimmed(label, 60),
    prepMinutes: readPrepMinutes(station.prepMinutes),
    maxConcurrentLines: numberWithin(1, 200, 12)(station.maxConcurrentLines),
    printEnabled: station.printEnabled !== false,
    printerLabel: readTrimmed(station.printerLabel, 80),
    paperSize: PAPER_SIZES.find((size) => size === station.paperSize) ?? "80mm",
  };
}

/** Whether a station has tickets on paper. Others read their orders from the screen. */
export const hasPaper = (stations: readonly KitchenStation[], stationId: string): boolean =>
  stations.every(({ id, printEnabled }) => printEnabled || id !== stationId);

/** A new station with a number that no other one has, whichever were removed before. */
export function createKitchenStation(stations: readonly KitchenStation[]): KitchenStation {
  const { id, number } = numberNewEntry(stations, "station", stations.length + 1);
  return normalizeStation({ id }, number);
}

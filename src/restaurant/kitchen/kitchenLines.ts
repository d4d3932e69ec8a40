import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { type KitchenStation, normalizeKitchenStations, readPrepMinutes, readTrimmed, toStationId } from "./stations";

/** A held line waits until its course is fired. One that is missing can't be had, and says why. */
export const KITCHEN_LINE_STATUSES = {
  HELD: "held",
  QUEUED: "queued",
  PREPARING: "preparing",
  READY: "ready",
  MISSING: "missing",
} as const;

export type KitchenLineStatus = (typeof KITCHEN_LINE_STATUSES)[keyof typeof KITCHEN_LINE_STATUSES];

export const kitchenLineStatusLabels: Readonly<Record<KitchenLineStatus, string>> = {
  held: "Retenida",
  queued: "En cola",
  preparing: "Preparando",
  ready: "Lista",
  missing: "Faltante",
};

export const KITCHEN_COURSES = [
  { id: "starter", label: "Entrada" },
  { id: "main", label: "Plato fuerte" },
  { id: "dessert", label: "Postre" },
  { id: "drink", label: "Bebida" },
  { id: "other", label: "Otro" },
] as const;

export type KitchenCourseId = (typeof KITCHEN_COURSES)[number]["id"];

/** What the kitchen has done with a line. Times are ISO texts, empty before it happened. */
export interface KitchenState {
  status: KitchenLineStatus;
  stationId: string;
  stationLabel: string;
  prepMinutes: number;
  courseId: KitchenCourseId;
  seatLabel: string;
  note: string;
  missingReason: string;
  queuedAt: string;
  startedAt: string;
  readyAt: string;
  heldAt: string;
  firedAt: string;
  updatedAt: string;
  allergyAcknowledgedAt: string;
  allergyAcknowledgedByProfileId: string;
  allergyAcknowledgedByProfileName: string;
  /** The profile that prepares it. */
  startedByProfileId: string;
  startedByProfileName: string;
  /** Raised with each change. Whoever changes a line names the revision that they saw. */
  revision: number;
}

/** A dish or drink of an order. */
export interface KitchenLine {
  lineIndex: number;
  lineId: string;
  productId: string;
  name: string;
  variantName: string;
  addonNames: string[];
  /** What one of a combo serves, as "2 × Jugo de mora". Empty for a single dish. */
  comboDishes: string[];
  quantity: number;
  subtotal: number;
  allergens: string[];
  allergyNote: string;
  guestName: string;
  kitchen: KitchenState;
}

/** Reads a line once, when its order arrives. All code behind it relies on the result. */
export function normalizeKitchenLine(
  stored: unknown,
  position = 0,
  stations: readonly KitchenStation[] = [],
): KitchenLine {
  const line = toFields(stored);
  const lineIndex = Number.isInteger(line.lineIndex) ? Number(line.lineIndex) : position;
  const quantity = Number(line.quantity);
  return {
    lineIndex,
    lineId: toText(line.lineId) || `line-${position + 1}`,
    productId: toText(line.productId),
    name: toText(line.name) || toText(line.productName),
    variantName: toText(line.variantName).trim(),
    addonNames: readTexts(line.addonNames),
    comboDishes: readTexts(line.comboDishes),
    quantity: quantity > 0 ? quantity : 1,
    subtotal: Math.max(0, Number(line.subtotal) || 0),
    allergens: readTexts(line.allergens),
    allergyNote: toText(line.allergyNote).trim(),
    guestName: toText(line.guestName),
    kitchen: readKitchenState(line, stations),
  };
}

const readTexts = (list: unknown): string[] =>
  asArray(list)
    .map((text) => toText(text).trim())
    .filter(Boolean);

const usualStations = normalizeKitchenStations([]);

function readKitchenState(line: Record<string, unknown>, stations: readonly KitchenStation[]): KitchenState {
  const kitchen = toFields(line.kitchen);
  const stationId = toStationId(kitchen.stationId);
  const known = stations.length > 0 ? stations : usualStations;
  const station = known.find(({ id }) => id === stationId) ?? known[0];
  const status = Object.values(KITCHEN_LINE_STATUSES).find((name) => name === kitchen.status) ?? "queued";
  const courseId = toStationId(kitchen.courseId);
  return {
    status,
    stationId: station?.id ?? "",
    stationLabel: station?.label ?? "",
    prepMinutes: readPrepMinutes(kitchen.prepMinutes, station?.prepMinutes),
    courseId: KITCHEN_COURSES.find(({ id }) => id === courseId)?.id ?? "main",
    seatLabel: readTrimmed(toText(kitchen.seatLabel) || line.guestName, 40),
    note: readTrimmed(kitchen.note, 240),
    missingReason: status === "missing" ? readTrimmed(kitchen.missingReason, 160) : "",
    queuedAt: readTrimmed(toText(kitchen.queuedAt) || line.createdAt, 50),
    startedAt: readTrimmed(kitchen.startedAt, 50),
    readyAt: readTrimmed(kitchen.readyAt, 50),
    heldAt: readTrimmed(kitchen.heldAt, 50),
    firedAt: readTrimmed(kitchen.firedAt, 50),
    updatedAt: readTrimmed(kitchen.updatedAt, 50),
    allergyAcknowledgedAt: readTrimmed(kitchen.allergyAcknowledgedAt, 50),
    allergyAcknowledgedByProfileId: readTrimmed(kitchen.allergyAcknowledgedByProfileId, 120),
    allergyAcknowledgedByProfileName: readTrimmed(kitchen.allergyAcknowledgedByProfileName, 80),
    startedByProfileId: readTrimmed(kitchen.startedByProfileId, 120),
    startedByProfileName: readTrimmed(kitchen.startedByProfileName, 80),
    revision: Math.max(0, Number(kitchen.revision) || 0),
  };
}

/** "Cada uno incluye: 1 × Ajiaco, 1 × Jugo de mora"; empty for a single dish. */
export function describeCombo({ comboDishes, quantity }: Pick<KitchenLine, "comboDishes" | "quantity">): string {
  if (comboDishes.length === 0) return "";
  return `${quantity === 1 ? "Incluye" : "Cada uno incluye"}: ${comboDishes.join(", ")}`;
}

export const hasAllergy = ({ allergens, allergyNote }: KitchenLine): boolean =>
  allergens.length > 0 || allergyNote !== "";

/** Whether somebody has to confirm the line's allergy before it is started. */
export const needsAllergyCheck = (line: KitchenLine): boolean =>
  hasAllergy(line) && line.kitchen.allergyAcknowledgedAt === "";

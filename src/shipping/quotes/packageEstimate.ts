import { toFields } from "../../core/rules/cloudValues";
import { parsePositiveInteger, toPositiveNumber } from "./values";

interface LinePackage {
  weightKg: number;
  lengthCm: number;
  widthCm: number;
  heightCm: number;
}

/** The parcel for all lines. The counts tell how reliable its measures are. */
export interface PackageEstimate {
  estimatedFromProducts: true;
  source: "inventory-products";
  totalItems: number;
  configuredItems: number;
  missingItems: number;
  peso: number;
  largo: number;
  ancho: number;
  alto: number;
}

const SHORTEST_SIDE_CM = 10;
const LEAST_WEIGHT_KG = 1;

/** Returns the parcel of one unit, if the line has its measures. */
function getLineShippingPackage(line: unknown): LinePackage | undefined {
  const item = toFields(line);
  const nested = toFields(item.shippingPackage ?? item.package);
  const linePackage = {
    weightKg: toPositiveNumber(item.shippingWeightKg ?? item.weightKg ?? nested.weightKg ?? nested.peso),
    lengthCm: toPositiveNumber(item.shippingLengthCm ?? item.lengthCm ?? nested.lengthCm ?? nested.largo),
    widthCm: toPositiveNumber(item.shippingWidthCm ?? item.widthCm ?? nested.widthCm ?? nested.ancho),
    heightCm: toPositiveNumber(item.shippingHeightCm ?? item.heightCm ?? nested.heightCm ?? nested.alto),
  };
  const isEnabled = [
    item.shippingPackageEnabled,
    nested.enabled,
    nested.shippingPackageEnabled,
    Number(item.shippingWeightKg),
    Number(nested.weightKg),
  ].some(Boolean);
  return isEnabled && Object.values(linePackage).every(Boolean) ? linePackage : undefined;
}

/**
 * Estimates the parcel: units are placed side by side on the area of the largest one, and the rest on top of them.
 * Returns undefined when no line has measures.
 */
export function estimatePackageFromItems(items: readonly unknown[]): PackageEstimate | undefined {
  const lines = items.map((line) => {
    const { quantity, qty } = toFields(line);
    return { count: parsePositiveInteger(quantity ?? qty, 1), unit: getLineShippingPackage(line) };
  });
  const totalItems = lines.reduce((sum, { count }) => sum + count, 0);
  const known = lines.flatMap(({ count, unit }) => (unit ? [{ count, ...unit }] : []));
  if (!known.length) return undefined;

  const configuredItems = known.reduce((sum, { count }) => sum + count, 0);
  const weightKg = known.reduce((sum, unit) => sum + unit.weightKg * unit.count, 0);
  const volume = known.reduce((sum, unit) => sum + unit.lengthCm * unit.widthCm * unit.heightCm * unit.count, 0);
  const lengthCm = Math.max(SHORTEST_SIDE_CM, ...known.map((unit) => unit.lengthCm));
  const widthCm = Math.max(SHORTEST_SIDE_CM, ...known.map((unit) => unit.widthCm));
  const heightCm = Math.max(SHORTEST_SIDE_CM, ...known.map((unit) => unit.heightCm), volume / (lengthCm * widthCm));
  return {
    estimatedFromProducts: true,
    source: "inventory-products",
    totalItems,
    configuredItems,
    missingItems: totalItems - configuredItems,
    peso: roundUp(Math.max(LEAST_WEIGHT_KG, weightKg), 2),
    largo: roundUp(lengthCm),
    ancho: roundUp(widthCm),
    alto: roundUp(heightCm),
  };
}

/** Rounds up, but ignores floating-point errors: 1.1 + 2.2 kg are 3.3. */
function roundUp(value: number, places = 0): number {
  const step = 10 ** places;
  return Math.ceil(Number((value * step).toFixed(6))) / step;
}

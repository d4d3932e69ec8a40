import { parseImportQuantity } from "./importNumbers";
import type { ImportPackingPlan } from "./importRecord";

interface GivenBoxes {
  quantity?: unknown;
  boxes?: unknown;
  /** The units in a full box. When it isn't given, the units are spread evenly over the boxes. */
  unitsPerBox?: unknown;
}

const NO_BOXES: ImportPackingPlan = {
  active: false,
  valid: true,
  suggestedUnitsPerBox: 0,
  unitsPerBox: 0,
  fullBoxes: 0,
  partialBoxCount: 0,
  partialBoxUnits: 0,
  hasPartialBox: false,
  error: "",
};

/** Computes how the units of an item are spread over its boxes. The last box may not be full. */
export function buildImportPackingPlan(given: GivenBoxes): ImportPackingPlan {
  const quantity = readWhole(given.quantity);
  const boxes = readWhole(given.boxes);
  if (!quantity || !boxes) return { ...NO_BOXES };

  const suggestedUnitsPerBox = Math.ceil(quantity / boxes);
  const unitsPerBox = readWhole(given.unitsPerBox) || suggestedUnitsPerBox;
  const plan = { ...NO_BOXES, active: true, suggestedUnitsPerBox, unitsPerBox };
  const lastBoxUnits = quantity - unitsPerBox * (boxes - 1);
  if (unitsPerBox < suggestedUnitsPerBox || lastBoxUnits <= 0) {
    const mostUnits = Math.max(suggestedUnitsPerBox, Math.floor((quantity - 1) / Math.max(1, boxes - 1)));
    const error = `Con ${quantity} unidades y ${boxes} cajas, cada caja normal debe contener entre ${suggestedUnitsPerBox} y ${mostUnits} unidades.`;
    return { ...plan, valid: false, error };
  }
  const hasPartialBox = boxes > 1 && lastBoxUnits < unitsPerBox;
  const partialBoxCount = hasPartialBox ? 1 : 0;
  return { ...plan, fullBoxes: boxes - partialBoxCount, partialBoxCount, partialBoxUnits: lastBoxUnits, hasPartialBox };
}

const readWhole = (value: unknown) => Math.floor(parseImportQuantity(value));

/*
 * Turns an item that is being typed, or was stored in another shape, into a complete `ImportItem`.
 * `normalizeImportItem` reads the fields through `readItem`, which leaves weights, sizes and
 * volumes to `measureBoxes` and its packing plan. Results are remembered by object identity in
 * `finishedItems`, which `addCalculation` fills as well, so a change has to be made on a copy: a
 * finished item altered in place would be returned without being read again.
 */
import { toFields } from "../../core/rules/cloudValues";
import { roundTo } from "../../core/rules/rounding";
import { firstText, toText } from "../../core/rules/text";
import { parseImportQuantity, readDollars, readPesos, readQuantity } from "./importNumbers";
import type { BoxSize, CalculatedImportItem, ImportItem, ImportItemCalculation, Typed } from "./importRecord";
import { buildImportPackingPlan } from "./packingPlan";

/** An item as it is being typed, or as an older version of the application stored it. */
export interface ImportItemInput extends Typed<ImportItem>, Typed<BoxSize> {
  imageUrl?: unknown;
  partialBoxWeightKg?: unknown;
  partialBoxDimensionsCm?: unknown;
}

/**
 * The items that are normalised already, so that they are returned unchanged. While somebody edits an import of
 * hundreds, nearly all of its items stay the same.
 */
const finishedItems = new WeakMap<object, ImportItem>();

export function normalizeImportItem(given: ImportItemInput, position = 0): ImportItem {
  const item = finishedItems.get(given) ?? readItem(given, position);
  // The result becomes its own key, but `given` isn't registered, so raw input is read anew on
  // each call.
  finishedItems.set(item, item);
  return item;
}

export function addCalculation(item: ImportItem, calculated: ImportItemCalculation): CalculatedImportItem {
  const calculatedItem = { ...item, calculated };
  // Maps the calculated copy back to the plain item, so normalising it drops the old `calculated`
  // and skips the reading.
  finishedItems.set(calculatedItem, item);
  return calculatedItem;
}

/** Reads an item. Given totals above 0 are kept, even if they don't match the units and boxes. */
function readItem(given: ImportItemInput, position: number): ImportItem {
  const text = (field: keyof ImportItem) => toText(given[field]).trim();
  const quantity = readQuantity(given.quantity);
  const unitPriceUsd = readDollars(given.unitPriceUsd);
  // `position` keeps apart the generated ids of items that are read within the same millisecond. A
  // total of 0 gives way to the product: 10 units at 2 dollars make 20.
  return {
    id: text("id") || `import-item-${Date.now()}-${position}`,
    importId: text("importId"),
    imageAsset: firstText(given.imageAsset, given.imageUrl),
    name: text("name") || `Producto ${position + 1}`,
    description: text("description"),
    technicalSpecs: text("technicalSpecs"),
    supplierName: text("supplierName"),
    factoryAddress: text("factoryAddress"),
    factoryContact: text("factoryContact"),
    supplierLink: text("supplierLink"),
    supplierSku: text("supplierSku"),
    quantity,
    unitPriceUsd,
    totalPriceUsd: readDollars(given.totalPriceUsd) || roundTo(quantity * unitPriceUsd, 6),
    ...measureBoxes(given),
    internalChinaFreightUsd: readDollars(given.internalChinaFreightUsd),
    internalChinaFreightCop: readPesos(given.internalChinaFreightCop),
    colombiaFreightUsd: readDollars(given.colombiaFreightUsd),
    productSpecificCostsCop: readPesos(given.productSpecificCostsCop),
    manualAllocationPercent: readQuantity(given.manualAllocationPercent),
    notes: text("notes"),
    linkedInventoryProductId: text("linkedInventoryProductId"),
    salePriceCop: readPesos(given.salePriceCop),
    receivedQuantity: readQuantity(given.receivedQuantity),
    damagedQuantity: readQuantity(given.damagedQuantity),
  };
}

function measureBoxes(given: ImportItemInput) {
  const packingPlan = buildImportPackingPlan(given);
  const boxes = readQuantity(given.boxes);
  const boxWeightKg = readQuantity(given.boxWeightKg);
  const boxDimensionsCm = readBoxSize(given.boxDimensionsCm ?? given);
  const cbmPerBox = measureVolume(boxDimensionsCm);
  // The plan reports `partialBoxUnits` even when every box is full, such as 25 for 100 units in 4
  // boxes, so `hasPartialBox` decides whether they count.
  const partialBox = readPartialBox(given, packingPlan.hasPartialBox ? packingPlan.partialBoxUnits : 0);
  /** The last box counts like a full one until its own weight or size is entered. */
  const addUp = (perBox: number, ofPartialBox: number) =>
    packingPlan.hasPartialBox ? packingPlan.fullBoxes * perBox + (ofPartialBox || perBox) : boxes * perBox;
  // 100 units in 3 boxes of 10 kg make 2 full boxes and a last one: if that weighs 9 kg the total
  // is 29, and without a weight of its own it is 30. `totalCbm` avoids `readQuantity`, whose two
  // decimals would turn 0.004 into 0.
  return {
    boxes,
    unitsPerBox: packingPlan.active ? packingPlan.unitsPerBox : readQuantity(given.unitsPerBox),
    boxWeightKg,
    totalWeightKg: readQuantity(given.totalWeightKg) || roundTo(addUp(boxWeightKg, partialBox.weightKg), 2),
    boxDimensionsCm,
    partialBox,
    packingPlan,
    cbmPerBox,
    totalCbm: roundTo(parseImportQuantity(given.totalCbm) || addUp(cbmPerBox, partialBox.cbm), 6),
  };
}

function readPartialBox(given: ImportItemInput, units: number): ImportItem["partialBox"] {
  // The nested fields win over the flat ones, even when they are 0. The volume is measured again
  // from the sides instead of being taken from the input.
  const { weightKg, dimensionsCm } = toFields(given.partialBox);
  const size = readBoxSize(dimensionsCm ?? given.partialBoxDimensionsCm);
  const weight = readQuantity(weightKg ?? given.partialBoxWeightKg);
  return { units, weightKg: weight, dimensionsCm: size, cbm: measureVolume(size) };
}

function readBoxSize(given: unknown): BoxSize {
  // A negative side becomes 0, and one side of 0 makes the whole volume 0.
  const { length, width, height } = toFields(given);
  return {
    length: parseImportQuantity(length),
    width: parseImportQuantity(width),
    height: parseImportQuantity(height),
  };
}

/** Returns the volume in cubic metres. */
const measureVolume = ({ length, width, height }: BoxSize) => roundTo((length * width * height) / 1_000_000, 6);

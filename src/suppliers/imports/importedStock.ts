import { parseNonNegative } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import type {
  ImportSource,
  InventoryProduct,
  ProductPatch,
  ProductVariant,
  StockLot,
} from "../../goods/model/productRecord";
import { findVariantByKey, getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { getVariantAmount, hasOwnCost } from "../../goods/model/variantAmount";
import { getVariantAvailableStock, roundStock, sumStock } from "../../goods/stock/availableStock";
import { isStockedByComponents } from "../../goods/stock/stockLots";
import { moveUnits, receiveUnits } from "../../goods/stock/stockPatches";
import { createUnitChange, takeUnits, type UnitChange } from "../../goods/stock/unitChanges";
import { findPurchaseChoice } from "../purchaseChoices";

/*
 * These functions add the goods of an import to a product, and take them out again. The device applies them to its own
 * copy of the product, and the cloud to the product as other tills have left it.
 */

/** Returns the key of units that came in together. Under one key units are added once and taken back once. */
export function getImportKey({ importId, importItemId, receiptId }: ImportSource): string {
  return [importId, importItemId, receiptId]
    .map((id) => toText(id).trim())
    .filter(Boolean)
    .join(":");
}

/** Lists all deliveries of imports that came into a product, the latest last. */
function listImportSources({ importSources, importSource }: InventoryProduct): ImportSource[] {
  return [...(importSource ? [importSource] : []), ...(asArray(importSources) as ImportSource[])];
}

/** Finds the latest delivery of an import that came into a product. */
export const findImportSource = (product: InventoryProduct): ImportSource | undefined =>
  listImportSources(product).findLast(({ receiptId, importItemId }) => receiptId && importItemId);

const findSameUnits = (product: InventoryProduct, source: ImportSource) =>
  listImportSources(product).find((other) => getImportKey(other) === getImportKey(source));

const listReversedKeys = ({ importReceiptReversals = [] }: InventoryProduct): string[] =>
  importReceiptReversals.map((reversal) => (typeof reversal === "string" ? reversal : reversal.key));

const isReversed = (product: InventoryProduct, source: ImportSource) =>
  listReversedKeys(product).includes(getImportKey(source));

/** Lists the keys of all units that ever came in, including those that were taken back. */
export const listImportKeys = (product: InventoryProduct): string[] => [
  ...listImportSources(product).map(getImportKey),
  ...listReversedKeys(product),
];

/** Returns true when these units ever came into the product. */
export const knowsImport = (product: InventoryProduct, source: ImportSource): boolean =>
  listImportKeys(product).includes(getImportKey(source));

/**
 * Returns false when the product's stock is counted by variant or component and the units don't say to which one they
 * belong.
 */
const canReceiveImport = (product: InventoryProduct, { variantId, componentId }: ImportSource): boolean =>
  findPurchaseChoice([product], { productId: product.id, variantId, componentId }) !== undefined;

const getImportLotId = ({ receiptId, importItemId }: ImportSource) =>
  `${toText(receiptId) || "receipt"}:${toText(importItemId)}:import-lot`;

/** Builds the stock lot for imported units. Units without a cost of their own get `cost`. */
export function buildImportStockLot(source: ImportSource, createdAt: string, cost: number): StockLot {
  const { importId, importCode, receiptId, importItemId, variantId, quantity, unitCost } = source;
  return {
    id: getImportLotId(source),
    source: "import_receipt",
    importId,
    importCode,
    receiptId,
    importItemId,
    ...(variantId && { variantId }),
    quantity,
    unitCost: unitCost || cost,
    createdAt,
  };
}

/**
 * Adds the units to the product's current stock. Returns undefined when they were added before, or when the product
 * can't receive them.
 */
export function receiveImport(
  current: InventoryProduct,
  source: ImportSource,
  receivedAt: string,
): ProductPatch | undefined {
  if (knowsImport(current, source) || !canReceiveImport(current, source)) return undefined;
  const { variantId, componentId, unitCost } = source;
  const previousCost = readCost(current, source);
  const lots = isStockedByComponents(current) ? [] : [buildImportStockLot(source, receivedAt, previousCost)];
  // The lot says what the new units have cost. Those that are there keep the cost that they came for.
  const isCostOfOthers = lots.length > 0 && previousCost > 0 && countUnitsOfCost(current, source) > 0;
  const moved = receiveUnits(current, new Map([[componentId || variantId || "", parseNonNegative(source.quantity)]]));
  return {
    ...moved,
    ...(unitCost && !componentId && !isCostOfOthers && changeCost({ ...current, ...moved }, source, unitCost)),
    importSources: [...asArray(current.importSources), { ...source, previousCost }] as ImportSource[],
    ...(lots.length > 0 && { stockLots: [...(current.stockLots ?? []), ...lots] }),
    ...(current.importReceiptReversed && { importReceiptReversed: false }),
  };
}

/**
 * What a till knew when it entered units: the keys of the units that the product already had, and how many were
 * ordered.
 */
interface EntryKnowledge {
  knownKeys: readonly string[];
  orderedQuantity?: number;
  /** True when another till has already put the same goods into another product. */
  areElsewhere?: boolean;
}

/**
 * Adds units unless another till has entered the same goods, which happens when the two are offline. The cloud
 * recognises that when the units exceed what was ordered and some of them were unknown to the till. Then it keeps the
 * first units and records the later ones as taken back. Partial deliveries of one order all count.
 */
export function receiveImportOnce(
  current: InventoryProduct,
  source: ImportSource,
  receivedAt: string,
  { knownKeys, orderedQuantity = Number.POSITIVE_INFINITY, areElsewhere }: EntryKnowledge,
): ProductPatch | undefined {
  if (knowsImport(current, source)) return undefined;
  if (areElsewhere) return noteReversal(current, source, 0);
  const earlier = listEnteredOfLine(current, source);
  const isNews = earlier.some((other) => !knownKeys.includes(getImportKey(other)));
  return isNews && isMoreThanOrdered([...earlier, source], orderedQuantity)
    ? noteReversal(current, source, 0)
    : receiveImport(current, source, receivedAt);
}

/** Lists the units in the product that belong to one line of an import. */
export const listEnteredOfLine = (product: InventoryProduct, { importId, importItemId }: ImportSource) =>
  listEnteredUnits(product, importId).filter((entered) => entered.importItemId === importItemId);

export const isMoreThanOrdered = (sources: readonly ImportSource[], orderedQuantity: number): boolean =>
  roundStock(sources.reduce((sum, { quantity }) => sum + parseNonNegative(quantity), 0)) > orderedQuantity;

/** Lists the units in the product that came with an import and weren't taken back. */
export const listEnteredUnits = (product: InventoryProduct, importId: string | undefined): ImportSource[] =>
  listImportSources(product).filter((source) => source.importId === importId && !isReversed(product, source));

/** Records that units are out, so that they can't be added later. */
function noteReversal(current: InventoryProduct, source: ImportSource, quantity: number): ProductPatch {
  const reversal = { key: getImportKey(source), quantity, reversedAt: new Date().toISOString() };
  return { importReceiptReversals: [...(current.importReceiptReversals ?? []), reversal] };
}

export interface EnteredUnits {
  stockToEnter?: number;
  /**
   * True when the product was completed by hand. Such a product doesn't tell which of its units came with the import.
   */
  isConfigured?: boolean;
  /** True when the product was created for these units. */
  isNewProduct?: boolean;
}

/**
 * Takes imported units out of a product again, without touching what was sold, counted or edited since. Returns
 * undefined when that was done already, or when the units never came in.
 */
export function reverseImport(
  current: InventoryProduct,
  source: ImportSource,
  { stockToEnter, isConfigured, isNewProduct }: EnteredUnits,
): ProductPatch | undefined {
  const entered = findSameUnits(current, source) ?? (isConfigured ? source : undefined);
  if (!entered || isReversed(current, source)) return undefined;
  const key = getImportKey(source);
  const quantity = parseNonNegative(entered.quantity ?? stockToEnter);
  const stockLots = (current.stockLots ?? []).filter(({ id }) => id !== getImportLotId(source));
  const left = { ...current, stockLots };
  const moved = moveUnits(left, takeBack(left, entered, quantity));
  return {
    stockLots,
    ...moved,
    ...(setsCost(current, entered) && changeCost({ ...left, ...moved }, entered, entered.previousCost ?? 0)),
    importSources: (asArray(current.importSources) as ImportSource[]).filter((other) => getImportKey(other) !== key),
    ...noteReversal(current, source, quantity),
    ...(isNewProduct && { importReceiptReversed: true }),
  };
}

/**
 * Returns the changes that take the units out of the product or its variants. A variant never gives more than it still
 * has.
 */
function takeBack(
  product: InventoryProduct,
  { variantId, componentId }: ImportSource,
  quantity: number,
): Map<string, UnitChange> {
  const taken = (holder: InventoryProduct | ProductVariant, units: number): UnitChange => {
    const change = createUnitChange();
    takeUnits(holder, change, units, holder !== product);
    return change;
  };
  if (componentId) return new Map([[componentId, { ...createUnitChange(), uncoded: -quantity }]]);
  const variants = getSelectableVariants(product);
  if (variants.length === 0) return new Map([["", taken(product, quantity)]]);
  let rest = quantity;
  // Units that came in before the product had variants can be in any of them now.
  const holders = variantId ? variants.filter((variant) => getVariantKey(variant) === variantId) : variants;
  return new Map(
    holders.map((variant) => {
      const units = Math.min(rest, getVariantAvailableStock(variant));
      rest = roundStock(rest - units);
      return [getVariantKey(variant), taken(variant, units)];
    }),
  );
}

const findVariant = (product: InventoryProduct, { variantId }: ImportSource) => findVariantByKey(product, variantId);

const readCost = (product: InventoryProduct, source: ImportSource) =>
  getVariantAmount("cost", product, findVariant(product, source));

/** Counts the units whose cost `changeCost` would change: variants can share their product's. */
function countUnitsOfCost(product: InventoryProduct, source: ImportSource): number {
  const received = findVariant(product, source);
  if (!received) return parseNonNegative(product.stock);
  if (hasOwnCost(received)) return getVariantAvailableStock(received);
  return sumStock(getSelectableVariants(product).filter((variant) => !hasOwnCost(variant)));
}

function changeCost(product: InventoryProduct, source: ImportSource, cost: number): ProductPatch {
  const changed = findVariant(product, source);
  if (!changed || !hasOwnCost(changed)) return { cost };
  return { variants: product.variants?.map((variant) => (variant === changed ? { ...variant, cost } : variant)) };
}

/** Returns true when these units set the product's current cost and nobody has changed it since. */
function setsCost(
  product: InventoryProduct,
  { previousCost, unitCost, componentId, ...source }: ImportSource,
): boolean {
  const isLast = getImportKey(findImportSource(product) ?? {}) === getImportKey(source);
  return isLast && !componentId && previousCost !== undefined && readCost(product, source) === unitCost;
}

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
import { getVariantAvailableStock, roundStock } from "../../goods/stock/availableStock";
import { isStockedByComponents } from "../../goods/stock/stockLots";
import { moveUnits, receiveUnits } from "../../goods/stock/stockPatches";
import { createUnitChange, takeUnits, type UnitChange } from "../../goods/stock/unitChanges";
import { findPurchaseChoice } from "../purchaseChoices";

/*
 * What the goods of an import do to the product that they come into, and how they leave it again. The device works it into
 * its own copy, and the cloud into what other tills have left by then.
 */

/** Names the units that came in together: added or taken back under it once. */
export function getImportKey({ importId, importItemId, receiptId }: ImportSource): string {
  return [importId, importItemId, receiptId]
    .map((id) => toText(id).trim())
    .filter(Boolean)
    .join(":");
}

/** All units that came into a product with imports, the last at the end. */
function listImportSources({ importSources, importSource }: InventoryProduct): ImportSource[] {
  return [...(importSource ? [importSource] : []), ...(asArray(importSources) as ImportSource[])];
}

/** The last of them. */
export const findImportSource = (product: InventoryProduct): ImportSource | undefined =>
  listImportSources(product).findLast(({ receiptId, importItemId }) => receiptId && importItemId);

const findSameUnits = (product: InventoryProduct, source: ImportSource) =>
  listImportSources(product).find((other) => getImportKey(other) === getImportKey(source));

const listReversedKeys = ({ importReceiptReversals = [] }: InventoryProduct): string[] =>
  importReceiptReversals.map((reversal) => (typeof reversal === "string" ? reversal : reversal.key));

const isReversed = (product: InventoryProduct, source: ImportSource) =>
  listReversedKeys(product).includes(getImportKey(source));

/** Of all units that have come in, also when they have left again since. */
export const listImportKeys = (product: InventoryProduct): string[] => [
  ...listImportSources(product).map(getImportKey),
  ...listReversedKeys(product),
];

/** Whether these are among them. */
export const knowsImport = (product: InventoryProduct, source: ImportSource): boolean =>
  listImportKeys(product).includes(getImportKey(source));

/** Where the stock of a product lies in its variants or components, units need to say in which. */
const canReceiveImport = (product: InventoryProduct, { variantId, componentId }: ImportSource): boolean =>
  findPurchaseChoice([product], { productId: product.id, variantId, componentId }) !== undefined;

const getImportLotId = ({ receiptId, importItemId }: ImportSource) =>
  `${toText(receiptId) || "receipt"}:${toText(importItemId)}:import-lot`;

/** Units without a cost of their own cost what the others do. */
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

/** Adds the units to what there is by now. Undefined when they are in it already, or have no place there. */
export function receiveImport(
  current: InventoryProduct,
  source: ImportSource,
  receivedAt: string,
): ProductPatch | undefined {
  if (knowsImport(current, source) || !canReceiveImport(current, source)) return undefined;
  const { variantId, componentId, unitCost } = source;
  const previousCost = readCost(current, source);
  const lots = isStockedByComponents(current) ? [] : [buildImportStockLot(source, receivedAt, previousCost)];
  const moved = receiveUnits(current, new Map([[componentId || variantId || "", parseNonNegative(source.quantity)]]));
  return {
    ...moved,
    ...(unitCost && !componentId && changeCost({ ...current, ...moved }, source, unitCost)),
    importSources: [...asArray(current.importSources), { ...source, previousCost }] as ImportSource[],
    ...(lots.length > 0 && { stockLots: [...(current.stockLots ?? []), ...lots] }),
    ...(current.importReceiptReversed && { importReceiptReversed: false }),
  };
}

/** What a till knew when it entered units: the keys of those in the product, and how many were ordered. */
interface EntryKnowledge {
  knownKeys: readonly string[];
  orderedQuantity?: number;
  /** Another till has put the same goods into another product. */
  areElsewhere?: boolean;
}

/**
 * Two tills that don't hear of each other can enter the same goods. The cloud tells it by more units than were ordered, of
 * which some are new to the till: it adds the first, and notes of the others that they are out. Parts of one order all count.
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

/** Of one line of an import. */
export const listEnteredOfLine = (product: InventoryProduct, { importId, importItemId }: ImportSource) =>
  listEnteredUnits(product, importId).filter((entered) => entered.importItemId === importItemId);

export const isMoreThanOrdered = (sources: readonly ImportSource[], orderedQuantity: number): boolean =>
  roundStock(sources.reduce((sum, { quantity }) => sum + parseNonNegative(quantity), 0)) > orderedQuantity;

/** What came into a product with an import, and wasn't taken back. */
export const listEnteredUnits = (product: InventoryProduct, importId: string | undefined): ImportSource[] =>
  listImportSources(product).filter((source) => source.importId === importId && !isReversed(product, source));

/** They are out, and don't come in any more. */
function noteReversal(current: InventoryProduct, source: ImportSource, quantity: number): ProductPatch {
  const reversal = { key: getImportKey(source), quantity, reversedAt: new Date().toISOString() };
  return { importReceiptReversals: [...(current.importReceiptReversals ?? []), reversal] };
}

export interface EnteredUnits {
  stockToEnter?: number;
  /** The product was completed by hand, and doesn't tell which of its units came with the import. */
  isConfigured?: boolean;
  /** There was no such product before them. */
  isNewProduct?: boolean;
}

/**
 * Takes them out again, and leaves alone what was sold, counted or edited since. Undefined when that was done already, or
 * when they never came in.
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

/** No more than is left of them. */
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
  // Units that came in before the product had variants lie in any of them now.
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

function changeCost(product: InventoryProduct, source: ImportSource, cost: number): ProductPatch {
  const changed = findVariant(product, source);
  if (!changed || !hasOwnCost(changed)) return { cost };
  return { variants: product.variants?.map((variant) => (variant === changed ? { ...variant, cost } : variant)) };
}

/** Nobody has changed the cost since these units came in. */
function setsCost(
  product: InventoryProduct,
  { previousCost, unitCost, componentId, ...source }: ImportSource,
): boolean {
  const isLast = getImportKey(findImportSource(product) ?? {}) === getImportKey(source);
  return isLast && !componentId && previousCost !== undefined && readCost(product, source) === unitCost;
}

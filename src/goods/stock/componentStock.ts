/*
 * Calculates how many units of a product can be made from the components in stock. Both
 * calculations follow the same path: normalize the recipe, find the group and component of each
 * line, divide the stock by the quantity needed, and take the smallest result. Where variants
 * compete for the components, the largest of their limits counts. The two paths differ in how they
 * look up records and in what an empty recipe means, so a change to one does not reach the other.
 * No record is modified here.
 */
import { parseNonNegative, toCompactKey } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText, toText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { isComponentGroupItem } from "../model/itemKinds";
import type { ComponentItem, ComponentRequirement, InventoryProduct, ProductVariant } from "../model/productRecord";
import { getSelectableVariants, getVariantKey } from "../model/selectableVariants";
import { getProductTotalStock, getVariantAvailableStock, roundStock, UNLIMITED_STOCK } from "./availableStock";
import {
  collectComponentGroupIds,
  getPrimaryComponentGroupId,
  getRecipeLinesForLine,
  hasExplicitEmptyRecipe,
  isComponentStockEnabled,
  normalizeComponentRequirements,
  normalizeRecipeLines,
} from "./componentRecipes";
import { findProductById } from "./findProduct";
import { isComponentGroupRecord, resolveInventoryReference } from "./inventoryReferences";
import type { StockLine } from "./lineMatching";

type Inventory = readonly InventoryProduct[];

/**
 * An intake writes its amounts under this key and later finds the items by it again, so the order
 * of the fields must be the same for both.
 */
export function getComponentItemKey(item: ComponentItem): string {
  return firstText(item.id, item.componentId, item.name);
}

/*
 * The inventory's screens take a recipe at its word: a group by its exact id, a component by its exact key, the stock
 * where it belongs. At the counter a dish must not be refused over the spelling of an old record, so a sale also finds
 * them by name and reads the older fields.
 */

export function findComponentGroupById(inventoryItems: Inventory, id: unknown): InventoryProduct | undefined {
  const record = findProductById(inventoryItems, id);
  return record && isComponentGroupItem(record) ? record : undefined;
}

/**
 * Only an exact key matches, apart from surrounding spaces: "ARROZ" does not find "Arroz" and
 * counts as 0.
 */
export function getComponentStockInGroup(group: InventoryProduct, reference: unknown): number {
  const wanted = toText(reference).trim();
  const item = group.componentItems?.find((item) => listItemKeys(item).includes(wanted));
  return item ? readPlainStock(item) : 0;
}

export function listItemKeys(item: ComponentItem): string[] {
  return [item.id, item.componentId, item.name].map((key) => toText(key).trim());
}

/**
 * Ignores the older quantity and remaining fields, which readComponentStock does take into
 * account.
 */
export function readPlainStock({ stock }: ComponentItem): number {
  return toAmount(stock);
}

export function findLineComponentGroup(activeInventory: Inventory, reference: unknown): InventoryProduct | undefined {
  const id = toText(reference).trim();
  if (!id) return undefined;
  const record = findProductById(activeInventory, id);
  // An exact id is accepted without a check of the record's kind. A product without componentItems
  // then simply yields no component, and so a stock of 0.
  if (record) return record;
  const { product } = resolveInventoryReference({
    activeInventory,
    reference: { id, componentGroupId: id, componentGroupNameSnapshot: id, name: id },
    preferredType: "componentGroup",
  });
  return product && isComponentGroupRecord(product) ? product : undefined;
}

/** Components by their keys. A menu looks into a pantry of a hundred supplies for each ingredient of each dish. */
const indexItems = rememberPerRecord((items: ComponentItem[]) => {
  const known = new Map<string, ComponentItem>();
  // The first item to claim a key keeps it, so duplicates resolve to the earliest item, as a
  // search through the list would.
  for (const item of items) for (const key of listItemKeys(item)) if (!known.has(key)) known.set(key, item);
  return known;
});

export function findComponentItem({ componentItems }: InventoryProduct, reference: unknown): ComponentItem | undefined {
  const wanted = toText(reference).trim();
  // Items without an id or name are indexed under an empty key, so a blank reference must stop
  // here or it would find one of them.
  if (!wanted || !componentItems) return undefined;
  const known = indexItems(componentItems).get(wanted);
  if (known) return known;
  const looselyWanted = toCompactKey(wanted);
  // An empty compact key must match nothing, since items with missing keys could otherwise be
  // taken for it.
  return componentItems.find((item) => looselyWanted && listItemKeys(item).map(toCompactKey).includes(looselyWanted));
}

export function readComponentStock(item: ComponentItem): number {
  // A stored stock of 0 is an answer and stays 0. The older fields are read only where the one
  // before is null or undefined.
  return parseNonNegative(item.stock ?? item.quantity ?? item.remaining);
}

function getComponentItemStock(group: InventoryProduct, reference: unknown): number {
  const item = findComponentItem(group, reference);
  return item ? readComponentStock(item) : 0;
}

/** How many whole units this much of a component allows. */
export function countServings(stock: number, quantity: number): number {
  // 0.3 / 0.1 gives 2.9999999999999996, which would be cut to 2 without the rounding, while 7 / 2
  // = 3.5 properly becomes 3. The quantity must be above zero, which the normalized recipes
  // guarantee.
  return Math.floor(roundStock(stock / quantity));
}

/** How many units a recipe allows, on the inventory's screens. */
function getRecipeStockLimit({
  product,
  item,
  inventoryItems,
  requirements,
}: {
  product: InventoryProduct;
  item?: StockLine;
  inventoryItems: Inventory;
  requirements: readonly ComponentRequirement[] | undefined;
}): number {
  const lines = normalizeComponentRequirements(requirements);
  const primaryGroupId = getPrimaryComponentGroupId(product, item);
  const limits = lines.map((line) => {
    // Normalizing leaves out an empty groupId here, so ?? is enough. The lines of a sale hold an
    // empty string instead and need ||.
    const group = findComponentGroupById(inventoryItems, line.groupId ?? primaryGroupId);
    // One missing group gives 0, and through the minimum that stops the whole recipe.
    return group ? countServings(getComponentStockInGroup(group, line.componentId), line.quantity) : 0;
  });
  // Math.min without arguments is Infinity, so a recipe without usable lines has to be caught and
  // counts as 0.
  return limits.length ? Math.min(...limits) : 0;
}

/** The stock that the inventory's screens show for a product. */
export function getEffectiveProductStock(product: InventoryProduct, inventoryItems: Inventory): number {
  if (isComponentGroupItem(product)) {
    return roundStock((product.componentItems ?? []).reduce((sum, item) => sum + readPlainStock(item), 0));
  }
  if (!product.componentStockEnabled) return getProductTotalStock(product);
  if (collectComponentGroupIds(product, product).length === 0) return 0;
  const getLimit = (requirements: readonly ComponentRequirement[] | undefined) =>
    getRecipeStockLimit({ product, inventoryItems, requirements });
  if (!product.variants?.length) return getLimit(product.componentRequirements);
  const limits = product.variants.map((variant) => {
    if (!isComponentStockEnabled(variant, product.componentStockEnabled)) return getVariantAvailableStock(variant);
    const ownLines = normalizeComponentRequirements(variant.componentRequirements);
    // An empty recipe on a variant falls back to the product's here. In a sale the same empty list
    // means that nothing is needed.
    return getLimit(ownLines.length ? ownLines : product.componentRequirements);
  });
  // The variants draw on the same components, so their limits must not be added up: 2 large or 10
  // small dishes from one stock of rice are at most 10, not 12.
  return Math.max(0, ...limits);
}

/** How many units a line's recipe allows, at the counter. */
export function getRecipeLimitedStock({
  product,
  item,
  activeInventory,
  variant,
}: {
  product: InventoryProduct;
  item: StockLine;
  activeInventory: Inventory;
  variant?: ProductVariant;
}): number {
  // A given variant switches the branching off, which also ends the recursion below after one
  // level.
  const variants = variant ? [] : getSelectableVariants(product);
  // A usable recipe on the line itself outranks the recipes of the variants, so there is nothing
  // to compare.
  if (variants.length && normalizeRecipeLines(item.componentRequirements).length === 0) {
    const limits = variants.map((each) =>
      isComponentStockEnabled(each, product.componentStockEnabled)
        ? getRecipeLimitedStock({
            product,
            item: { ...item, variantId: getVariantKey(each) },
            activeInventory,
            variant: each,
          })
        : getVariantAvailableStock(each),
    );
    return Math.max(0, ...limits);
  }
  const lines = getRecipeLinesForLine(product, item, variant);
  // An empty list on the line or variant lifts the limit, while a recipe that was never written
  // allows no sale.
  if (lines.length === 0) return hasExplicitEmptyRecipe(item, variant) ? UNLIMITED_STOCK : 0;
  const primaryGroupId = getPrimaryComponentGroupId(product, item);
  const limits = lines.map((line) => {
    const group = findLineComponentGroup(activeInventory, line.groupId || primaryGroupId);
    return group ? countServings(getComponentItemStock(group, line.componentId), line.quantity) : 0;
  });
  return Math.min(...limits);
}

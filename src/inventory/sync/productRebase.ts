import { hasSameContent } from "../../core/rules/fingerprint";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import type {
  ComponentItem,
  InventoryProduct,
  ProductPatch,
  ProductVariant,
  StockLot,
} from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { hasOwnCost } from "../../goods/model/variantAmount";
import { sumStock } from "../../goods/stock/availableStock";
import { getComponentItemKey, readComponentStock } from "../../goods/stock/componentStock";
import { buildEditorStockLots, type EditOrigin } from "../../goods/stock/newStockLots";
import { getWeightUnit, isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { reconcileStockLotPricing } from "../../goods/stock/stockLotPricing";
import {
  deriveStockLotRemainders,
  findActiveLot,
  getStockLotScopes,
  isStockedByComponents,
} from "../../goods/stock/stockLots";
import { mergeEditedFields, mergeEditedItems } from "./editedFields";

/**
 * Returns what an edit sets on a product that has changed since it was opened (`baseline`), because sales elsewhere
 * have taken stock or another device has set prices. Fields that the edit left alone stay as they are now. Throws if
 * both have changed the stock, a code or a price.
 */
export function rebaseInventoryProductPatch(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
  origin: EditOrigin,
): ProductPatch {
  const merged = mergeProductFields(current, baseline, patch);
  if (patch.stockLots) {
    return hasSameContent(current.stockLots, baseline.stockLots) ? merged : raiseStockEditConflict();
  }
  const next = { ...current, ...merged };
  if (isStockedByComponents(next)) return merged;
  // Five kilograms that are now 5,000 grams didn't come in, and what a gram costs and sells for holds for all of them.
  if (getStockUnit(current) !== getStockUnit(next)) {
    return { ...merged, ...reconcileStockLotPricing({ ...next, stockLots: [] }) };
  }

  const { stockLots, raisedScopes } = buildEditorStockLots(current, next, origin);
  if (stockLots.length === 0) return merged;
  const pricedLots = priceOpenLots(stockLots, { current, baseline, next }, raisedScopes);
  const stocks = (product: InventoryProduct) =>
    getStockLotScopes(product).map(({ variantId, stock }) => [variantId, stock]);
  return hasSameContent(stocks(current), stocks(next))
    ? { ...merged, stockLots: pricedLots }
    : {
        ...merged,
        ...reconcileStockLotPricing({ ...keepOlderAmounts(current, next, raisedScopes), stockLots: pricedLots }),
      };
}

/** The unit in which a product is counted and priced; empty for pieces. */
const getStockUnit = (product: InventoryProduct) =>
  isWeightPricedProduct(product) ? getWeightUnit(product.weightPricingUnit).id : "";

/**
 * Returns the edited product with the cost and price of the units that were there before. What an edit says of both is
 * meant for the units that it adds, whose lot has it. An amount of 0 is unknown, so the new one holds for all of them.
 */
export function keepOlderAmounts<Edited extends ProductPatch>(
  before: InventoryProduct,
  edited: Edited,
  raisedScopes: ReadonlySet<string>,
): Edited {
  const scopes = getStockLotScopes(before).filter(({ variantId, stock }) => stock > 0 && raisedScopes.has(variantId));
  const older = new Map(scopes.map((scope) => [scope.variantId, scope]));
  const keep = <Holder extends ProductPatch | ProductVariant>(holder: Holder, key: string): Holder => {
    const { cost, price } = older.get(key) ?? { cost: 0, price: 0 };
    return { ...holder, ...(cost > 0 && { cost }), ...(price > 0 && { price }) };
  };
  const variants = edited.variants?.map((variant) =>
    hasOwnCost(variant) ? keep(variant, getVariantKey(variant)) : variant,
  );
  return { ...keep(edited, ""), ...(variants && { variants }) };
}

/**
 * Merges all fields except the lots. The stock of a product with variants or components is the sum of theirs, so nobody
 * edits it.
 */
export function mergeProductFields(
  current: InventoryProduct,
  baseline: InventoryProduct,
  patch: ProductPatch,
): ProductPatch {
  const { variants, componentItems, ...ownPatch } = patch;
  const isGroup = isComponentGroupItem({ ...current, ...patch });
  const parts: ProductPatch = {};
  if (variants) {
    parts.variants = mergeEditedItems(getVariantKey, listVariants(current), listVariants(baseline), variants);
    const selectable = getSelectableVariants(parts);
    if (selectable.length > 0) parts.stock = sumStock(selectable);
  }
  if (componentItems) {
    parts.componentItems = mergeEditedItems(
      getComponentItemKey,
      listComponentItems(current),
      listComponentItems(baseline),
      componentItems,
    );
    if (isGroup) parts.stock = sumStock(parts.componentItems);
  }
  const { stock, ...withoutStock } = ownPatch;
  const fields = parts.stock === undefined ? ownPatch : withoutStock;
  return { ...mergeEditedFields(current, baseline, fields), ...parts };
}

/**
 * Lists the variants in a form that can be compared. Only some devices still hold the old placeholder for "no
 * variants". If a variant has the product's amounts, some copies repeat them, though they aren't its own.
 */
export function listVariants(product: InventoryProduct): ProductVariant[] {
  return getSelectableVariants(product).map((variant) =>
    variant.hasDifferentCost === false ? { ...variant, cost: "", price: "" } : variant,
  );
}

/** Old records hold the stock of components under other names. */
function listComponentItems({ componentItems = [] }: InventoryProduct): ComponentItem[] {
  return componentItems.map((item) => ({ ...item, stock: readComponentStock(item) }));
}

interface EditedProduct {
  current: InventoryProduct;
  /** As it was when somebody opened it. */
  baseline: InventoryProduct;
  next: InventoryProduct;
}

/**
 * The lots that were being sold. Units that a customer has brought back since are sold before them, but the edit was meant
 * for the lots.
 */
function listActiveLotIds(product: InventoryProduct): unknown[] {
  const lots = product.stockLots ?? [];
  return getStockLotScopes(product).flatMap(
    (scope) => findActiveLot(deriveStockLotRemainders(lots, scope), scope)?.id ?? [],
  );
}

/**
 * Copies an edited cost and price to the lots. The next sale takes both from the lot that it sells from, so they have
 * to reach that lot. The price also goes to waiting lots that had the replaced price, or the product would fall back to
 * it when their turn comes. If the edit raises the stock, cost and price are only meant for the new units.
 */
export function priceOpenLots(
  stockLots: readonly StockLot[],
  { current, baseline, next }: EditedProduct,
  raisedScopes: ReadonlySet<string>,
): StockLot[] {
  const openedLotIds = listActiveLotIds(baseline);
  const scopesBefore = new Map(getStockLotScopes(current).map((scope) => [scope.variantId, scope]));
  const edits = new Map<StockLot, Partial<StockLot>>();
  for (const scope of getStockLotScopes(next)) {
    const before = scopesBefore.get(scope.variantId);
    if (!before || raisedScopes.has(scope.variantId)) continue;
    const { cost, price } = scope;
    const remainders = deriveStockLotRemainders(stockLots, scope);
    const activeLot = findActiveLot(remainders, scope);
    for (const [lot, units] of remainders) {
      const isActive = lot === activeLot || (units > 0 && openedLotIds.includes(lot.id));
      const isPriced = isActive || (units > 0 && lot.price === before.price);
      edits.set(lot, {
        ...(isActive && cost !== before.cost && { cost, ...("unitCost" in lot && { unitCost: cost }) }),
        ...(isPriced && price !== before.price && { price }),
      });
    }
  }
  return stockLots.map((lot) => ({ ...lot, ...edits.get(lot) }));
}

import { parseNonNegative } from "../../core/rules/cloudValues";
import { sum } from "../../core/rules/rounding";
import { firstText, toText } from "../../core/rules/text";
import { isComponentGroupItem } from "../model/itemKinds";
import type { InventoryProduct, ProductPatch, ProductVariant, StockLot } from "../model/productRecord";
import { getSelectableVariants, getVariantKey } from "../model/selectableVariants";
import { getVariantAmount } from "../model/variantAmount";
import { countProductUnits, getVariantAvailableStock, roundStock } from "./availableStock";

/** What sells its lots one after the other: a product without variants, or one variant. */
export interface StockLotScope {
  /** Empty for a product. */
  variantId: string;
  /** The variant's name; empty for a product. */
  name: string;
  stock: number;
  cost: number;
  price: number;
}

export function getStockLotScope(product: InventoryProduct, variant?: ProductVariant): StockLotScope {
  return {
    variantId: variant ? getVariantKey(variant) : "",
    name: variant ? variant.name : "",
    stock: parseNonNegative((variant ?? product).stock),
    cost: getVariantAmount("cost", product, variant),
    price: getVariantAmount("price", product, variant),
  };
}

export function getStockLotScopes(product: InventoryProduct): StockLotScope[] {
  const variants = listStockedVariants(product);
  return variants.length > 0
    ? variants.map((variant) => getStockLotScope(product, variant))
    : [getStockLotScope(product)];
}

/** The variants that have units of their own. In a product made of components, these are the ones that aren't. */
export function listStockedVariants(product: ProductPatch): ProductVariant[] {
  const variants = getSelectableVariants(product);
  return product.componentStockEnabled
    ? variants.filter(({ componentStockEnabled }) => componentStockEnabled === false)
    : variants;
}

/** What is made of components, or is a group of them, has no units that could come in a lot. */
export function isStockedByComponents(product: ProductPatch): boolean {
  if (isComponentGroupItem(product)) return true;
  return Boolean(product.componentStockEnabled) && listStockedVariants(product).length === 0;
}

export function countLotUnits({ remaining, quantity }: StockLot): number {
  return parseNonNegative(remaining ?? quantity);
}

export function getLotCost({ cost, unitCost }: StockLot, scope: StockLotScope): number {
  return parseNonNegative(cost ?? unitCost, scope.cost);
}

export function getLotPrice({ price }: StockLot, scope: StockLotScope): number {
  return parseNonNegative(price, scope.price);
}

export function isLotOf(lot: StockLot, { variantId }: Pick<StockLotScope, "variantId">): boolean {
  return toText(lot.variantId).trim() === variantId;
}

/**
 * The lots of a scope, the oldest first, with the units that its stock leaves them. Stock is what counts, and lots explain
 * it: whatever they hold beyond it has been sold, from the oldest on.
 */
export function deriveStockLotRemainders(lots: readonly StockLot[], scope: StockLotScope): Map<StockLot, number> {
  const own = lots.filter((lot) => isLotOf(lot, scope));
  own.sort((a, b) => getIntakeTime(a) - getIntakeTime(b));
  let sold = Math.max(0, sum(own.map(countLotUnits)) - scope.stock);
  return new Map(
    own.map((lot) => {
      const units = countLotUnits(lot);
      const soldOfLot = Math.min(units, sold);
      sold -= soldOfLot;
      return [lot, roundStock(units - soldOfLot)];
    }),
  );
}

/** A lot without a readable time is older than all others. */
export function getIntakeTime({ createdAt, receivedAt }: StockLot): number {
  return Date.parse(firstText(createdAt, receivedAt)) || 0;
}

/** Units in the shop before lots were kept, and those that customers brought back: they are sold before any lot. */
export function countUnitsBeforeLots(remainders: ReadonlyMap<StockLot, number>, { stock }: StockLotScope): number {
  return Math.max(0, roundStock(stock - sum([...remainders.values()])));
}

/** The lot that is being sold: none while there are units older than all lots. */
export function findActiveLot(remainders: ReadonlyMap<StockLot, number>, scope: StockLotScope): StockLot | undefined {
  if (countUnitsBeforeLots(remainders, scope) > 0) return undefined;
  return [...remainders].find(([, units]) => units > 0)?.[0];
}

export interface CostLayer {
  units: number;
  unitCost: number;
}

/** The stock of a scope in the order in which it is sold. */
export function listCostLayers(lots: readonly StockLot[], scope: StockLotScope): CostLayer[] {
  const remainders = deriveStockLotRemainders(lots, scope);
  return [
    { units: countUnitsBeforeLots(remainders, scope), unitCost: scope.cost },
    ...[...remainders].map(([lot, units]) => ({ units, unitCost: getLotCost(lot, scope) })),
  ];
}

/** The money that lies in a product's stock: what its lots cost, or else each variant at its own cost. */
export function getInventoryStockValue(product: InventoryProduct): number {
  const { stockLots } = product;
  if (stockLots?.length) {
    const layers = getStockLotScopes(product).flatMap((scope) => listCostLayers(stockLots, scope));
    return sum(layers.map(({ units, unitCost }) => units * unitCost));
  }
  const variants = getSelectableVariants(product);
  if (variants.length === 0) return countProductUnits(product) * parseNonNegative(product.cost);
  return sum(variants.map((variant) => getVariantAvailableStock(variant) * getVariantAmount("cost", product, variant)));
}

import type { InventoryProduct, ProductAttribute } from "../../goods/model/productRecord";
import { getWeightUnit, isWeightPricedProduct, weightPricingUnits } from "../../goods/stock/productWeightPricing";

/**
 * Goods that are sold by weight say in what among their attributes: pages that buyers have installed refuse a catalog with a field
 * that they don't know, and show this one like any other.
 */
const SALE_UNIT = { id: "se-vende-por", name: "Se vende por" };

const isSaleUnit = ({ id }: ProductAttribute) => id === SALE_UNIT.id;

export function addSaleUnit(product: InventoryProduct, attributes: readonly ProductAttribute[]): ProductAttribute[] {
  if (!isWeightPricedProduct(product)) return [...attributes];
  const unit = { ...SALE_UNIT, value: getWeightUnit(product.weightPricingUnit).label };
  return [unit, ...attributes.filter((attribute) => !isSaleUnit(attribute))];
}

/** Apart from what the store itself has written about the product. */
export function readSaleUnit(published: ProductAttribute[]) {
  const said = published.find(isSaleUnit)?.value;
  const unit = weightPricingUnits.find(({ label }) => label === said);
  return unit
    ? { weightUnit: unit.id, attributes: published.filter((attribute) => !isSaleUnit(attribute)) }
    : { weightUnit: undefined, attributes: published };
}

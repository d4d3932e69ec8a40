import type { InventoryProduct, ProductAttribute } from "../../goods/model/productRecord";
import { getWeightUnit, isWeightPricedProduct, weightPricingUnits } from "../../goods/stock/productWeightPricing";

/**
 * The attribute that names the unit of goods sold by weight. It isn't a field of its own, because buyers' pages that
 * are already installed refuse a catalog with an unknown field, while they show this attribute like any other.
 */
const SALE_UNIT = { id: "se-vende-por", name: "Se vende por" };

const isSaleUnit = ({ id }: ProductAttribute) => id === SALE_UNIT.id;

export function addSaleUnit(product: InventoryProduct, attributes: readonly ProductAttribute[]): ProductAttribute[] {
  if (!isWeightPricedProduct(product)) return [...attributes];
  const unit = { ...SALE_UNIT, value: getWeightUnit(product.weightPricingUnit).label };
  return [unit, ...attributes.filter((attribute) => !isSaleUnit(attribute))];
}

/** Reads the unit, and returns it apart from the attributes that the store has written. */
export function readSaleUnit(published: ProductAttribute[]) {
  const said = published.find(isSaleUnit)?.value;
  const unit = weightPricingUnits.find(({ label }) => label === said);
  return unit
    ? { weightUnit: unit.id, attributes: published.filter((attribute) => !isSaleUnit(attribute)) }
    : { weightUnit: undefined, attributes: published };
}

import type { InventoryProduct, ProductVariant } from "./productRecord";

/** What a unit sells for and costs: a variant without amounts of its own has its product's. */
export function getVariantAmount(
  name: "price" | "cost",
  product: Pick<InventoryProduct, "price" | "cost">,
  variant: ProductVariant | undefined,
): number {
  const own = variant?.hasDifferentCost === false || variant?.[name] === "" ? undefined : variant?.[name];
  return Number(own ?? product[name]) || 0;
}

/** Whether the variant's cost differs from its product's. Older records don't say it. */
export const hasOwnCost = ({ hasDifferentCost, cost }: ProductVariant): boolean => hasDifferentCost ?? Boolean(cost);

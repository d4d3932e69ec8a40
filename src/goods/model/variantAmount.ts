import { readAmount } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import type { InventoryProduct, ProductVariant } from "./productRecord";

interface PricedVariant extends ProductVariant {
  /** The same as `hasDifferentCost`, in published catalogs and in older records. */
  hasOwnPrice?: boolean;
  priceOverride?: boolean;
}

type AmountName = "price" | "cost";

/** What a unit sells for and costs: a variant without amounts of its own has its product's. */
export const getVariantAmount = (
  name: AmountName,
  product: Pick<InventoryProduct, AmountName>,
  variant: ProductVariant | undefined,
): number => (variant && readOwnAmount(name, variant)) ?? (Number(product[name]) || 0);

/** The variant's own amount. Undefined where its product's applies. A 0 is its own only where somebody said so. */
export function readOwnAmount(name: AmountName, variant: PricedVariant): number | undefined {
  const { hasDifferentCost, [name]: typed } = variant;
  const amount = toText(typed) === "" || hasDifferentCost === false ? undefined : readAmount(typed);
  return amount || saysOwnAmounts(variant) ? amount : undefined;
}

/** Whether the variant's record says that its amounts are its own. */
export const saysOwnAmounts = ({ hasDifferentCost, hasOwnPrice, priceOverride }: PricedVariant): boolean =>
  [hasDifferentCost, hasOwnPrice, priceOverride].includes(true);

/** Whether the variant's cost differs from its product's. Older records don't say it. */
export const hasOwnCost = ({ hasDifferentCost, cost }: ProductVariant): boolean => hasDifferentCost ?? Boolean(cost);

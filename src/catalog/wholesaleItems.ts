import { toAmount } from "../core/rules/recordAmounts";
import { asArray } from "../core/rules/text";
import type { InventoryProduct, ProductVariant } from "../goods/model/productRecord";
import { type CatalogWholesaleSettings, WHOLESALE_PRICING_MODES } from "../goods/model/wholesaleSettings";
import { roundUnitPrice } from "../goods/stock/productWeightPricing";
import { readSaleUnit } from "./snapshot/saleUnit";

interface WholesaleProduct
  extends Pick<InventoryProduct, "price" | "variants" | "attributes" | "wholesaleEnabled" | "wholesalePrice"> {
  /** The unit of weight. It is only set on buyers' pages. Elsewhere, the attributes contain it. */
  weightUnit?: string;
}

/** A product in the wholesale catalog. All of its prices are wholesale prices. */
type WholesaleCatalogItem<Product> = Product & { wholesaleCatalogItem: true };

/** Returns the products of the wholesale catalog, with their wholesale prices. */
export function buildWholesaleCatalogItems<Product extends WholesaleProduct>(
  products: readonly Product[],
  settings: CatalogWholesaleSettings,
): WholesaleCatalogItem<Product>[] {
  return products.flatMap((product) => buildWholesaleCatalogItem(product, settings) ?? []);
}

/**
 * Returns null for a product that isn't sold wholesale. That includes those without a price, so that nothing is given
 * away for free.
 */
function buildWholesaleCatalogItem<Product extends WholesaleProduct>(
  product: Product,
  settings: CatalogWholesaleSettings,
): WholesaleCatalogItem<Product> | null {
  const price = product.wholesaleEnabled === true ? getWholesaleProductPrice(product, settings) : 0;
  if (price === 0) return null;
  const variants = asArray(product.variants).map((variant) => ({
    ...variant,
    price: getWholesaleVariantPrice(variant, product, settings),
    hasOwnPrice: true,
    hasDifferentCost: true,
  }));
  return { ...product, price, variants, wholesaleCatalogItem: true };
}

function getWholesaleProductPrice(product: WholesaleProduct, settings: CatalogWholesaleSettings): number {
  const round = (price: unknown) => roundUnitPrice(toAmount(price), getSaleUnit(product));
  if (settings.pricingMode === WHOLESALE_PRICING_MODES.PER_PRODUCT) return round(product.wholesalePrice);
  const firstPriced = asArray(product.variants).find(({ price }) => toAmount(price) > 0);
  return round(takeOff(round(product.price) || round(firstPriced?.price), settings));
}

function getWholesaleVariantPrice(
  variant: ProductVariant,
  product: WholesaleProduct,
  settings: CatalogWholesaleSettings,
): number {
  if (settings.pricingMode === WHOLESALE_PRICING_MODES.PER_PRODUCT) return getWholesaleProductPrice(product, settings);
  return roundUnitPrice(takeOff(toAmount(variant.price) || toAmount(product.price), settings), getSaleUnit(product));
}

const takeOff = (price: number, { discountPercent }: CatalogWholesaleSettings) =>
  (price * (100 - discountPercent)) / 100;

const getSaleUnit = ({ weightUnit, attributes }: WholesaleProduct) =>
  weightUnit ?? readSaleUnit(asArray(attributes)).weightUnit;

/** Counts the units in the cart. Each line counts as at least one. */
export function countCartUnits(lines: readonly { quantity?: number }[]): number {
  return lines.reduce((sum, { quantity }) => sum + Math.max(1, Math.floor(toAmount(quantity))), 0);
}

/** Returns whether the purchase is large enough to be paid online. Smaller ones are settled with the store. */
export function isWholesaleOnlinePaymentAllowed(
  lines: readonly { quantity?: number }[],
  { enabled, onlinePaymentsEnabled, minimumQuantity }: CatalogWholesaleSettings,
): boolean {
  return enabled && onlinePaymentsEnabled && countCartUnits(lines) >= minimumQuantity;
}

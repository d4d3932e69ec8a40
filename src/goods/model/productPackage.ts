import type { InventoryProduct, ProductVariant, ShippingPackage } from "./productRecord";
import { isPublicProduct } from "./publicProduct";
import { getSelectableVariants } from "./selectableVariants";

/** The parcel of one unit: the variant's own where it has one, else the product's. All 0 without a package. */
export function normalizeProductShippingPackage(
  product: InventoryProduct,
  variant?: ProductVariant,
): Required<ShippingPackage> {
  const source = variant?.shippingPackageEnabled === true ? variant : product;
  const shippingPackageEnabled = source.shippingPackageEnabled === true;
  const measure = (value: unknown) => (shippingPackageEnabled && Number(value) > 0 ? Number(value) : 0);
  return {
    shippingPackageEnabled,
    shippingWeightKg: measure(source.shippingWeightKg),
    shippingLengthCm: measure(source.shippingLengthCm),
    shippingWidthCm: measure(source.shippingWidthCm),
    shippingHeightCm: measure(source.shippingHeightCm),
  };
}

/**
 * Products without measures that buyers see: a carrier prices them as if they weighed nothing. One variant without
 * measures is enough.
 */
export function listUnmeasuredProducts<Product extends InventoryProduct>(products: readonly Product[]): Product[] {
  return products.filter((product) => {
    const variants = getSelectableVariants(product);
    const sold = variants.length > 0 ? variants : [undefined];
    return isPublicProduct(product) && sold.some((variant) => !isMeasured(product, variant));
  });
}

const isMeasured = (product: InventoryProduct, variant?: ProductVariant) =>
  Object.values(normalizeProductShippingPackage(product, variant)).every(Boolean);

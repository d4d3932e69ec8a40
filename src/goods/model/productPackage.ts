import type { InventoryProduct, ProductVariant, ShippingPackage } from "./productRecord";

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

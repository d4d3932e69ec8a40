import { expect, test } from "vitest";
import { listUnmeasuredProducts } from "./productPackage";
import type { InventoryProduct } from "./productRecord";

const measures = { shippingWeightKg: 25, shippingLengthCm: 60, shippingWidthCm: 40, shippingHeightCm: 15 };
const measured = { shippingPackageEnabled: true, ...measures };
const [large, small] = [
  { id: "l", name: "Grande", ...measured },
  { id: "s", name: "Pequeña" },
];

test.each<{ what: string; product: Partial<InventoryProduct>; isListed: boolean }>([
  { what: "without measures", product: {}, isListed: true },
  { what: "with all of them", product: measured, isListed: false },
  { what: "with all but one", product: { ...measured, shippingHeightCm: 0 }, isListed: true },
  { what: "whose measures are switched off", product: measures, isListed: true },
  { what: "with a variant that has none", product: { variants: [large, small] }, isListed: true },
  { what: "with a variant that goes by the product's", product: { ...measured, variants: [small] }, isListed: false },
  { what: "that buyers don't see", product: { hidden: true }, isListed: false },
])("a product $what is missed by carriers: $isListed", ({ product, isListed }) => {
  expect(listUnmeasuredProducts([{ id: "sugar", name: "Azúcar", ...product }])).toHaveLength(isListed ? 1 : 0);
});

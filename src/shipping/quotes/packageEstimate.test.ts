/*
 * Checks how the measures of an order's items become one parcel, including the lower limits, the
 * rounding and the items that give no usable measures. Each row lists just the fields it is about,
 * and a row without a parcel expects no estimate.
 */
import { expect, test } from "vitest";
import { estimatePackageFromItems } from "./packageEstimate";

function line(quantity: number, weight: number, [length, width, height]: [number, number, number]) {
  return {
    quantity,
    shippingPackageEnabled: true,
    shippingWeightKg: weight,
    shippingLengthCm: length,
    shippingWidthCm: width,
    shippingHeightCm: height,
  };
}
const nested = { peso: 1, largo: 20, ancho: 20, alto: 20 };

// In the first row the volume is 2 × 1,500 + 2,400 = 5,400, which over a base of 30 by 15 gives
// the height of 12; adding up the heights would give 18. Weights go up to the next hundredth, yet
// 1.1 + 2.2 must stay 3.3 despite its floating-point excess.
test.each([
  {
    name: "piled up on the largest",
    items: [line(2, 0.4, [20, 15, 5]), line(1, 1.2, [30, 10, 8])],
    parcel: { peso: 2, largo: 30, ancho: 15, alto: 12, configuredItems: 3, missingItems: 0 },
  },
  {
    name: "without what has no measures",
    items: [{ quantity: 3 }, line(1, 1.231, [20, 20, 20])],
    parcel: { peso: 1.24, alto: 20, configuredItems: 1, missingItems: 3 },
  },
  { name: "never too small", items: [line(1, 0.2, [5, 5, 5])], parcel: { peso: 1, largo: 10, ancho: 10, alto: 10 } },
  { name: "exact sums", items: [line(1, 1.1, [10, 10, 10]), line(1, 2.2, [10, 10, 10])], parcel: { peso: 3.3 } },
  { name: "switched on", items: [{ shippingPackage: { ...nested, enabled: true } }], parcel: { largo: 20 } },
  { name: "not switched on", items: [{ shippingPackage: nested }], parcel: undefined },
  {
    name: "weighing nothing",
    items: [{ shippingWeightKg: 0, package: { ...nested, weightKg: 2 } }],
    parcel: undefined,
  },
])("$name", ({ items, parcel }) => {
  const estimate = estimatePackageFromItems(items);
  if (parcel) expect(estimate).toMatchObject(parcel);
  else expect(estimate).toBeUndefined();
});

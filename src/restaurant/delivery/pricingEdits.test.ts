/*
 * Checks the texts that warn about delivery bands which the coverage limit or another band makes
 * useless, and the values a new band starts with. The pricing goes through
 * getEditedDeliveryPricing first, so the texts are tested on the shape that function returns.
 */
import { expect, test } from "vitest";
import { getEditedDeliveryPricing } from "../settings/deliveryPricing";
import { createDeliveryBand, describeUnpricedDistance, describeUnusedBand } from "./pricingEdits";

// In the second row the band up to 8 already reaches the limit, so the one up to 10 serves nobody.
// In the third, 10 still serves the guests between 5 and 7.5 km.
test.each([
  { upTo: [2, 5, 8], maxRadiusKm: 8, says: ["", "", ""] },
  { upTo: [2, 8, 10], maxRadiusKm: 8, says: ["", "", "No se aplica: la cobertura máxima es de 8 km."] },
  { upTo: [10, 5], maxRadiusKm: 7.5, says: ["Se aplica en parte: la cobertura máxima es de 7,5 km.", ""] },
  { upTo: [5, 5], maxRadiusKm: 5, says: ["", "No se aplica: otra franja llega hasta ahí."] },
])("bands up to $upTo km and a limit of $maxRadiusKm", ({ upTo, maxRadiusKm, says }) => {
  const pricing = getEditedDeliveryPricing({ maxRadiusKm, bands: upTo.map((upToKm) => ({ upToKm })) });
  expect(pricing.bands.map((_, index) => describeUnusedBand(pricing, index))).toEqual(says);
});

test("a limit beyond the last band brings nothing farther", () => {
  const pricing = getEditedDeliveryPricing({ maxRadiusKm: 12 });
  expect(describeUnpricedDistance(pricing)).toBe("Las franjas llegan hasta 8 km: más lejos no hay domicilio.");
});

// The ids 1 and 3 are taken, which leaves 2. Two kilometres past 99 would be 101, so the distance
// stops at 100.
test("a new band takes the first free id, and lies no farther than possible", () => {
  const bands = [
    { id: "band-1", upToKm: 5, fee: 4_000 },
    { id: "band-3", upToKm: 99, fee: 9_000 },
  ];
  expect(createDeliveryBand(bands)).toEqual({ id: expect.stringMatching(/^band-2-/), upToKm: 100, fee: 9_000 });
});

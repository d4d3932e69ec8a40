/*
 * Checks the Spanish texts on a product's card: `describeProduct` gets a product and its available
 * units, `describeCodes` the product alone.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "./productRecord";
import { describeCodes, describeProduct } from "./productTexts";

const cheese = { weightPricingEnabled: true, weightPricingUnit: "lb500", price: 9_000 };

// Units below zero are shown as 0, and at 0 only a product made to order stays available.
// `restaurantSoldOut` outranks both: that row is sold out despite its 4 units.
test.each<{ is: string; product: Partial<InventoryProduct>; units: number; says: object }>([
  { is: "in stock", product: {}, units: 3, says: { stock: "3", isSoldOut: false, availability: "3 porciones" } },
  { is: "gone", product: {}, units: 0, says: { stock: "0", isSoldOut: true, availability: "Agotado" } },
  { is: "made to order", product: { madeToOrder: true }, units: -2, says: { stock: "0", availability: "Disponible" } },
  {
    is: "taken off the menu",
    product: { madeToOrder: true, restaurantSoldOut: true },
    units: 4,
    says: { isSoldOut: true, availability: "Agotado" },
  },
  {
    is: "weighed",
    product: cheese,
    units: 2.5,
    says: { priceUnit: " / lb", stock: "2,5 lb", availability: "2,5 lb disponibles" },
  },
])("a product that is $is says so", ({ product, units, says }) => {
  expect(describeProduct({ id: "1", name: "Queso", ...product }, units)).toMatchObject(says);
});

test("a product shows its code, or how many it has", () => {
  const product = { id: "1", name: "Queso", barcode: "770" };
  expect(describeCodes(product)).toBe("770");
  // The inactive "b" isn't counted, but "a" is, even with no units. One counted code is enough to
  // replace "770".
  const barcodes = [
    { code: "a", quantity: 0 },
    { code: "b", quantity: 1, active: false },
  ];
  expect(describeCodes({ ...product, barcodes })).toBe("1 códigos");
});

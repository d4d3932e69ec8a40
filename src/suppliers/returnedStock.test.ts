/*
 * Checks returnGoods by letting goods come in and then taking them back, with a change to the
 * product in between. The first table covers lots, replaced costs and units that are gone. The
 * second covers variants and components that were deleted after the purchase. In both, undefined
 * means that the return is refused.
 */
import { expect, test } from "vitest";
import type { InventoryProduct, ProductVariant } from "../goods/model/productRecord";
import { noteArrival, receivePurchase } from "./purchasedStock";
import { normalizeSupplierPurchase } from "./purchases";
import { returnGoods } from "./returnedStock";

const tea: InventoryProduct = { id: "tea", name: "Té", stock: 6, cost: 500, price: 900 };

/** Ten come in. Returns how many units go when the purchase is taken back, and what else changes then. */
function takeBack(
  before: InventoryProduct,
  unitCost: number,
  change: (after: InventoryProduct) => object = () => ({}),
) {
  const items = [{ productId: "tea", quantity: 10, unitCost }];
  const purchase = normalizeSupplierPurchase({ id: "p", createdAt: "2026-03-05T09:00:00.000Z", items });
  const after = receivePurchase(before, purchase);
  // The arrival is noted from the product as it was before the goods came, since the cost that was
  // replaced can't be read from it afterwards.
  const arrived = { ...purchase, items: noteArrival(purchase, [before]) };
  const returned = returnGoods({ ...after, ...change(after) }, arrived);
  return returned && { units: returned.deltas[0]?.stockDelta, ...returned.patch };
}

// The tea starts with 6 units, so 16 are there after the purchase. A stock of 9 is therefore too
// small for the 10 to go. With 7 of the 16 under codes of their own, only 9 are left without one,
// which is refused too. A cost of 600 differs from the 5,000 paid, so it counts as corrected and
// stays.
test.each<[string, ReturnType<typeof takeBack>, ReturnType<typeof takeBack>]>([
  ["units of the same cost", takeBack(tea, 500), { units: -10 }],
  ["a lot of their own", takeBack(tea, 5_000), { units: -10, stockLots: [] }],
  ["a cost that nothing was left of", takeBack({ ...tea, stock: 0 }, 5_000), { units: -10, cost: 500 }],
  ["a cost that was corrected since", takeBack({ ...tea, stock: 0 }, 5_000, () => ({ cost: 600 })), { units: -10 }],
  ["a cost that others have too", takeBack({ ...tea, stock: 0 }, 5_000, () => ({ stock: 20 })), { units: -10 }],
  ["a cost where none was noted", takeBack({ ...tea, cost: 0 }, 5_000), { units: -10, cost: 0 }],
  ["a lot that was begun", takeBack(tea, 5_000, () => ({ stock: 9 })), undefined],
  ["a lot that somebody has deleted", takeBack(tea, 5_000, () => ({ stock: 16, stockLots: [] })), undefined],
  ["fewer units than came", takeBack(tea, 500, () => ({ stock: 9 })), undefined],
  ["units with codes of their own", takeBack(tea, 500, () => ({ barcodes: [{ code: "7", quantity: 7 }] })), undefined],
])("a purchase is taken back, or refused: %s", (_, returned, expected) => {
  expect(returned).toEqual(expected);
});

const shirt = (variants: ProductVariant[]): InventoryProduct => ({ id: "goods", name: "Camiseta", stock: 8, variants });
const kitchen: InventoryProduct = {
  id: "goods",
  name: "Cocina",
  stock: 8,
  inventoryItemType: "component_group",
  componentItems: [{ id: "m", name: "Maíz", stock: 8 }],
};

// Each purchase has 3 units for "s" and 3 for "m", but no product here has an "s". Where "m" still
// holds 8, only its 3 units go, hence -3 and not -6.
test.each<[string, InventoryProduct, "variantId" | "componentId", number | undefined]>([
  ["a size", shirt([{ id: "m", name: "M", stock: 8 }]), "variantId", -3],
  ["an ingredient", kitchen, "componentId", -3],
  ["all sizes, whose units may be the product's own now", shirt([]), "variantId", undefined],
  ["no size, but there are too few", shirt([{ id: "m", name: "M", stock: 2 }]), "variantId", undefined],
])("a purchase is taken back without the units of what was deleted since: %s", (_, product, part, units) => {
  const items = ["s", "m"].map((id) => ({ productId: "goods", [part]: id, quantity: 3, unitCost: 500 }));
  expect(returnGoods(product, { id: "p", items })?.deltas[0]?.stockDelta).toBe(units);
});

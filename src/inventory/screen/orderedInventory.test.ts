/*
 * Checks that the order of the inventory is right after a change, not just when it is sorted from
 * nothing. The module under test remembers its last result, so each case first orders the original
 * inventory and then a changed one, which may reuse the remembered places.
 */
import { expect, test } from "vitest";
import type { InventorySortMode } from "../../goods/model/inventorySort";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { orderInventory } from "./orderedInventory";

const flour = { id: "flour", name: "Harina", stock: 12 };
const kitchen: InventoryProduct = { id: "kitchen", name: "Cocina", componentGroup: true, componentItems: [flour] };
/**
 * Twelve units of flour at two apiece allow six arepas. By stock, the order is therefore juice
 * with 4, arepa with 6 and soup with 9.
 */
const arepa: InventoryProduct = {
  id: "arepa",
  name: "Arepa",
  createdAt: "2026-01-04",
  componentStockEnabled: true,
  componentGroupId: "kitchen",
  componentRequirements: [{ componentId: "flour", quantity: 2 }],
};
const juice: InventoryProduct = { id: "juice", name: "Jugo", stock: 4, createdAt: "2026-01-03" };
const soup: InventoryProduct = { id: "soup", name: "Sopa", stock: 9, createdAt: "2026-01-02" };
const inventory = [kitchen, arepa, juice, soup];

interface Case {
  sortMode: InventorySortMode;
  change: string;
  changed: InventoryProduct[];
  order: string[];
}

// Juice with 7 units moves behind the arepa's 6. Flour at 40 allows 20 arepas, which puts them
// last although their own record is unchanged. A hidden arepa goes last although it is the newest.
test.each<Case>([
  {
    sortMode: "low_stock",
    change: "units that came in",
    changed: [kitchen, arepa, { ...juice, stock: 7 }, soup],
    order: ["arepa", "juice", "soup"],
  },
  {
    sortMode: "low_stock",
    change: "a supply that its dishes need",
    changed: [{ ...kitchen, componentItems: [{ ...flour, stock: 40 }] }, arepa, juice, soup],
    order: ["juice", "soup", "arepa"],
  },
  {
    sortMode: "created_recent",
    change: "a product hidden from a channel",
    changed: [kitchen, { ...arepa, hiddenCatalogChannels: ["whatsapp"] }, juice, soup],
    order: ["juice", "soup", "arepa"],
  },
  {
    sortMode: "best_selling",
    change: "one product in place of two",
    changed: [{ ...soup, id: "broth" }, kitchen, arepa],
    order: ["arepa", "broth"],
  },
])("$change: $sortMode is $order", ({ sortMode, changed, order }) => {
  // Fills the remembered order. Without this call, the next one might have nothing to start from.
  orderInventory(inventory, [], sortMode);
  expect(orderInventory(changed, [], sortMode).map(({ id }) => id)).toEqual(order);
});

test("a dish that the menu has a recipe for is as scarce as its ingredients", () => {
  // Six units of flour per soup allow two soups, fewer than the 4 juices, whatever the soup's own
  // stock of 9 says.
  const recipe = { enabled: true, ingredients: [{ groupId: "kitchen", componentId: "flour", quantity: 6 }] };
  const menu = { productGastronomyProfiles: [{ productId: "soup", recipe }] };
  const order = (restaurant?: unknown) => orderInventory(inventory, [], "low_stock", restaurant).map(({ id }) => id);
  expect([order(), order(menu)]).toEqual([
    ["juice", "arepa", "soup"],
    ["soup", "juice", "arepa"],
  ]);
});

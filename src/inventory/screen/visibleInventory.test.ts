/*
 * Checks which products the inventory list shows and in which order, for combinations of sorting,
 * search and category. The first test runs one fixed inventory through several choices, and the
 * second changes the inventory between two calls.
 */
import { expect, test } from "vitest";
import type { InventorySortMode } from "../../goods/model/inventorySort";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildVisibleInventoryList } from "./visibleInventory";

const shirt: InventoryProduct = { id: "shirt", name: "Camisa", categoryId: "ropa", createdAt: "2026-01-03" };
/**
 * The spaces around the id are trimmed before the comparison, so the hat still belongs to "ropa".
 */
const hat: InventoryProduct = { id: "hat", name: "Gorra", categoryId: " ropa ", createdAt: "2026-01-01" };
const hidden: InventoryProduct = { id: "hidden", name: "Camiseta", createdAt: "2026-01-04", hiddenFromCatalog: true };
/**
 * It has the name of the category but no id, so filtering by "ropa" leaves it out.
 */
const named: InventoryProduct = { id: "named", name: "Bufanda", categoryName: "Ropa", createdAt: "2026-01-02" };
/**
 * A component group is expected in no list, though its name also matches the search for "cami".
 */
const parts: InventoryProduct = { id: "parts", name: "Camisas sin coser", inventoryItemType: "component_group" };
const inventory = [parts, hat, hidden, shirt, named];
const sales = [{ items: [{ productId: "hidden", quantity: 3 }] }];

interface Case {
  sortMode?: InventorySortMode;
  searchTerm?: string;
  categoryId?: string;
  shown: string[];
}

// By creation, "hidden" would come first with January 4, but it goes last because it is hidden
// from the catalog. Its three sold units put it first under best_selling.
test.each<Case>([
  { shown: ["shirt", "named", "hat", "hidden"] },
  { sortMode: "best_selling", shown: ["hidden", "shirt", "named", "hat"] },
  { categoryId: "ropa", shown: ["shirt", "hat"] },
  { searchTerm: "cami", shown: ["shirt", "hidden"] },
  { searchTerm: "cami", categoryId: "ropa", shown: ["shirt"] },
])("shows $shown for $sortMode, $searchTerm in $categoryId", ({ shown, ...choice }) => {
  const list = { inventory, sales, sortMode: "created_recent", searchTerm: "", categoryId: "", ...choice } as const;
  expect(buildVisibleInventoryList(list).map(({ id }) => id)).toEqual(shown);
});

test("a changed product moves to its new place, a new one comes in and a deleted one goes", () => {
  const list = { sales, sortMode: "updated_recent", searchTerm: "", categoryId: "" } as const;
  // Both calls differ only in their inventory, so an order kept from the first must not show in
  // the second.
  const idsOf = (inventory: InventoryProduct[]) =>
    buildVisibleInventoryList({ ...list, inventory }).map(({ id }) => id);
  expect(idsOf([hat, shirt, named])).toEqual(["shirt", "named", "hat"]);
  const cap = { ...shirt, id: "cap", createdAt: "2026-01-02T12:00:00Z" };
  // The hat rises from last to first through its update in February. The cap, created at noon on
  // January 2, follows the shirt of January 3, and "named" is gone.
  expect(idsOf([{ ...hat, updatedAt: "2026-02-01" }, shirt, cap])).toEqual(["hat", "shirt", "cap"]);
});

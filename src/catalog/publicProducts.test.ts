/*
 * Checks which products buyers see, in which order, and how attributes are read from differently
 * shaped records. Products are built from a minimal record plus the fields that matter, so a
 * result depends on those fields alone. Both sort functions get the same input, which shows where
 * they differ.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../goods/model/productRecord";
import {
  getProductAttributes,
  getPublicVisibleProducts,
  sortProductsByCatalogOrder,
  sortProductsByManualOrder,
} from "./publicProducts";

const product = (fields: Partial<InventoryProduct>): InventoryProduct => ({ id: "p1", name: "Pan", ...fields });

// Hiding a product in another channel doesn't hide it here. Each of the other rows sets a single
// field, which must be enough by itself to hide the product.
test.each<Partial<InventoryProduct> & { isSeen: boolean }>([
  { isSeen: true },
  { hiddenCatalogChannels: ["whatsapp"], isSeen: true },
  { hiddenCatalogChannels: ["quorvi"], isSeen: false },
  { hiddenFromCatalog: true, isSeen: false },
  { inventoryItemType: "component_group", isSeen: false },
  { componentGroup: true, isSeen: false },
  { hidden: true, isSeen: false },
  { active: false, isSeen: false },
  { published: false, isSeen: false },
])("a product with %j", ({ isSeen, ...fields }) => {
  expect(getPublicVisibleProducts([product(fields)])).toHaveLength(isSeen ? 1 : 0);
});

test("the store's own order comes first, then the place in the category", () => {
  const products = [
    product({ id: "z" }),
    product({ id: "a" }),
    product({ id: "third", orderInCategory: 3 }),
    product({ id: "second", orderInCategory: 2 }),
    product({ id: "last" }),
    product({ id: "first" }),
  ];
  // Trimming, dropping the repeated key and the empty one leaves first at 0 and last at 1. All
  // other products share place 2 and are then compared by orderInCategory.
  const order = ["first", " last ", "first", ""];
  const listIds = (sorted: InventoryProduct[]) => sorted.map(({ id }) => id);
  // Neither z nor a has any place, so they tie. The manual order keeps them as they came, z before
  // a; the catalog order sorted by key beforehand, so a leads.
  expect(listIds(sortProductsByManualOrder(products, order))).toEqual(["first", "last", "second", "third", "z", "a"]);
  expect(listIds(sortProductsByCatalogOrder(products, order))).toEqual(["first", "last", "second", "third", "a", "z"]);
});

test("attributes are read under the names that older records have", () => {
  const specifications = [
    { label: "Tela", displayValue: "Algodón" },
    { key: "tela", value: "Lino" },
    { name: "★", id: "Mi Estrella", value: "Sí" },
    { name: "Color" },
  ];
  // Tela and tela give the same id, and the first entry wins. The star yields no id of its own, so
  // that one comes from the record's id. Color has no value and is left out.
  expect(getProductAttributes({ specifications })).toEqual([
    { id: "tela", name: "Tela", value: "Algodón" },
    { id: "mi-estrella", name: "★", value: "Sí" },
  ]);
});

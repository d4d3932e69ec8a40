/*
 * Reads the same products under two names of one category, and checks the shown names and which
 * objects come back unchanged.
 */
import { expect, test } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { createCatalogCategory } from "../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getStoreProducts } from "./storeProducts";

test("products show the name that their category has now, and nothing is drawn anew without need", () => {
  const dairy = { ...createCatalogCategory("Quesos"), id: "dairy" };
  const products = ["Cuajada", "Pan", "Leche"].map((name) => ({ id: name, storeId: "s1", name })) as InventoryProduct[];
  const [curd, bread, milk] = products as [InventoryProduct, InventoryProduct, InventoryProduct];
  Object.assign(curd, { categoryId: "dairy", categoryName: "Quesos" });
  // It was taken out of the category.
  Object.assign(milk, { categoryId: "dairy", categoryName: "" });
  const read = (name: string) => {
    const store: StoreRecord = { id: "s1", catalogCategories: [{ ...dairy, name }] };
    return getStoreProducts({ inventory: products, stores: [store] }, "s1");
  };
  expect(read("Quesos")).toEqual(products);
  const renamed = read("Lácteos");
  // Curd takes the new name, bread has no category, and milk's empty name keeps its category id
  // from bringing one back.
  expect(renamed.map(({ categoryName }) => categoryName)).toEqual(["Lácteos", undefined, ""]);
  expect(renamed[1]).toBe(bread);
  // Each read passes a new categories array, so the rows are worked out again. Since every row is
  // the same object as before, the earlier array is returned.
  expect(read("Lácteos")).toBe(renamed);
});

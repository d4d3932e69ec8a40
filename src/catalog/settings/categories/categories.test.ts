/*
 * Checks the rules behind category edits, automatic covers and the product order by calling plain
 * functions, without rendering. Edited categories pass through `normalizeCatalogCategories` again,
 * so the expected names are those that survive storing. The last test chains reading the settings
 * with listing the products, as stored keys may need tidying first.
 */
import { expect, test } from "vitest";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { type CatalogCategory, normalizeCatalogCategories } from "../../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { listOrderedProducts } from "./CatalogProductOrderList";
import { collectCategoryCoverImages, groupPhotosByCategory } from "./categoryCovers";
import { addCategory, moveCategory, removeCategory, updateCategory } from "./categoryEdits";
import { productOrderSettings } from "./productOrderSettings";

/**
 * Comparing names alone keeps generated ids and times out of the expectations.
 */
const listNames = (categories: readonly CatalogCategory[]) => categories.map(({ name }) => name);

test("what is done with the categories holds once they are stored and read again", () => {
  const categories = normalizeCatalogCategories(["Pan", "Leche", "Café"]);
  const [bread, milk, coffee] = categories.map(({ id }) => id);
  const save = (edited: CatalogCategory[]) => listNames(normalizeCatalogCategories(edited));

  expect(save(moveCategory(categories, String(coffee), String(bread)))).toEqual(["Café", "Pan", "Leche"]);
  // `toBe` demands the same array, not an equal one: a move with an unknown id must leave the list
  // untouched.
  expect(moveCategory(categories, "unknown", String(bread))).toBe(categories);
  const without = removeCategory(categories, String(milk));
  // Removing the middle one of three would leave orders 0 and 2, so the rest are numbered anew.
  expect(without.map(({ order }) => order)).toEqual([0, 1]);

  // The renamed category keeps "Categoria 1" in buyers' links, so that name isn't free.
  const withThird = addCategory(without);
  // The patch changes the name but not the slug, which is what `addCategory` checks for free
  // names.
  const renamed = updateCategory(withThird, String(withThird.at(-1)?.id), { name: "Quesos" });
  expect(save(addCategory(renamed))).toEqual(["Pan", "Café", "Quesos", "Categoria 2"]);
  // Three categories remain, and the slugs for numbers 1 and 2 are still taken, so the next one
  // gets 3.
  const again = removeCategory(addCategory(renamed), String(bread));
  expect(save(addCategory(again))).toEqual(["Café", "Quesos", "Categoria 2", "Categoria 3"]);
});

test("a category's cover is made of its products' first photos, however they name it", () => {
  // The image serves as the id too. The cast admits `categories`, which isn't part of the product
  // type.
  const product = (image: string, names: object) => ({ id: image, image, ...names }) as unknown as InventoryProduct;
  const photos = groupPhotosByCategory([
    product("a", { categoryId: "cafe" }),
    product("b", { categoryName: "CAFE" }),
    product("other", { category: "Pan" }),
    product("a", { category: "Café" }),
    product("c", { categories: ["Pan", "café"] }),
    product("", { categoryId: "cafe" }),
    ...["d", "e"].map((photo) => product(photo, { categoryId: "cafe" })),
  ]);
  const [coffee, tea] = normalizeCatalogCategories(["Café", "Té"]);
  // In inventory order the matches are a, b, a, c, d, e. The second "a" is dropped as a repeat,
  // and "e" falls to the limit of four.
  expect(coffee && collectCategoryCoverImages(photos, coffee)).toEqual(["a", "b", "c", "d"]);
  expect(tea && collectCategoryCoverImages(photos, tea)).toEqual([]);
});

test("products stand as buyers see them, without those that they don't see", () => {
  const products = [
    { id: "new", name: "Nuevo" },
    { id: "hidden", name: "Oculto", hidden: true },
    { id: "nameless", name: " " },
    { id: "third", name: "Tercero", orderInCategory: 1 },
    { id: "second", name: "Segundo" },
    { id: "first", name: "Primero" },
  ] as InventoryProduct[];
  // The order is found under `settings`, as the record has none at its top level. It contains a
  // deleted product, a padded key, a repeat and an empty key.
  const { catalogProductOrder } = productOrderSettings.read({
    id: "S1",
    settings: { catalogProductOrder: ["first", "deleted", " second ", "first", ""] },
  } as StoreRecord);
  // The two listed products come first. Of the unlisted ones, "third" precedes "new" because it
  // has an `orderInCategory`.
  expect([...listOrderedProducts(products, catalogProductOrder).keys()]).toEqual(["first", "second", "third", "new"]);
});

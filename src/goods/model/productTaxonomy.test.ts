/*
 * Checks that subcategories and attributes are merged by id, not by spelling, and that the first
 * spelling is kept.
 */
import { expect, test } from "vitest";
import { listAttributeFacets, listCategorySubcategories, normalizeProductAttributes } from "./productTaxonomy";

test("offers the subcategories of one category, each spelling once", () => {
  // " tech " matches after trimming, while " ¡! " has no letters or digits, hence no id, and is
  // dropped.
  const products = [
    { categoryId: "tech", subcategoryName: "Portátiles" },
    { categoryId: " tech ", subcategory: "portatiles" },
    { categoryId: "tech", subcategoryName: "Accesorios" },
    { categoryId: "tech", subcategoryName: " ¡! " },
    { categoryId: "ropa", subcategoryName: "Camisetas" },
  ];
  expect(listCategorySubcategories(products, "tech")).toEqual([
    { id: "accesorios", name: "Accesorios" },
    { id: "portatiles", name: "Portátiles" },
  ]);
});

test("keeps complete attributes, the first of each name", () => {
  // "márca" is dropped because its id is taken, "Peso" because its value is blank. "★" yields no
  // id, so its row's "d" serves.
  const rows = [
    { id: "a", name: " Marca\n", value: "Sol" },
    { id: "b", name: "márca", value: "Luna" },
    { id: "c", name: "Peso", value: " " },
    { id: "d", name: "★", value: "5" },
  ];
  const kept = normalizeProductAttributes(rows);
  expect(kept).toEqual([
    { id: "marca", name: "Marca", value: "Sol" },
    { id: "d", name: "★", value: "5" },
  ]);
  expect(listAttributeFacets([{ attributes: rows }, {}]).map(({ name }) => name)).toEqual(["★", "Marca"]);
});

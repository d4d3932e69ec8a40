/*
 * Checks how a store's category list is cleaned, ordered and searched, and how a new category is
 * made. The shared list mixes complete records with a duplicate, an inactive category, a bare text
 * and a name without letters, as the code must take whatever a store's record holds.
 */
import { expect, test } from "vitest";
import {
  createCatalogCategory,
  getCategoryNameById,
  getVisibleCatalogCategories,
  normalizeCatalogCategories,
  resolveProductCategoryId,
} from "./catalogCategories";

/**
 * The second entry differs from the first only in case and is dropped. One without an order takes
 * its position: sweets gets 2 and comes before drinks with 3.
 */
const stored = [
  { id: "drinks", name: "Bebidas", order: 3 },
  { id: "again", name: "bebidas" },
  { id: "sweets", name: "Postres" },
  { id: "first", name: "Entradas", order: 1, active: false },
  "Panadería",
  { id: "star", name: "★" },
];

test("a store's categories stand once each, in its order", () => {
  expect(normalizeCatalogCategories(stored).map(({ id }) => id)).toEqual([
    "first",
    "sweets",
    "drinks",
    "panaderia",
    "star",
  ]);
  expect(normalizeCatalogCategories("?")).toEqual([]);
  expect(getVisibleCatalogCategories(stored).map(({ name }) => name)).toEqual(["Postres", "Bebidas", "Panadería", "★"]);
  expect(getCategoryNameById("sweets", stored)).toBe("Postres");
  expect(getCategoryNameById("", stored)).toBe("");
});

test("a category named as a renamed one was before has a place of its own", () => {
  const bread = { id: "first", name: "Galletas", slug: "pan" };
  // All three claim the slug "pan", which the renamed first one keeps. For "Pan" the name gives
  // the same slug again, so its id is used; "Tortas" gets one from its name.
  const named = (...names: string[]) => names.map((name) => ({ id: `new-${name}`, name, slug: "pan" }));
  expect(normalizeCatalogCategories([bread, ...named("Pan", "Tortas")]).map(({ name, slug }) => [name, slug])).toEqual([
    ["Galletas", "pan"],
    ["Pan", "new-pan"],
    ["Tortas", "tortas"],
  ]);
});

// A known id beats the name. After a deleted one the name decides, whatever its case or accents,
// and no match gives an empty text.
test.each([
  { product: { categoryId: " drinks ", categoryName: "Postres" }, id: "drinks" },
  { product: { categoryId: "deleted", categoryName: "postres" }, id: "sweets" },
  { product: { categories: ["Panaderia"] }, id: "panaderia" },
  { product: { categoryId: "deleted", categoryName: "Otra" }, id: "" },
  { product: {}, id: "" },
])("$product belongs to '$id'", ({ product, id }) => {
  expect(resolveProductCategoryId(product, stored)).toBe(id);
});

// The ending is random, so only its form can be checked. A name without letters or digits still
// gets a readable id.
test.each([
  { given: "  Jugos\n naturales ", name: "Jugos naturales", id: /^jugos-naturales-[0-9a-z]{5}$/ },
  { given: "", name: "Nueva categoria", id: /^nueva-categoria-[0-9a-z]{5}$/ },
  { given: "★", name: "★", id: /^tienda-[0-9a-z]{5}$/ },
])("a new category '$given' is called $name", ({ given, name, id }) => {
  expect(createCatalogCategory(given)).toMatchObject({ name, id: expect.stringMatching(id), active: true, order: 0 });
});

test.each(["imageUrl", "coverImage", "image"])("a cover that the record keeps as its %s stays", (field) => {
  const cover = "https://quorvi.test/bebidas.webp";
  expect(normalizeCatalogCategories([{ name: "Bebidas", [field]: cover }])[0]?.imageUrl).toBe(cover);
});

test("of a cover that was sent, the store keeps what it needs to find it", () => {
  const imageAsset = {
    path: "storeMedia/a.webp",
    url: "javascript:alert(1)",
    size: -1,
    visibility: "all",
    owner: "ana",
  };
  // The address is neither a web page's nor a picture's and is emptied, the negative size becomes
  // 0, and the unknown visibility becomes public. A leftover owner field would fail the
  // comparison.
  expect(normalizeCatalogCategories([{ id: "drinks", name: "Bebidas", imageAsset }])[0]?.imageAsset).toEqual({
    path: "storeMedia/a.webp",
    url: "",
    contentType: "image/webp",
    size: 0,
    kind: "category",
    ownerId: "drinks",
    visibility: "public",
    uploadedAt: "",
  });
});

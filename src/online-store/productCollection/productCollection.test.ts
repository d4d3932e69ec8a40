/*
 * Runs filtering, counting, sorting, paging and the address functions on three small products,
 * without rendering anything. The products differ in stock, price, category and attributes, so
 * that each filter picks out a different part of them. The tests share this list and rely on its
 * order, because ids are compared in sequence. The address tests write a state into a query and
 * read it back, then try values that don't fit.
 */
import { describe, expect, test } from "vitest";
import type { StorefrontProduct } from "../../catalog/storefront/storefrontProps";
import { createProducts } from "../../catalog/storefront/testing/products";
import { paginateProductCollection, sortProductCollection } from "./arrangeCollection";
import {
  getProductCollectionAnchor,
  pickPendingCollectionValue,
  readProductCollectionUrlState,
  writeProductCollectionUrlState,
} from "./collectionAddress";
import { buildProductCollectionFacets } from "./collectionFacets";
import { noProductCollectionFilters, normalizeProductCollectionFilters } from "./collectionFilters";
import { filterProductCollection } from "./matchCollection";

/**
 * The lower-case id matches what the filters use as key, such as "talla" for "Talla".
 */
const attribute = (name: string, value: string) => ({ id: name.toLowerCase(), name, value });

/**
 * Gives a product of 60,000 a card price of 40,000, so that a test can tell which of the two
 * prices is used.
 */
const offer = { price: 40_000, regularPrice: 60_000, savings: 20_000, badge: "", percentage: 33 };

/**
 * The category is an id on one product and a differently written name on another, and both must be
 * found. The tags are split by ";" and "|", which gives three tags.
 */
const products = createProducts(
  {
    id: "camisa",
    name: "Camisa azul",
    price: 80_000,
    stock: 3,
    categoryId: "Ropa Mujer",
    subcategoryName: "Camisas",
    createdAt: "2026-03-01",
    attributes: [attribute("Talla", "M"), attribute("Marca", "Luna"), attribute("Etiquetas", "verano; playa|nuevo")],
  },
  {
    id: "falda",
    name: "Falda",
    price: 60_000,
    stock: 0,
    categoryName: "ropa mujer",
    createdAt: "2026-05-01",
    attributes: [attribute("Talla", "L")],
  },
  {
    id: "arbol",
    name: "Árbol de encargo",
    price: 60_000,
    stock: 0,
    madeToOrder: true,
  },
).map((product): StorefrontProduct => (product.madeToOrder ? { ...product, promotionPresentation: offer } : product));

/**
 * Keeps the order, so `toEqual` on the ids also checks the sequence.
 */
const listIds = (found: readonly StorefrontProduct[]) => found.map(({ id }) => id);

describe("buyers narrow a list down", () => {
  // In "40.000" the dot separates thousands. The limits 60000 and 80000 are themselves prices of
  // the products found, which shows that both ends are included. "abc" has no digit and sets no
  // limit.
  test.each([
    { asked: { categoryId: "Ropa Mujer" }, found: ["camisa", "falda"] },
    { asked: { searchTerm: "azul camisa" }, found: ["camisa"] },
    { asked: { filters: { availability: ["sold-out"] } }, found: ["falda"] },
    { asked: { filters: { availability: ["made-to-order"] } }, found: ["arbol"] },
    { asked: { filters: { attributeFilters: { talla: ["m", "l"] } } }, found: ["camisa", "falda"] },
    { asked: { filters: { brandIds: ["luna"] } }, found: ["camisa"] },
    { asked: { filters: { tagIds: ["playa"] } }, found: ["camisa"] },
    { asked: { filters: { offerOnly: true } }, found: ["arbol"] },
    // The price after the discount of a campaign counts, as on the card.
    { asked: { filters: { maximumPrice: "40.000" } }, found: ["arbol"] },
    { asked: { filters: { minimumPrice: "60000", maximumPrice: "80000" } }, found: ["camisa", "falda"] },
    { asked: { filters: { minimumPrice: "abc" } }, found: ["camisa", "falda", "arbol"] },
  ])("by $asked", ({ asked: { filters, ...query }, found }) => {
    // Fills in the filters that a case leaves out, since the matching code expects all fields.
    const list = filterProductCollection(products, { ...query, filters: normalizeProductCollectionFilters(filters) });
    expect(listIds(list)).toEqual(found);
  });

  test("and read how many each choice leaves", () => {
    // The árbol has no stock but counts as available and as made to order, so the three states add
    // up to 4 for 3 products. The sizes come back as "l" before "m", sorted by name and not in the
    // order of the products.
    expect(buildProductCollectionFacets(products)).toMatchObject({
      subcategories: [{ id: "camisas", count: 1 }],
      attributes: [{ id: "talla", values: [{ id: "l" }, { id: "m" }] }],
      brands: [{ id: "luna", name: "Luna", count: 1 }],
      tags: [{ id: "nuevo" }, { id: "playa" }, { id: "verano" }],
      price: { min: 40_000, max: 80_000 },
      availability: { available: 2, "sold-out": 1, "made-to-order": 1 },
      offerCount: 1,
    });
    expect(buildProductCollectionFacets(products, { categoryId: "Ropa Mujer" }).price.min).toBe(80_000);
  });
});

// By price, the árbol counts with its 40,000 after the discount and so comes before the falda. By
// name in descending order it comes last, because "Á" is compared as "A"; a plain comparison of
// characters would put it first.
test.each([
  { order: "newest", ids: ["falda", "camisa", "arbol"] },
  { order: "price-asc", ids: ["arbol", "falda", "camisa"] },
  { order: "price-desc", ids: ["camisa", "falda", "arbol"] },
  { order: "name-desc", ids: ["falda", "camisa", "arbol"] },
] as const)("$order begins with $ids.0", ({ order, ids }) => {
  expect(listIds(sortProductCollection(products, order))).toEqual(ids);
});

// 50 products at the usual size of 24 make 3 pages, so page 9 becomes page 3, which holds the
// remaining 2. The last case names no mode: the list is cut to 12 and has no further pages.
test.each([
  { count: 600, options: { mode: "load-more", visibleCount: 1_000 }, shown: 500, page: 1, hasMore: true },
  { count: 50, options: { mode: "pages", page: 9 }, shown: 2, page: 3, hasMore: false },
  { count: 50, options: { limit: 12 }, shown: 12, page: 1, hasMore: false },
] as const)("of $count products, $options shows $shown", ({ count, options, shown, page, hasMore }) => {
  // The same product can be repeated, since only numbers are checked here.
  const many = Array.from({ length: count }, () => products[0] as StorefrontProduct);
  const result = paginateProductCollection(many, options);
  expect({ ...result, shown: result.items.length }).toMatchObject({ shown, page, hasMore });
});

test("a filtered list can be sent as a link, beside what else the address says", () => {
  const filters = normalizeProductCollectionFilters({
    subcategoryIds: ["camisetas"],
    attributeFilters: { talla: ["m", "l"] },
    offerOnly: true,
  });
  // The empty view and category must not appear in the address, and reading has to return them as
  // empty texts again.
  const state = { searchTerm: "camisa azul", sortOrder: "price-asc", viewMode: "", categoryId: "", page: 2 } as const;
  const place = { namespace: "productos-catalog" };
  const written = writeProductCollectionUrlState("", { ...state, filters }, place);
  expect(written).toBe(
    "?productos-catalog_q=camisa+azul&productos-catalog_orden=price-asc&productos-catalog_pagina=2&productos-catalog_subcategorias=%5B%22camisetas%22%5D&productos-catalog_atributos=%7B%22talla%22%3A%5B%22m%22%2C%22l%22%5D%7D&productos-catalog_oferta=1",
  );
  // The full round trip: whatever is written must be read back as an equal state under the same
  // namespace.
  expect(readProductCollectionUrlState(written, place)).toEqual({ ...state, filters });

  // These values equal the defaults of writing, so each of them removes its parameter.
  const usual = { searchTerm: "", sortOrder: "featured", viewMode: "grid", categoryId: "", page: 1 } as const;
  const cleared = writeProductCollectionUrlState(
    `${written}&foo=1`,
    { ...usual, filters: noProductCollectionFilters },
    place,
  );
  // `foo` lacks the list's prefix and therefore stays, while all parameters of the list are gone.
  expect(cleared).toBe("?foo=1");
});

test("a link that somebody has changed is read as far as it makes sense", () => {
  // Without a namespace, the keys begin with "productos". The page is cut to 999, the unknown
  // order becomes empty, only "1" switches offers on, and the broken JSON of the brands counts as
  // no choice.
  const query = "productos_pagina=1500&productos_orden=cheapest&productos_oferta=true&productos_marcas=[";
  expect(readProductCollectionUrlState(query)).toMatchObject({
    page: 999,
    sortOrder: "",
    filters: noProductCollectionFilters,
  });
});

// A controlled value of blanks counts as not taken over yet, so "camisa" is returned. Once the
// page holds "falda", the address has no more say.
test("the page finds its main list, and hands it once what the address asks for", () => {
  expect(getProductCollectionAnchor({ namespace: "productos-catalog" }).id).toBe("premium-products");
  // In the namespace, "/" turns into a hyphen, while the colons of the suffix are dropped.
  const inLayout = getProductCollectionAnchor({ namespace: "layout-hero-01/grid", suffix: ":r1:" });
  expect(inLayout.id).toBe("premium-products-layout-hero-01-grid-r1");
  expect([pickPendingCollectionValue(" ", "camisa"), pickPendingCollectionValue("falda", "camisa")]).toEqual([
    "camisa",
    "",
  ]);
});

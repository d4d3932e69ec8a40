/*
 * Checks how best sellers are ordered, limited and filtered.
 */
import { expect, test } from "vitest";
import { listBestSellerProducts } from "./bestSellers";

const products = [
  { id: "few", name: "Pan", soldUnits: 2 },
  { id: "many", name: "Café", salesCount: 9 },
  { id: "second", name: "Arepa", metaCatalogRank: 2 },
  { id: "first", name: "Queso", metaCatalogRank: 1, sku: "Q1" },
  { id: "hidden", name: "Vino", metaCatalogRank: 1, hidden: true },
];

// Ranks come before sales, so nine sold units follow rank 2. The limit 2.9 becomes 2. "Queso"
// alone excludes nothing, because names are compared only for products without other keys.
test.each([
  { current: null, limit: 10, ids: ["first", "second", "many", "few"] },
  { current: { sku: "Q1" }, limit: 2.9, ids: ["second", "many"] },
  { current: { name: "Queso" }, limit: 1, ids: ["first"] },
  { current: null, limit: 0, ids: [] },
])("the best sellers beside $current, $limit at most", ({ current, limit, ids }) => {
  expect(listBestSellerProducts(products, current, { limit }).map(({ id }) => id)).toEqual(ids);
});

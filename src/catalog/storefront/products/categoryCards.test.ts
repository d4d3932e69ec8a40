/*
 * Tests that the category cards and the category filter agree on which products belong where. Both
 * tests share one product list and one category list, which covers a product without an id, one
 * without a category, a repeated photo and a category without products.
 */
import { expect, test } from "vitest";
import { createProducts } from "../testing/products";
import { buildCategoryCards, filterByCategory, listOwnCategories } from "./categoryCards";

const photo = (name: string) => `https://example.com/${name}.jpg`;

/**
 * Espresso and Latte share photo "a", so the tests also show that a repeated photo takes one place
 * in a collage.
 */
const products = createProducts(
  { name: "Espresso", categoryId: "cafe", thumbnail: photo("a") },
  // A product from before categories had ids.
  { name: "Latte", categoryName: "CAFÉ", thumbnail: photo("a") },
  { name: "Té verde", categoryId: "te", thumbnail: photo("b") },
  { name: "Bolsa" },
  ...["c", "d", "e"].map((name) => ({ name, categoryId: "cafe", thumbnail: photo(name) })),
);

const categories = listOwnCategories(
  ["Todos", "Café", "Té", "Pan"].map((name, order) => ({
    id: name === "Café" ? "cafe" : name === "Té" ? "te" : name,
    name,
    slug: name,
    order,
    productCount: 0,
  })),
);

test("each category with products has a card with their number and their first photos, after one for all", () => {
  const { cards, uncategorizedCount } = buildCategoryCards(products, categories);
  expect(cards.map(({ name, productCount, collageImages }) => [name, productCount, collageImages])).toEqual([
    ["Todos", 7, ["a", "b", "c", "d"].map(photo)],
    ["Café", 5, ["a", "c", "d", "e"].map(photo)],
    ["Té", 1, [photo("b")]],
  ]);
  // The product that only names its category counts here too.
  expect(uncategorizedCount).toBe(2);
  // Without categories there isn't even a card for all products.
  expect(buildCategoryCards(products, []).cards).toEqual([]);
});

// Latte counts under "cafe" through its name, and under "__uncategorized__" with Bolsa because it
// has no id. An unknown id such as "gone" matches nothing.
test.each([
  { selected: "", names: 7 },
  { selected: "todos", names: 7 },
  { selected: "cafe", names: 5 },
  { selected: "__uncategorized__", names: 2 },
  { selected: "te", names: 1 },
  { selected: "gone", names: 0 },
])("«$selected» shows $names products", ({ selected, names }) => {
  expect(filterByCategory(products, selected, categories)).toHaveLength(names);
});

/*
 * Checks the functions that choose what a store shows: badges, products of a section, categories,
 * brand, and contents such as policies. Products and settings first pass through the same
 * normalizing functions that supply their defaults, so each case names only the fields it is
 * about. Most product tests share the three `goods`.
 */
import { expect, test } from "vitest";
import { toStorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { normalizePremiumStoreConfig } from "../../../store-design/storeConfig";
import {
  buildPremiumProductBadges,
  listPremiumStoreCategories,
  selectPremiumCollectionProducts,
  selectPremiumFeaturedProducts,
} from "./shownProducts";
import { getPremiumStoreLocation, listPremiumStorePolicies, listPremiumStoreTestimonials } from "./storeContents";
import { buildPremiumStorefrontBrand } from "./storefrontBrand";

const list = (...products: object[]) => toStorefrontCatalog({ products: products as never }).items;
const tag = (value: string) => ({ attributes: [{ id: "etiquetas", name: "Etiquetas", value }] });
/**
 * Joined in order, so the expectations check the sequence as well as the choice.
 */
const readIds = (products: readonly { id: string }[]) => products.map(({ id }) => id).join();

// Five units or fewer count as few, so 3 gets the label and 6 doesn't. Badges keep a fixed order,
// which is why "Nuevo, destacado" begins with "Destacado". A restaurant's mark outweighs 9 units
// in stock, and a product made to order isn't sold out at 0.
test.each([
  [{ stock: 3, ...tag("nuevo") }, "Nuevo, Pocas unidades"],
  [{ stock: 0, ...tag("Nuevo, destacado") }, "Destacado, Nuevo, Agotado"],
  [{ stock: 6 }, ""],
  [{ stock: 9, restaurantSoldOut: true }, "Agotado"],
  [{ stock: 0, madeToOrder: true }, "Por encargo"],
])("a card of %j says: %s", (product, badges) => {
  const [item] = list({ id: "1", name: "Pan", price: 1, ...product });
  // If the list came out empty, `item` would be undefined and the comparison would fail, also
  // where no badges are expected.
  expect(
    item &&
      buildPremiumProductBadges(item)
        .map(({ label }) => label)
        .join(", "),
  ).toBe(badges);
});

/**
 * Each product has a gap that a case relies on: `p/1` has a character that reduced ids replace,
 * `p2` has a category name without an id, and `p3` has no date.
 */
const goods = list(
  { id: "p/1", name: "Pan", categoryId: "c1", createdAt: "2026-02-01" },
  { id: "p2", name: "Café", categoryName: "Bebidas", createdAt: "2026-03-01", ...tag("destacado") },
  { id: "p3", name: "Sal", categoryId: "c1" },
);

// In the longest manual case the repeated `p3` counts once, `gone` finds nothing and `p-1` finds
// `p/1` by its reduced id, which leaves `p3,p/1`. An undated product comes last among the recent
// ones. The owner's choice of `p3` outranks the tag on `p2`.
test.each([
  ["all", "", [], "p/1,p2,p3"],
  ["category", "", [], "p/1,p2,p3"],
  ["category", "c1", [], "p/1,p3"],
  ["category", "Bebidas", [], "p2"],
  ["manual", "", [], ""],
  ["manual", "", ["p3", "gone", "p-1", "p3"], "p3,p/1"],
  ["recent", "", [], "p2,p/1,p3"],
  ["featured", "", [], "p3"],
] as const)("a list from %s %j %j", (source, categoryId, productIds, ids) => {
  const chosen = { source, categoryId, productIds: [...productIds] };
  expect(readIds(selectPremiumCollectionProducts(goods, chosen, ["p3"]))).toBe(ids);
});

// `gone` matches no product, so the tagged `p2` is shown. The slice holds only `p3`, which has no
// tag, so the whole list is returned.
test("without products that its owner chose, a store shows those that it marks, or all", () => {
  expect(readIds(selectPremiumFeaturedProducts(goods, ["gone"]))).toBe("p2");
  expect(readIds(selectPremiumFeaturedProducts(goods.slice(2), []))).toBe("p3");
});

test("buyers see the categories that have something to sell", () => {
  const categories = [
    { id: "c0", name: "Vacía" },
    { id: "c1", name: "Panadería" },
    { id: "c2", name: "Bebidas" },
  ];
  // Products are counted by category id. `p2` names "Bebidas" without an id, so `c2` stays at 0
  // and is left out like `c0`. `toMatchObject` also compares the length of arrays, so one more
  // category would fail.
  expect(listPremiumStoreCategories(goods, categories)).toMatchObject([{ id: "c1", productCount: 2 }]);
});

test("what the online store doesn't say of the shop is as in its catalog", () => {
  const catalog = toStorefrontCatalog({ store: { name: "La Esquina", descriptionHtml: "<p>Desde 1996</p>" } as never });
  const brand = buildPremiumStorefrontBrand(catalog, normalizePremiumStoreConfig({ brand: { slogan: "Su tienda" } }));
  expect(brand).toMatchObject({
    name: "La Esquina",
    description: "Desde 1996",
    heroTitle: "La Esquina",
    heroSubtitle: "Su tienda",
    ctaPrimaryLabel: "Ver productos",
    logoUrl: "",
    coverImageFit: "cover",
  });
});

// A name alone is enough for a testimonial, but a rating alone isn't. Policies follow the order of
// their titles, so shipping precedes payments although it is written second. A location that is
// enabled but has no details counts as none.
test("only what has something to read is shown", () => {
  const store = normalizePremiumStoreConfig({
    testimonials: [{ name: "Ana" }, { name: "Eva", visible: false }, { rating: 5 }],
    policies: { payments: "Efectivo", shipping: "Hoy mismo" },
    location: { enabled: true },
  });
  expect(listPremiumStoreTestimonials(store).map(({ name }) => name)).toEqual(["Ana"]);
  expect(listPremiumStorePolicies(store).map(({ title }) => title)).toEqual(["Envios", "Pagos"]);
  expect(getPremiumStoreLocation(store)).toBeNull();
});

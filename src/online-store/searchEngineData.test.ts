/*
 * Checks the titles, addresses, robots rules and schema.org data that are derived from a store's
 * catalog. Each test starts from `openCatalog`, which takes a sample store design with a few
 * changes, makes its public config and reads the resulting snapshot back as a storefront catalog.
 * Most tests share one unchanged catalog; those about switched-off settings open their own.
 */
import { expect, test, vi } from "vitest";
import type { PublicCatalogSnapshot } from "../catalog/snapshot/snapshotRecord";

// Set before the imports below, which are dynamic for this reason: static imports run first, so a
// module that reads the variable while loading would miss it.
vi.stubEnv("VITE_PREMIUM_STORE_PILOT_SLUGS", "la-esquina");

const { toStorefrontCatalog } = await import("../catalog/snapshot/storefrontCatalog");
const { buildPublicPremiumStoreConfig } = await import("../store-design/publicConfig");
const { designSampleStore } = await import("../store-design/testing/designStore");
const { buildPremiumStorePageMeta, buildPremiumStoreStructuredData } = await import("./searchEngineData");

/**
 * The first two share a name, so only their tokens tell them apart. The dish has stock but is
 * marked as sold out. With the eight plain ones there are eleven, three more than are described to
 * search engines.
 */
const products = [
  { id: "pan-1", name: "Pan campesino", price: 7_900, stock: 3, descriptionHtml: "<p>De <b>masa madre</b></p>" },
  { id: "pan-2", name: "Pan campesino", price: 8_900, stock: 0 },
  { id: "plato", name: "Sancocho", price: 22_000, stock: 5, restaurantSoldOut: true },
  ...Array.from({ length: 8 }, (_, place) => ({ id: `p${place}`, name: `Producto ${place}`, price: 1_000, stock: 1 })),
];

/** Returns a catalog as buyers' pages read it from the published file. */
function openCatalog(changes: object = {}) {
  const store = { name: "La Esquina" };
  const premiumStoreConfig = buildPublicPremiumStoreConfig({ ...designSampleStore(), ...changes }, store);
  const snapshot = { catalogId: "la-esquina-ana_s1", store, settings: { premiumStoreConfig }, products };
  // The round trip drops undefined values, as a JSON file would, so no test can rest on something
  // that publishing loses.
  return toStorefrontCatalog(JSON.parse(JSON.stringify(snapshot)) as Partial<PublicCatalogSnapshot>);
}

const catalog = openCatalog();
const { builder } = designSampleStore();
const about = builder?.pages.find(({ id }) => id === "about");

test("the first page is shown as the store describes itself", () => {
  expect(buildPremiumStorePageMeta(catalog)).toMatchObject({
    title: "La Esquina | Su tienda de siempre, ahora también en línea",
    canonicalUrl: "https://quorvi.localhost/tienda/la-esquina",
    ogType: "website",
    ogImageWidth: "192",
    twitterCard: "summary",
    robots: "index,follow,max-image-preview:large",
    themeColor: "#0f766e",
  });
});

test("a page has its own words and address", () => {
  expect(buildPremiumStorePageMeta(catalog, { page: about })).toMatchObject({
    title: "Nosotros | La Esquina",
    ogUrl: "https://quorvi.localhost/tienda/la-esquina/nosotros",
  });
});

test("of two products with one name each has its own address", () => {
  const [first, second] = catalog.items;
  // Both are given, and the product wins over the page for the title as well as the address.
  expect(buildPremiumStorePageMeta(catalog, { page: about, product: first })).toMatchObject({
    title: "Pan campesino",
    description: "De masa madre",
    ogType: "product",
    ogImageWidth: "",
    canonicalUrl: "https://quorvi.localhost/tienda/la-esquina?producto=pan-1",
  });
  // This one has no description, so the sentence is put together from its name and the store's.
  const meta = buildPremiumStorePageMeta(catalog, { product: second });
  expect(meta.canonicalUrl).toMatch(/producto=pan-2$/);
  expect(meta.description).toBe("Compra Pan campesino en La Esquina.");
});

// Each setting is enough by itself to keep the store out.
test.each([{ noindex: true }, { published: false }, { enabled: false }])(
  "search engines keep away from a store with %j",
  (changes) => {
    expect(buildPremiumStorePageMeta(openCatalog(changes))).toMatchObject({
      robots: "noindex,nofollow",
      shouldIndex: false,
    });
  },
);

test("search engines read who sells, where and what; a dish that ran out can't be ordered", () => {
  // Keys with the value undefined, such as `sameAs` without links, are still properties of the
  // object. Writing it as JSON removes them, which the check with `not.toHaveProperty` needs.
  const data = JSON.parse(JSON.stringify(buildPremiumStoreStructuredData(catalog)));
  // Relies on the order of the graph: the store, then the business, then the products.
  const [store, business, ...goods] = data["@graph"];
  expect(store).toMatchObject({ "@type": "Store", name: "La Esquina" });
  expect(store).not.toHaveProperty("sameAs");
  expect(business).toMatchObject({ areaServed: "Chapinero, Teusaquillo y Galerías" });
  expect(goods).toHaveLength(8);
  // In stock with 3, out with 0, and out in spite of a stock of 5 because the dish is marked as
  // sold out.
  expect(goods.slice(0, 3).map(({ offers }: { offers: object }) => offers)).toMatchObject([
    { price: 7_900, priceCurrency: "COP", availability: "https://schema.org/InStock" },
    { availability: "https://schema.org/OutOfStock" },
    { availability: "https://schema.org/OutOfStock" },
  ]);
  expect(buildPremiumStoreStructuredData(openCatalog({ seo: { structuredDataEnabled: false } }))).toBeNull();
});

// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { resolveCatalogModes } from "../catalogModes";
import { buildPublicCatalogSnapshot } from "../snapshot/buildSnapshot";
import { toStorefrontCatalog } from "../snapshot/storefrontCatalog";
import { applyCatalogSeoTags, type ShownCatalog } from "./searchEngineTags";

/**
 * Publishes a small store, applies its tags to the page's head and reads them back as search
 * engines and chats would find them. The helper publish builds the catalog, and show applies and
 * reads the tags for one view of it. The head isn't emptied between calls, so a later view must
 * also replace or remove what an earlier one left. The address is set before each test, because
 * canonical addresses depend on it.
 */
const SHOP = "https://tienda-sol.quorvi.localhost/";
const photo = "https://fotos.co/pan.jpg";

function publish(fields: object = {}) {
  const product = { id: "1", storeId: "sol", name: "Pan", price: 2_800, stock: 3, image: photo } as InventoryProduct;
  const store = { id: "sol", name: "Tienda Sol", googleMerchantSiteVerificationToken: "abc-123", ...fields };
  const snapshot = buildPublicCatalogSnapshot({ uid: "ana", store, inventoryItems: [product] });
  // The trip through JSON drops undefined fields, so the catalog has only what a stored snapshot
  // can hold.
  return toStorefrontCatalog(JSON.parse(JSON.stringify(snapshot)));
}

function show(catalog: ReturnType<typeof publish>, shown: Partial<ShownCatalog> = {}) {
  const products = catalog.items;
  // The given view comes last, so a test can replace the products or modes as well as add an open
  // product.
  applyCatalogSeoTags({ catalog, products, modes: resolveCatalogModes(catalog, false), ...shown });
  // Gives undefined when the tag is missing, so an expected undefined means that there is no such
  // tag.
  const read = (selector: string, attribute = "content") =>
    document.head.querySelector(selector)?.getAttribute(attribute);
  return {
    title: document.title,
    description: read("[name=description]"),
    robots: read("[name=robots]"),
    address: read("[rel=canonical]", "href"),
    kind: read('[property="og:type"]'),
    imageWidth: read('[property="og:image:width"]'),
    verification: read("[name=google-site-verification]"),
    schema: JSON.parse(document.getElementById("quorvi-catalog-schema")?.textContent ?? "{}"),
  };
}

// A short address, under which the store's own domain is canonical.
beforeEach(() => history.replaceState(null, "", "/catalogo/tienda-sol"));

test("search engines and chats read of the store, of the open product, and of the store again", () => {
  const catalog = publish();
  const [bread = null] = catalog.items;
  const store = {
    title: "Tienda Sol",
    description: expect.stringMatching(/^Explora el catálogo de Tienda Sol\. /),
    robots: "index,follow,max-image-preview:large",
    address: SHOP,
    kind: "website",
    imageWidth: "192",
    verification: "abc-123",
    schema: { "@type": "LocalBusiness", makesOffer: [{ itemOffered: { name: "Pan", image: photo }, price: 2_800 }] },
  };
  expect(show(catalog)).toMatchObject(store);
  // The product has no description, so the text is made from its name and the store's. The width
  // of 192 belongs to the logo and must disappear here.
  expect(show(catalog, { product: bread, productToken: "pan" })).toMatchObject({
    title: "Pan",
    description: "Compra Pan en Tienda Sol.",
    address: `${SHOP}producto/pan`,
    kind: "product",
    imageWidth: undefined,
    schema: {
      "@type": "Product",
      image: [photo],
      offers: { price: 2_800, priceCurrency: "COP", availability: "https://schema.org/InStock" },
    },
  });
  // Showing the store again must bring back the width and leave nothing of the product.
  expect(show(catalog)).toMatchObject(store);
  // One element of each kind after three updates: they are reused, not added again.
  expect(document.querySelectorAll("[rel=canonical], [name=description], #quorvi-catalog-schema")).toHaveLength(3);
});

test.each([
  { shown: "a paused catalog", fields: { catalogPaused: true }, has: { robots: "noindex,nofollow" } },
  {
    shown: "a store that verifies no more",
    fields: { googleMerchantSiteVerificationToken: "" },
    has: { verification: undefined },
  },
  {
    shown: "who the store is",
    fields: { catalogAboutDescription: "<p>Pan de <b>masa madre</b></p>" },
    view: { aboutOpen: true, policiesOpen: false },
    has: { title: "Tienda Sol | Quienes somos", description: "Pan de masa madre" },
  },
  {
    shown: "its policies",
    fields: { catalogPolicies: { enabled: true, title: "Cambios", contentHtml: "<p>Ocho días</p>" } },
    view: { aboutOpen: false, policiesOpen: true },
    has: { title: "Tienda Sol | Cambios", description: "Ocho días" },
  },
])("$shown: $has", ({ fields, view, has }) => {
  // Cases without a view show the store's main page. The others open one window each, whose HTML
  // must arrive as plain text.
  expect(show(publish(fields), { view })).toMatchObject(has);
});

test("a store whose short address is another's sends nobody there", () => {
  // A full id instead of the short name. It marks the short address as taken, so both the store
  // and its product keep this path in their canonical addresses.
  const own = "/catalogo/tienda-sol-ana_sol";
  history.replaceState(null, "", own);
  const catalog = publish();
  expect(show(catalog).address).toBe(`https://quorvi.localhost${own}`);
  expect(show(catalog, { product: catalog.items[0], productToken: "pan" }).address).toBe(
    `https://quorvi.localhost${own}/producto/pan`,
  );
});

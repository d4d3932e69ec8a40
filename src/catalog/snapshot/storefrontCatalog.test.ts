/*
 * Runs goods and a store through the publication and then through the conversion for buyers'
 * pages, and checks what is left at the end. Most tests build a snapshot with `publish`, pass it
 * through JSON as a real file would be, and read it with `toStorefrontCatalog`. Where the file has
 * to suit pages that don't know a newer form, the snapshot must also pass the validation without
 * issues. The tests share only the constant `store`, which `publish` copies, so their order
 * doesn't matter.
 */
import { expect, test } from "vitest";
import { formatMoney } from "../../core/rules/money";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildPublicCatalogSnapshot } from "./buildSnapshot";
import { toStorefrontCatalog } from "./storefrontCatalog";
import { validatePublicCatalogSnapshot } from "./validation/validateSnapshot";

// Without an argument the snapshot is an empty object, so these values are the fallbacks of the
// conversion. Changing one changes what files without that field show.
test("a file that says nothing gives an open catalog without products", () => {
  expect(toStorefrontCatalog()).toMatchObject({
    id: "",
    slug: "tienda",
    snapshotSource: "json",
    status: "ready",
    storeName: "Catalogo",
    catalogAccentColor: "#000000",
    contactMessage: "Hola, quiero mas informacion",
    verificationStatus: "not_submitted",
    allowPublicOrders: true,
    catalogWhatsAppCheckoutEnabled: true,
    catalogPickupEnabled: true,
    catalogPaymentsEnabled: false,
    catalogAnalyticsEnabled: false,
    catalogDisplayStyle: "classic",
    photoAspectRatio: "1:1",
    items: [],
  });
});

/**
 * The two decimals matter: they decide how 12.5 is written and how campaign prices are published
 * in the tests below.
 */
const store = {
  id: "sol",
  name: "Tienda Sol",
  catalogAccentColor: "#00aa00",
  catalogPaymentsEnabled: true,
  currencyCode: "USD",
  currencySymbol: "US$",
  currencyDecimalsEnabled: true,
  currencyDecimalPlaces: 2,
};

/**
 * Fields in `storeFields` win over those of `store`, because they are spread last. Products only
 * need the fields that a test is about, and they belong to store "sol" unless they name another.
 */
function publish(products: Partial<InventoryProduct>[], storeFields: object = {}) {
  const inventoryItems = products.map((product) => ({ storeId: "sol", ...product }) as InventoryProduct);
  return buildPublicCatalogSnapshot({ uid: "ana", store: { ...store, ...storeFields }, inventoryItems });
}

test("buyers read of a store what it has published, and prices with its decimals", () => {
  const photo = "https://fotos.co/pan.jpg";
  const attributes = [{ id: "peso", name: "Peso", value: "80 g" }];
  const snapshot = publish([{ id: "1", name: "Pan", price: 12.5, image: photo, attributes, madeToOrder: true }]);
  // The trip through JSON drops fields that are undefined, so the conversion gets what it would
  // get from a file.
  const catalog = toStorefrontCatalog(JSON.parse(JSON.stringify(snapshot)));
  // The id joins the slug "tienda-sol", the account "ana" and the store "sol". The product never
  // sets `allowSaleWithoutStock`, which counts as true for goods made to order.
  expect(catalog).toMatchObject({
    id: "tienda-sol-ana_sol",
    slug: "tienda-sol",
    ownerUid: "ana",
    storeId: "sol",
    catalogAccentColor: "#00aa00",
    catalogCheckoutEnabled: true,
    items: [{ slug: "pan", image: photo, images: [photo], attributes, madeToOrder: true, allowSaleWithoutStock: true }],
  });
  // Reading builds the settings a second time from the published ones. That must not change them,
  // or pages would see other settings than those published.
  expect(catalog.settings).toEqual(JSON.parse(JSON.stringify(snapshot.settings)));
  // With the store's currency 12.5 keeps two decimals. Without a currency the same amount is
  // rounded to 13, so pages have to pass the currency along.
  expect(formatMoney(catalog.items[0]?.price, catalog.currency)).toBe("US$\u00a012,50");
  expect(formatMoney(12.5)).toBe("$\u00a013");
});

test("buyers read in what goods are weighed, also on pages that know nothing of it yet", () => {
  const own = [{ id: "origen", name: "Origen", value: "Boyacá" }];
  const cheese = {
    id: "1",
    name: "Queso",
    price: 30,
    attributes: own,
    weightPricingEnabled: true,
    weightPricingUnit: "g",
  };
  // The second cheese still has the unit "g" but isn't priced by weight, so no unit may be
  // published for it.
  const snapshot = publish([cheese, { ...cheese, id: "2", weightPricingEnabled: false }]);
  // The unit travels as an ordinary attribute in first place, which pages without support for
  // weights can show like any other.
  expect(snapshot.products[0]?.attributes).toEqual([
    { id: "se-vende-por", name: "Se vende por", value: "Gramo (g)" },
    ...own,
  ]);
  expect(validatePublicCatalogSnapshot(snapshot)).toEqual([]);
  const { items } = toStorefrontCatalog(JSON.parse(JSON.stringify(snapshot)));
  // Reading takes that attribute out again and turns it into `weightUnit`, so the seller's own
  // attributes come back unchanged and the unit isn't shown twice.
  expect(items.map(({ weightUnit, attributes }) => ({ weightUnit, attributes }))).toEqual([
    { weightUnit: "g", attributes: own },
    { weightUnit: undefined, attributes: own },
  ]);
});

test("a restaurant's guests always order, and a blocked catalog says so", () => {
  const restaurant = { enabled: true, pilotVersion: "restaurant-orders-v1" };
  // The block shows in `catalogAccessBlocked` alone. `allowPublicOrders` stays true, so a page
  // can't tell from it that the catalog is blocked.
  const snapshot = publish([], { businessType: "restaurant", restaurant, catalogStatus: "blocked" });
  expect(toStorefrontCatalog(snapshot)).toMatchObject({
    catalogAccessBlocked: true,
    allowPublicOrders: true,
    catalogCheckoutEnabled: false,
    restaurant: snapshot.settings.restaurant,
  });
});

test("photos with the store's mark are shown in place of the others", () => {
  const snapshot = publish([{ id: "1", name: "Pan", image: "https://fotos.co/pan.jpg" }]);
  // Only `image` is replaced, while `images` still holds the first photo. The item must therefore
  // prefer `image` over `images[0]`.
  const products = snapshot.products.map((product) => ({ ...product, image: "https://fotos.co/marca.jpg" }));
  expect(toStorefrontCatalog({ ...snapshot, products }).items[0]?.image).toBe("https://fotos.co/marca.jpg");
});

// Amounts with decimals are published as whole numbers, with the price and the minimum scaled
// alike: 9.9 and 20 become 99 and 200, 9.95 and 20.5 become 995 and 2050. Beside a minimum of
// 900,000,000 the price 1.5 is rounded to 2 instead, and buyers read 2 as well. Whole amounts stay
// as they are.
test.each([
  { promotionalPrice: 9.9, minimumSubtotal: 20, published: { promotionalPrice: 99, minimumSubtotal: 200 } },
  { promotionalPrice: 9.95, minimumSubtotal: 20.5, published: { promotionalPrice: 995, minimumSubtotal: 2_050 } },
  { promotionalPrice: 1.5, minimumSubtotal: 900_000_000, published: { promotionalPrice: 2 }, read: 2 },
  { promotionalPrice: 9, minimumSubtotal: 20, published: { promotionalPrice: 9, minimumSubtotal: 20 } },
])(
  "a campaign's price of $promotionalPrice reaches buyers in a file that pages of before take as well",
  ({ promotionalPrice, minimumSubtotal, published, read = promotionalPrice }) => {
    const campaign = {
      id: "c",
      type: "fixed_price",
      minimumSubtotal,
      productPrices: [{ productId: "1", promotionalPrice }],
    };
    const snapshot = publish([{ id: "1", name: "Pan", price: 12.5 }], { promotionCampaigns: [campaign] });
    expect(validatePublicCatalogSnapshot(snapshot)).toEqual([]);
    const [sent] = snapshot.settings.promotionCampaigns;
    // Price and minimum are put in one object so that a single match covers both.
    expect({ ...sent?.productPrices?.[0], minimumSubtotal: sent?.minimumSubtotal }).toMatchObject(published);
    const [campaignOfPage] = toStorefrontCatalog(JSON.parse(JSON.stringify(snapshot))).promotionCampaigns;
    // Reading has to undo the scaling. `read` defaults to the original price, so a row only names
    // it where the rounding loses something.
    expect(campaignOfPage).toMatchObject({ minimumSubtotal, productPrices: [{ promotionalPrice: read }] });
  },
);

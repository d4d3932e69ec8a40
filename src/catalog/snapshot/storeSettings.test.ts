/*
 * Checks which settings are published for a given record: the defaults for an empty one, the
 * limits and older names, and what a restaurant overrides. Most checks use `toMatchObject`, which
 * ignores fields that are not named. Where something private must stay out, the tests compare
 * exactly or search the published text instead.
 */
import { expect, test } from "vitest";
import { buildCatalogStoreSettings } from "./storeSettings";

test("a store that never chose sells openly, and through the chat alone", () => {
  // Called without a record, so the values come from defaults. The limit in bytes is 5 × 1024³ =
  // 5,368,709,120.
  expect(buildCatalogStoreSettings()).toMatchObject({
    currency: { code: "COP", symbol: "$", decimalsEnabled: false, decimalPlaces: 0, decimalSeparator: "comma" },
    showPrices: true,
    allowPublicOrders: true,
    catalogPaused: false,
    catalogPaymentsEnabled: false,
    catalogCheckoutEnabled: false,
    catalogWhatsAppCheckoutEnabled: true,
    catalogPickupEnabled: true,
    catalogWholesaleEnabled: false,
    catalogWholesalePricingMode: "per_product",
    catalogWholesaleDiscountPercent: 10,
    catalogWholesaleMinimumQuantity: 1,
    catalogDisplayStyle: "classic",
    photoAspectRatio: "1:1",
    catalogAccentColor: "#000000",
    theme: { primaryColor: "#000000" },
    showUncategorized: true,
    showCategoriesFirst: false,
    catalogOfflineStorageLimitGb: 5,
    catalogOfflineStorageLimitBytes: 5_368_709_120,
    catalogOfflineStorageUnlimited: false,
    catalogAnalyticsEnabled: true,
    promotionOffersTitle: "Ofertas del día",
    promotionCampaigns: [],
    catalogProductOrder: [],
    restaurant: undefined,
  });
});

/**
 * Used together with `businessType: "restaurant"`, both in the last row of the table and in the
 * test about delivery.
 */
const restaurant = { enabled: true, pilotVersion: "restaurant-orders-v1" };

// A null is a stored choice for `showPrices` and hides the prices, but for `showUncategorized` it
// gives way to the older name. A discount of 0 falls back to 10 and one of 120 is cut to 95. An
// empty text for the minimum quantity lets the value among the settings through. Payments that are
// on switch the checkout on as well, and the last row shows a restaurant reversing all four of its
// stored choices.
test.each([
  { stored: { showPrices: null }, published: { showPrices: false } },
  { stored: { showUncategorized: null, catalogShowUncategorized: true }, published: { showUncategorized: true } },
  { stored: { catalogShowUncategorized: false }, published: { showUncategorized: false } },
  { stored: { catalogWholesaleDiscountPercent: 0 }, published: { catalogWholesaleDiscountPercent: 10 } },
  { stored: { catalogWholesaleDiscountPercent: 120 }, published: { catalogWholesaleDiscountPercent: 95 } },
  { stored: { catalogWholesaleMinimumQuantity: 20_000 }, published: { catalogWholesaleMinimumQuantity: 9_999 } },
  {
    stored: { catalogWholesaleMinimumQuantity: "", settings: { catalogWholesaleMinimumQuantity: 6 } },
    published: { catalogWholesaleMinimumQuantity: 6 },
  },
  { stored: { settings: { catalogPaymentsEnabled: true } }, published: { catalogCheckoutEnabled: true } },
  { stored: { settings: { catalogPickupEnabled: false } }, published: { catalogPickupEnabled: false } },
  // The store has emptied its own order of products, so the older one among its settings must not be used.
  {
    stored: { catalogProductOrder: [], settings: { catalogProductOrder: ["pan"] } },
    published: { catalogProductOrder: [] },
  },
  {
    stored: { catalogProductOrder: [" pan ", "", "queso", "pan"] },
    published: { catalogProductOrder: ["pan", "queso"] },
  },
  { stored: { currencyCode: "cop" }, published: { currency: expect.objectContaining({ code: "COP" }) } },
  {
    stored: {
      businessType: "restaurant",
      restaurant,
      allowPublicOrders: false,
      catalogWhatsAppCheckoutEnabled: false,
      catalogPaymentsEnabled: true,
      catalogCheckoutEnabled: true,
    },
    published: {
      allowPublicOrders: true,
      catalogWhatsAppCheckoutEnabled: true,
      catalogPaymentsEnabled: false,
      catalogCheckoutEnabled: false,
    },
  },
])("$stored is published as $published", ({ stored, published }) => {
  expect(buildCatalogStoreSettings(stored)).toMatchObject(published);
});

test("of seven ways to pay the first five are published, less those that nobody provides", () => {
  // The empty provider is third, so it takes one of the five places. The numbers lie outside the
  // limits: 12,000 must come down to 9,500, and -1 must come up to 0.
  const methods = ["Uno", "Dos", "", "Cuatro", "Cinco", "Seis", "Siete"].map((provider) => ({
    provider,
    label: "Tarjeta",
    basisPoints: 12_000,
    fixedCop: -1,
    apiKey: "sk_live",
  }));
  const { catalogCheckoutMethods } = buildCatalogStoreSettings({ catalogCheckoutMethods: methods });
  // `toEqual` fails on an extra field with a value, so this also proves that `apiKey` is not
  // published. Uno, Dos, the empty one, Cuatro and Cinco are taken, then the empty one is dropped,
  // which leaves four and not five.
  expect(catalogCheckoutMethods).toEqual(
    ["Uno", "Dos", "Cuatro", "Cinco"].map((provider) => ({
      provider,
      label: "Tarjeta",
      basisPoints: 9_500,
      fixedCop: 0,
    })),
  );
});

test("a restaurant's guests read where it delivers, and not what its people noted on the map", () => {
  // Holds only what guests may read. The stored zone below adds `plusCode` to it.
  const zone = {
    id: "norte",
    label: "Norte",
    center: { latitude: 4.7, longitude: -74 },
    radiusKm: 1,
    surcharge: 2_000,
  };
  const { restaurant: published } = buildCatalogStoreSettings({
    businessType: "restaurant",
    restaurant: {
      ...restaurant,
      kitchenStations: [{ id: "parrilla" }],
      deliveryPricing: { enabled: true, zones: [{ ...zone, plusCode: "67P7MWXX+2V" }] },
    },
  });
  expect(published).toMatchObject({ enabled: true, deliveryPricing: { enabled: true, zones: [zone] } });
  // The check above would let additional fields pass, so the names of the private ones are
  // searched for in the whole published text, at any depth.
  expect(JSON.stringify(published)).not.toMatch(/plusCode|kitchenStations/);
});

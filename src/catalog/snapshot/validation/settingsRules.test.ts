/*
 * Runs the whole snapshot validation on small settings and compares the paths it refuses. The
 * constants are valid building blocks: a case spreads one of them and changes the few values it is
 * about, so that the expected paths come from those changes alone. The table at the end pairs such
 * settings with the paths, and one test body handles all rows through findRefused.
 */
import { expect, test } from "vitest";
import type { Fields } from "../../../core/rules/cloudValues";
import { normalizeCatalogWatermark } from "../../../inventory/media/watermark/watermarkSettings";
import { validatePublicCatalogSnapshot } from "./validateSnapshot";

/** Returns the paths within the settings that are refused. */
function findRefused(settings: Fields): string[] {
  // The rest of the snapshot must be valid by itself, or its issues would appear in each case. The
  // row with empty settings proves that it is.
  const snapshot = {
    schemaVersion: 1,
    snapshotVersion: "1",
    generatedAt: "1",
    catalogId: "c",
    store: { name: "El Faro" },
  };
  const issues = validatePublicCatalogSnapshot({ ...snapshot, products: [], settings });
  // Shortens the paths for the table. An issue from outside the settings would keep its full path
  // and so make the case fail visibly.
  return issues.map(({ path }) => path.replace("settings.", ""));
}

/**
 * Has all the fields that a campaign must have, including empty lists of exclusions. requiresCode
 * is left out, which the rules accept.
 */
const campaign = {
  id: "c1",
  type: "automatic",
  scope: "all",
  status: "active",
  percentage: 10,
  minimumSubtotal: 0,
  productIds: [],
  excludedProductIds: [],
  excludedCategoryIds: [],
};
/**
 * The two prices match the two product ids exactly, as the rules demand. The price of 1 is the
 * lowest one accepted.
 */
const fixedPrice = {
  ...campaign,
  type: "fixed_price",
  scope: "products",
  productIds: ["a", "b"],
  productPrices: [
    { productId: "a", promotionalPrice: 900 },
    { productId: "b", promotionalPrice: 1 },
  ],
};
/**
 * Taken out so that cases can drop, repeat or mix single prices.
 */
const [priceOfA, priceOfB] = fixedPrice.productPrices;
/**
 * Destructuring is used to leave a field out. The campaign without it shows that a missing list of
 * exclusions is refused, although an empty one passes.
 */
const { excludedCategoryIds, ...withoutExclusions } = campaign;

/**
 * All nine fields are required. The empty message shows that it only has to be present.
 */
const ordering = {
  status: "open",
  pauseMessage: "",
  normalPrepMinutes: 20,
  busyPrepMinutes: 40,
  promisedPrepMinutes: 30,
  scheduledOrderingEnabled: true,
  minimumLeadMinutes: 30,
  maximumAdvanceDays: 7,
  slotMinutes: 15,
};
/**
 * Proves the opposite case: without the message, the path of "pauseMessage" is expected.
 */
const { pauseMessage, ...orderingWithoutMessage } = ordering;
const band = { id: "b", upToKm: 3, fee: 0 };
/**
 * Valid as it stands. One case adds a plus code that is refused under its own name, another
 * empties the center, which is reported for the whole zone.
 */
const zone = { id: "z", type: "excluded", center: { latitude: 6.2, longitude: -75.6 }, radiusKm: 1, surcharge: 0 };
/**
 * The empty list of categories is valid. A start of "7:00" instead of "07:00" makes the whole
 * schedule fail, with the path of the schedule and not of the time.
 */
const schedule = { id: "s", label: "Desayunos", enabled: true, start: "07:00", end: "11:00", categoryIds: [] };
const day = { enabled: true, open: "08:00", close: "17:30" };

// Each row has a title, the settings and the refused paths, which default to none. The paths are
// in the order of the validators: in the campaign with scope "all", the repeated price comes
// before the scope, because validateFixedPrices checks its list first. A path may occur twice, as
// "holiday" does, once as an unknown day and once for its hours. Prices for a and c don't add a
// path for the whole list, since two ids were priced and two are needed.
test.each<[what: string, settings: Fields, refused?: string[]]>([
  ["nothing set", {}],
  ["a field that has no value", { restaurant: undefined }],
  ["one that nobody lists", { gateway: 1 }, ["gateway"]],
  ["a wholesale discount", { catalogWholesaleDiscountPercent: 95, catalogWholesaleMinimumQuantity: 9_999 }],
  [
    "wholesale out of bounds",
    { catalogWholesaleDiscountPercent: "10", catalogWholesaleMinimumQuantity: 2.5, catalogWholesalePricingMode: "" },
    ["catalogWholesalePricingMode", "catalogWholesaleDiscountPercent", "catalogWholesaleMinimumQuantity"],
  ],
  ["campaigns", { promotionCampaigns: [campaign, fixedPrice, { ...campaign, channels: { catalog: true } }] }],
  ["eleven campaigns", { promotionCampaigns: Array(11).fill(campaign) }, ["promotionCampaigns"]],
  [
    "campaigns that buyers can't use",
    {
      promotionCampaigns: [
        { ...campaign, status: "paused", requiresCode: true, code: "sí" },
        withoutExclusions,
        { ...campaign, channels: { catalog: false, pos: true }, scope: "category" },
        null,
      ],
    },
    [
      "promotionCampaigns.0.status",
      "promotionCampaigns.0.code",
      "promotionCampaigns.1.excludedCategoryIds",
      "promotionCampaigns.2.categoryId",
      "promotionCampaigns.2.channels.pos",
      "promotionCampaigns.2.channels.catalog",
      "promotionCampaigns.3",
    ],
  ],
  [
    "a campaign's product without a price",
    { promotionCampaigns: [{ ...fixedPrice, productPrices: [priceOfA] }] },
    ["promotionCampaigns.0.productPrices"],
  ],
  [
    "prices of other products and of the same one twice",
    {
      promotionCampaigns: [
        { ...fixedPrice, scope: "all", productPrices: [priceOfA, priceOfA, priceOfB] },
        { ...fixedPrice, productPrices: [priceOfA, { productId: "c", promotionalPrice: 0 }] },
      ],
    },
    [
      "promotionCampaigns.0.productPrices.1.productId",
      "promotionCampaigns.0.scope",
      "promotionCampaigns.1.productPrices.1.productId",
      "promotionCampaigns.1.productPrices.1.promotionalPrice",
    ],
  ],
  ["a title of sixty emoji", { promotionOffersTitle: "🔥".repeat(60) }],
  ["a title of one more", { promotionOffersTitle: "🔥".repeat(61) }, ["promotionOffersTitle"]],
  ["an empty title", { promotionOffersTitle: " " }, ["promotionOffersTitle"]],
  ["room for photos", { catalogOfflineStorageLimitGb: 0.25, catalogOfflineStorageLimitBytes: 107_374_182_400 }],
  ["too little room", { catalogOfflineStorageLimitGb: 0.2 }, ["catalogOfflineStorageLimitGb"]],
  ["no token", { googleMerchantSiteVerificationToken: "", catalogMarketingIntegrations: { googleAdsTagId: "" } }],
  [
    "tags that aren't any",
    { googleMerchantSiteVerificationToken: "a.b", catalogMarketingIntegrations: { googleAdsTagId: "AW-1234" } },
    ["googleMerchantSiteVerificationToken", "catalogMarketingIntegrations.googleAdsTagId"],
  ],
  ["a store's mark as it is kept", { catalogWatermark: normalizeCatalogWatermark({}) }],
  ["marks within their bounds", { catalogWatermark: { rotation: -360, fontWeight: 700 } }],
  [
    "marks out of them",
    { catalogWatermark: { layers: [{ opacity: 0.95, layers: [] }, null], fontWeight: 650, imageUrl: "blob:x" } },
    [
      "catalogWatermark.layers.0.layers",
      "catalogWatermark.layers.0.opacity",
      "catalogWatermark.layers.1",
      "catalogWatermark.imageUrl",
      "catalogWatermark.fontWeight",
    ],
  ],
  ["a mark of three layers", { catalogWatermark: { layers: [{}, {}, {}] } }, ["catalogWatermark.layers"]],
  [
    "policies that run a script",
    { catalogPolicies: { contentHtml: "<a href='javascript:a()'>x</a>", fontFamily: "a<b", title: null } },
    ["catalogPolicies.title", "catalogPolicies.contentHtml", "catalogPolicies.fontFamily"],
  ],
  [
    "a restaurant",
    {
      restaurant: {
        enabled: true,
        location: { latitude: 6.2, longitude: -75.6, countryCode: "CO" },
        deliveryPricing: { enabled: false, travelMode: "DRIVE", bands: [band], zones: [zone] },
        supportedServiceModes: ["table", "delivery"],
        onlineOrdering: ordering,
        guestFlow: { maxAdvanceDays: 30 },
        weeklyHours: { monday: day },
        menuSchedules: [schedule],
      },
    },
  ],
  [
    "a restaurant that nobody could order from",
    {
      restaurant: {
        enabled: false,
        location: null,
        deliveryPricing: {
          enabled: false,
          zones: [
            { ...zone, plusCode: "67R6" },
            { ...zone, center: {} },
          ],
        },
        supportedServiceModes: ["drive-in"],
        onlineOrdering: orderingWithoutMessage,
        guestFlow: { maxAdvanceDays: 366 },
        weeklyHours: { holiday: { ...day, open: "8:00" }, monday: null },
        menuSchedules: [{ ...schedule, start: "7:00" }],
      },
    },
    [
      "restaurant.enabled",
      "restaurant.location",
      "restaurant.deliveryPricing.bands",
      "restaurant.deliveryPricing.zones.0.plusCode",
      "restaurant.deliveryPricing.zones.1",
      "restaurant.supportedServiceModes",
      "restaurant.onlineOrdering.pauseMessage",
      "restaurant.guestFlow.maxAdvanceDays",
      "restaurant.weeklyHours.holiday",
      "restaurant.weeklyHours.holiday",
      "restaurant.weeklyHours.monday",
      "restaurant.menuSchedules.0",
    ],
  ],
])("%s", (_, settings, refused = []) => {
  // toEqual compares length and order as well, so an additional, missing or moved issue fails the
  // case.
  expect(findRefused(settings)).toEqual(refused);
});

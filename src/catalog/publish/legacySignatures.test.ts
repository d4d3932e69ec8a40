/*
 * Checks that signatures in the two earlier forms are recognised as long as the signed content of
 * the catalog stays the same. The first two tests sign a small store of two products, then change
 * the records and ask matchesLegacySignature again through the helper matches. The last one writes
 * out the signed content by hand and compares its fingerprint with the computed one, which pins
 * the form itself. The signing functions are generators, so workAtOnce runs them to their result.
 */
import { expect, test } from "vitest";
import { fingerprintPayload } from "../../core/rules/fingerprint";
import { workAtOnce } from "../../core/runtime/slices";
import { serializePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { normalizeCatalogWatermark } from "../../inventory/media/watermark/watermarkSettings";
import { buildPublicPremiumStoreProfile } from "../../store-design/storeProfile";
import {
  computeCatalogSignatureV2,
  computeLegacyCatalogSignatureV3,
  filterRecordsUpTo,
  matchesLegacySignature,
} from "./legacySignatures";

const bread: InventoryProduct = { id: "pan", storeId: "sol", name: "Pan", price: 500, stock: 5, cost: 200 };
const cheese: InventoryProduct = { id: "queso", storeId: "sol", name: "Queso", price: 9_000, stock: 0 };
const inventoryItems = [bread, cheese];
/**
 * The publication time is the limit for sales in the older form: those after it don't count
 * towards the best sellers.
 */
const store = { id: "sol", name: "Sol", catalogPublishedAt: "2026-03-05T12:00:00Z" };
const sell = (id: string, productId: string, createdAt: string) => ({
  id,
  createdAt,
  items: [{ productId, quantity: 3 }],
});
/**
 * This one sale was before the publication, so cheese has sales at that time and bread has none.
 */
const sales = [sell("1", "queso", "2026-03-04T12:00:00Z")];

/**
 * The store is put together last, so a changed store adds to the base one instead of replacing it,
 * and the signature under test is present whatever the changes are.
 */
const matches = (catalogPublishedSignature: string, changes: object = {}) =>
  workAtOnce(
    matchesLegacySignature({
      uid: "ana",
      inventoryItems,
      sales,
      ...changes,
      store: { ...store, ...("store" in changes ? (changes.store as object) : {}), catalogPublishedSignature },
    }),
  );

test("a catalog that an earlier version has published is current until buyers would see something else", () => {
  const signature = workAtOnce(computeLegacyCatalogSignatureV3({ store, inventoryItems }));
  expect(signature).toMatch(/^catalog-v3:/);
  expect(matches(signature)).toBe(true);
  // Cost isn't part of the signed product, and a stock of 4 instead of 5 still gives the state
  // "available", so the text stays the same.
  expect(matches(signature, { inventoryItems: [{ ...bread, cost: 300, stock: 4 }, cheese] })).toBe(true);
  expect(matches(signature, { inventoryItems: [{ ...bread, price: 600 }, cheese] })).toBe(false);
  expect(matches(signature, { store: { catalogSlogan: "Siempre fresco" } })).toBe(false);
  expect(matches(signature, { store: { catalogCategories: [{ id: "pan", name: "Panes" }] } })).toBe(false);
  // An unknown prefix is refused although the rest of the signature is right.
  expect(matches(signature.replace("v3", "v4"))).toBe(false);
});

test("the oldest form also has the best sellers, by the sales until it was published", () => {
  const signature = workAtOnce(computeCatalogSignatureV2({ store, inventoryItems, sales }));
  // Two sales of three loaves would make bread the best seller, with 6 against 3, but both are a
  // day after the publication and are left out.
  const later = ["2", "3"].map((id) => sell(id, "pan", "2026-03-06T12:00:00Z"));
  expect(matches(signature, { sales: [...sales, ...later] })).toBe(true);
  // Here the same bread sales are dated before the publication and the cheese sale is gone. They
  // count, the order of the best sellers changes, and the signature no longer matches.
  expect(matches(signature, { sales: later.map((sale) => ({ ...sale, createdAt: "2026-03-01" })) })).toBe(false);
  // A limit that can't be read as a time removes nothing.
  expect(filterRecordsUpTo(later, "ayer")).toEqual(later);
});

test("the signed text has its fields in the order of the version that wrote it", () => {
  // This product has the cases that need a fallback: a subcategory under its older field name, and
  // a variant and an addon without ids, for which their names serve as keys. The variant has no
  // price, which is signed as 0.
  const stored = {
    ...bread,
    subcategory: "Horneados",
    variants: [{ name: "Grande", stock: 1 }],
    addons: [{ name: "Miel" }],
  };
  // This literal is the expected form, defaults included, so a missing field in the records still
  // appears here with its value. For example, the offline limit of 5 GB is 5 × 1024³ =
  // 5,368,709,120 bytes. Changing a value or a field to make the test pass would mean that
  // signatures already on stores' records stop matching.
  const signed = {
    categories: [],
    products: [
      {
        id: "pan",
        name: "Pan",
        price: 500,
        publicStockState: "available",
        image: "",
        images: [],
        description: "",
        categoryId: "",
        subcategoryId: "horneados",
        subcategoryName: "Horneados",
        attributes: [],
        orderInCatalog: 0,
        variants: [{ id: "Grande", name: "Grande", price: 0, publicStockState: "available", images: [] }],
        addons: [{ id: "Miel", name: "Miel", price: 0, images: [] }],
        allowMultipleAddons: false,
        wholesaleEnabled: false,
        wholesalePrice: 0,
        madeToOrder: false,
        allowSaleWithoutStock: false,
        restaurantSoldOut: false,
        visibleInMetaCatalog: true,
      },
    ],
    store: {
      id: "sol",
      name: "Sol",
      customLogo: "",
      customLogoBg: "black",
      primaryColor: "#000000",
      catalogAccentColor: "#000000",
      catalogEnabled: true,
      catalogPaused: false,
      catalogWholesaleEnabled: false,
      catalogWholesalePricingConfigured: false,
      catalogWholesalePricingMode: "per_product",
      catalogWholesaleDiscountPercent: 10,
      catalogWholesaleMinimumQuantity: 1,
      catalogWholesaleOnlinePaymentsEnabled: true,
      catalogWhatsapp: "",
      catalogContactPhones: [],
      catalogContactMessage: "",
      catalogSlogan: "",
      catalogDisplayStyle: "classic",
      catalogPhotoAspectRatio: "1:1",
      catalogShowCategoriesFirst: false,
      catalogShowUncategorized: true,
      catalogShowAllPaymentMethods: false,
      catalogShowCashOnDelivery: false,
      catalogOfflineStorageLimitGb: 5,
      catalogOfflineStorageLimitBytes: 5_368_709_120,
      catalogOfflineStorageUnlimited: false,
      catalogWatermark: normalizeCatalogWatermark({}),
      catalogSocialLinks: [],
      catalogAboutDescription: "",
      catalogAboutPhotos: ["a"],
      catalogAboutBlocks: [
        {
          id: "about-photo-0",
          type: "image",
          content: "",
          src: "a",
          images: ["a"],
          frame: "square",
          height: 0,
          alt: "",
        },
      ],
      publicCustomerFormConfig: serializePublicCustomerFormConfig({}),
      premiumStoreConfig: buildPublicPremiumStoreProfile({}, store),
      promotionCampaigns: [],
      promotionOffersTitle: "Ofertas del día",
      catalogProductOrder: ["pan"],
    },
  };
  // The product order gives bread the place 0; without it, orderInCatalog would be -1. The single
  // photo "a" appears twice in the signed store, in the list of photos and as an image block.
  const records = {
    store: { ...store, catalogEnabled: true, catalogAboutPhotos: ["a"], catalogProductOrder: ["pan"] },
    inventoryItems: [stored],
  };
  // The expected side signs the whole object at once, while the code under test turns products
  // into JSON one by one and adds them as a list. Both ways have to give the same fingerprint.
  expect(workAtOnce(computeLegacyCatalogSignatureV3(records))).toBe(fingerprintPayload(signed, "catalog-v3"));
});

/*
 * Checks which prices and which kind of page buyers get from a catalog's settings and the address.
 * The cases build a storefront catalog from a few settings, resolve its modes and compare the one
 * value that matters. The host cases also replace the global location, because the modes read host
 * and path from there.
 */
import { afterEach, expect, test, vi } from "vitest";
import { productDomain } from "../core/settings/deploymentSettings";
import { designSampleStore } from "../store-design/testing/designStore";
import { listCatalogProducts, resolveCatalogModes } from "./catalogModes";
import { isWholesaleAddress } from "./catalogRouteState";
import { buildPublicCatalogSnapshot } from "./snapshot/buildSnapshot";
import { toStorefrontCatalog } from "./snapshot/storefrontCatalog";

// Vitest hoists this call above the imports. Only the pilot slugs are replaced; the rest stays
// real, so `productDomain` still builds a host that the address rules recognise.
vi.mock("../core/settings/deploymentSettings", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  premiumStorePilotSlugs: ["vivero"],
}));
afterEach(() => void vi.unstubAllGlobals());

const campaign = { id: "dia", name: "Día", percentage: 10 };
const bread = {
  id: "pan",
  name: "Pan",
  price: 10_000,
  stock: 5,
  published: true,
  wholesaleEnabled: true,
  wholesalePrice: 8_000,
};

// The 10 % campaign turns 10,000 into 9,000 for ordinary buyers. Wholesale and restaurant modes
// have an empty campaign list, so their products carry no offer.
test.each([
  ["a shop's buyers", {}, false, 9_000],
  ["other businesses", { catalogWholesaleEnabled: true }, true, undefined],
  ["a restaurant's guests", { businessType: "restaurant", restaurant: { enabled: true } }, false, undefined],
])("%s read the discount that their cart has", (_, settings, isWholesale, price) => {
  const catalog = toStorefrontCatalog({
    products: [bread] as never,
    store: settings as never,
    settings: { ...settings, promotionCampaigns: [campaign] } as never,
  });
  const [product] = listCatalogProducts(catalog, resolveCatalogModes(catalog, isWholesale), Date.now());
  expect(product?.name).toBe("Pan");
  expect(product?.promotionPresentation?.price).toBe(price);
});

// Both paths have the same live store and host; only the wholesale path turns "open" into "none".
test.each([
  { path: "/", onlineStore: "open" },
  { path: "/mayorista", onlineStore: "none" },
])("on the store's own host $path shows pages that keep their prices: $onlineStore", ({ path, onlineStore }) => {
  vi.stubGlobal("location", new URL(path, `https://vivero.${productDomain}`));
  const premiumStoreConfig = { ...designSampleStore("standard") };
  const store = { id: "vivero", name: "Vivero", catalogWholesaleEnabled: true, premiumStoreConfig };
  const catalog = toStorefrontCatalog(buildPublicCatalogSnapshot({ store }));
  expect(resolveCatalogModes(catalog, isWholesaleAddress())).toMatchObject({ onlineStore });
});

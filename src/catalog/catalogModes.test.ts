import { expect, test } from "vitest";
import { listCatalogProducts, resolveCatalogModes } from "./catalogModes";
import { toStorefrontCatalog } from "./snapshot/storefrontCatalog";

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

import type { PublicCatalogSnapshot } from "../src/catalog/snapshot/snapshotRecord";
import { toStorefrontCatalog } from "../src/catalog/snapshot/storefrontCatalog";
import type { PremiumStorefrontStyle } from "../src/store-design/builderTheme";
import { buildPublicPremiumStoreConfig } from "../src/store-design/publicConfig";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { categories, inventProducts } from "./storefrontGoods";

const photoFiles = import.meta.glob<string>("../backend/samples/photos/*.webp", { query: "?url", import: "default" });
const photos = await Promise.all(
  Object.values(photoFiles).map(async (load) => new URL(await load(), location.href).href),
);

/** A finished online store and its catalog, as buyers get it. */
export function inventDesignedStore(
  style: PremiumStorefrontStyle,
  productCount: number,
  more: { store?: object; settings?: object } = {},
) {
  const config = designSampleStore(style, new URL("/backend/samples/photos/scenes/", location.href).href);
  const { name, slogan } = config.brand;
  const store = { name, slogan, primaryColor: config.brand.primaryColor, whatsapp: "3001234567", ...more.store };
  const premiumStoreConfig = buildPublicPremiumStoreConfig(config, { ...store, publicSlug: config.slug });
  const products = inventProducts(productCount, { hasPhotos: false });
  const snapshot = { catalogId: config.slug, generatedAt: "2026-03-01", store, categories, products };
  const settings = {
    premiumStoreConfig,
    catalogWhatsAppCheckoutEnabled: true,
    allowPublicOrders: true,
    ...more.settings,
  };
  const catalog = toStorefrontCatalog({ ...snapshot, settings } as unknown as Partial<PublicCatalogSnapshot>);
  return { config, store, catalog };
}

export function addPhoto<Product extends { images: string[]; image: string }>(
  product: Product,
  place: number,
): Product {
  const photo = place % 11 === 8 ? "" : (photos[(place * 7) % photos.length] ?? "");
  return { ...product, image: photo, images: photo ? [photo] : [] };
}

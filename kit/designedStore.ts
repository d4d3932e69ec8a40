/*
 * Builds a designed store and its public catalog in memory. A sample design, or a template applied
 * to it, becomes the private config; from that come the public config and, together with invented
 * products, the catalog. The page's address also decides the result, through its query parameters.
 * Sample photos are resolved while the module loads, so importers wait for them before they can
 * call anything here.
 */
import type { PublicCatalogSnapshot } from "../src/catalog/snapshot/snapshotRecord";
import { toStorefrontCatalog } from "../src/catalog/snapshot/storefrontCatalog";
import { applyPremiumTemplate } from "../src/online-store/builder/templates/applyTemplate";
import { normalizePremiumBuilder } from "../src/store-design/builderDocument";
import type { PremiumStorefrontStyle } from "../src/store-design/builderTheme";
import { syncPremiumConfigFromBuilder } from "../src/store-design/editing/publication";
import { buildPublicPremiumStoreConfig } from "../src/store-design/publicConfig";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../src/store-design/storeConfig";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { categories, inventProducts } from "./storefrontGoods";

/**
 * Vite resolves this pattern at build time, so it has to stay a literal. Each entry is a function
 * that loads the URL of one photo.
 */
const photoFiles = import.meta.glob<string>("../backend/samples/photos/*.webp", { query: "?url", import: "default" });
/**
 * Promise.all keeps the order of the files, so a given place leads to the same photo on each load.
 */
const photos = await Promise.all(
  Object.values(photoFiles).map(async (load) => new URL(await load(), location.href).href),
);

export const kitchen = {
  enabled: true,
  location: { address: "Carrera 10 # 20-30", latitude: 4.65, longitude: -74.06 },
  guestFlow: { enabled: true, publicReservationsEnabled: true },
};

/**
 * Creates a finished online store and its catalog, as buyers see it. With "restaurante" in the address it belongs to a
 * restaurant.
 */
export function inventDesignedStore(
  style: PremiumStorefrontStyle,
  productCount: number,
  { templateId }: { templateId?: string | null } = {},
) {
  const sample = designSampleStore(style, new URL("/backend/samples/photos/scenes/", location.href).href);
  // Without a template id, be it null, undefined or empty, the sample stays as designed.
  const config = templateId ? beginWithTemplate(sample, templateId) : sample;
  const { name, slogan } = config.brand;
  // Only the presence of the parameter counts, so "restaurante=0" also makes a restaurant.
  const restaurant = new URLSearchParams(location.search).has("restaurante") ? kitchen : undefined;
  const businessType = restaurant && "restaurant";
  const store = { name, slogan, primaryColor: config.brand.primaryColor, whatsapp: "3001234567", businessType };
  const premiumStoreConfig = buildPublicPremiumStoreConfig(config, { ...store, publicSlug: config.slug });
  const products = inventProducts(productCount, { hasPhotos: false });
  const snapshot = { catalogId: config.slug, generatedAt: "2026-03-01", store, categories, products };
  const settings = {
    premiumStoreConfig,
    catalogWhatsAppCheckoutEnabled: true,
    allowPublicOrders: true,
    restaurant,
  };
  // The cast switches off type checking for the whole snapshot, so a wrong field shows up only at
  // run time.
  const catalog = toStorefrontCatalog({ ...snapshot, settings } as unknown as Partial<PublicCatalogSnapshot>);
  return { config, store, catalog };
}

/**
 * Applies a template to a store that nobody has designed yet. With "nueva" in the address, only the store's name is
 * known.
 */
function beginWithTemplate(sample: PremiumStoreConfig, templateId: string): PremiumStoreConfig {
  const { enabled, mode, status, approvalStatus, published, noindex, slug, brand } = sample;
  const { name, whatsapp, coverImageUrl, slogan, description } = brand;
  // The rename is needed: a local constant called location would hide the browser's location,
  // whose search is read on the next line.
  const { testimonials, policies, location: place } = sample;
  const isNew = new URLSearchParams(location.search).has("nueva");
  // Only the listed fields are carried over; the rest of the sample's design is dropped. For a new
  // store the spread of false adds nothing.
  const config = normalizePremiumStoreConfig({
    enabled,
    mode,
    status,
    approvalStatus,
    published,
    noindex,
    slug,
    ...(!isNew && { testimonials, policies, location: place }),
    brand: isNew ? { name, whatsapp } : { name, whatsapp, coverImageUrl, slogan, description },
  });
  // The order matters: the builder document is derived from the normalized config, the template
  // changes that document, and the sync then brings the result back into the config.
  const builder = applyPremiumTemplate(normalizePremiumBuilder(null, config), templateId, config);
  return syncPremiumConfigFromBuilder(config, builder);
}

export function addPhoto<Product extends { images: string[]; image: string }>(
  product: Product,
  place: number,
): Product {
  // Places 8, 19, 30 and so on get no photo. The others step through the list by seven: with 10
  // photos, places 0, 1 and 2 take photos 0, 7 and 4. Without photos the index is NaN and the
  // fallback gives an empty string.
  const photo = place % 11 === 8 ? "" : (photos[(place * 7) % photos.length] ?? "");
  return { ...product, image: photo, images: photo ? [photo] : [] };
}

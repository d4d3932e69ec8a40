import { useMemo } from "react";
import { resolveCatalogModes } from "../src/catalog/catalogModes";
import { getCatalogThemeStyle } from "../src/catalog/catalogTheme";
import { resolveOrderingModes } from "../src/catalog/orderingModes";
import type { PublicCatalogSnapshot } from "../src/catalog/snapshot/snapshotRecord";
import { toStorefrontCatalog } from "../src/catalog/snapshot/storefrontCatalog";
import { CatalogContactsDialog } from "../src/catalog/storefront/CatalogContactsDialog";
import { CatalogCurrency } from "../src/catalog/storefront/catalogMoney";
import { describeCatalogAbout, describeCatalogContacts } from "../src/catalog/storefront/storePresentation";
import { useCatalogNavigation } from "../src/catalog/storefront/useCatalogNavigation";
import { restaurantPilotVersion } from "../src/core/rules/restaurantMode";
import PremiumStorefrontPage from "../src/online-store/storefront/PremiumStorefrontPage";
import { resolveRestaurantMenuContext, restaurantCapabilityVersion } from "../src/restaurant/guest/menuContext";
import { type PremiumStorefrontStyle, premiumStorefrontStyles } from "../src/store-design/builderTheme";
import { buildPublicPremiumStoreConfig } from "../src/store-design/publicConfig";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { categories, inventProducts } from "./storefrontGoods";

const photoFiles = import.meta.glob<string>("../backend/samples/photos/*.webp", { query: "?url", import: "default" });

const options = new URLSearchParams(location.search);
const style = premiumStorefrontStyles.find((id) => id === options.get("tienda")) ?? "standard";
const isRestaurant = options.has("restaurante");
const restaurant = isRestaurant ? { businessType: "restaurant" } : {};
const photos = await Promise.all(
  Object.values(photoFiles).map(async (load) => new URL(await load(), location.href).href),
);
const KITCHEN = {
  enabled: true,
  location: { address: "Carrera 10 # 20-30", latitude: 4.65, longitude: -74.06 },
  guestFlow: { enabled: true, publicReservationsEnabled: true },
};
const capabilities = {
  verified: true,
  capabilityVersion: restaurantCapabilityVersion,
  pilotVersion: restaurantPilotVersion,
  transactionalOrdering: true,
  onlineOrdering: { status: "busy" },
  guestFlow: KITCHEN.guestFlow,
};
const catalog = inventStore(style, Number(options.get("productos") ?? 40));
const menu = isRestaurant ? { ...resolveRestaurantMenuContext(catalog, { capabilities }), visit: null } : null;

/**
 * A whole online store in one of the seven styles, without a backend:
 *
 *   /kit/?tienda=fashion-commerce&pagina=nosotros&productos=3000
 *
 * From there it goes by the addresses that stores have, which can't be loaded anew.
 */
export function OnlineStore() {
  const { navigation, view, details } = useCatalogNavigation(catalog.id);
  const modes = useMemo(() => ({ ...resolveCatalogModes(catalog, false), onlineStore: "open" as const }), []);
  const ordering = useMemo(() => resolveOrderingModes(catalog, null, menu), []);
  const contact = useMemo(() => describeCatalogContacts(catalog), []);
  const about = useMemo(() => describeCatalogAbout(catalog), []);
  const products = useMemo(() => inventProducts(catalog.items.length, { hasPhotos: false }).map(addPhoto), []);
  return (
    <CatalogCurrency value={catalog.currency}>
      <CatalogContactsDialog {...contact} className="min-h-dvh" style={getCatalogThemeStyle(catalog)}>
        <PremiumStorefrontPage
          {...{ catalog, modes, ordering, products, navigation, view, details }}
          isCurrent
          learnLack={() => {}}
          now={Date.now()}
          themeStyle={getCatalogThemeStyle(catalog)}
          contactUrl={contact.contactUrl}
          aboutPhotos={about.photos}
        />
      </CatalogContactsDialog>
    </CatalogCurrency>
  );
}

function inventStore(storefrontStyle: PremiumStorefrontStyle, count: number) {
  const config = designSampleStore(storefrontStyle, new URL("/backend/samples/photos/scenes/", location.href).href);
  const { name, slogan } = config.brand;
  const store = { name, slogan, primaryColor: config.brand.primaryColor, whatsapp: "3001234567", ...restaurant };
  const premiumStoreConfig = buildPublicPremiumStoreConfig(config, { ...store, publicSlug: config.slug });
  const products = inventProducts(count, { hasPhotos: false });
  const snapshot = { catalogId: config.slug, generatedAt: "2026-03-01", store, categories, products };
  const settings = {
    premiumStoreConfig,
    catalogWhatsAppCheckoutEnabled: true,
    allowPublicOrders: true,
    restaurant: isRestaurant ? KITCHEN : {},
  };
  const page = options.get("pagina");
  history.replaceState(null, "", `/tienda/${config.slug}${page ? `/${page}` : ""}${location.hash}`);
  return toStorefrontCatalog({ ...snapshot, settings } as unknown as Partial<PublicCatalogSnapshot>);
}

function addPhoto<Product extends { images: string[]; image: string }>(product: Product, place: number): Product {
  const photo = place % 11 === 8 ? "" : (photos[(place * 7) % photos.length] ?? "");
  return { ...product, image: photo, images: photo ? [photo] : [] };
}

import { useMemo } from "react";
import { resolveCatalogModes } from "../src/catalog/catalogModes";
import { getCatalogThemeStyle } from "../src/catalog/catalogTheme";
import { resolveOrderingModes } from "../src/catalog/orderingModes";
import { CatalogContactsDialog } from "../src/catalog/storefront/CatalogContactsDialog";
import { describeCatalogAbout, describeCatalogContacts } from "../src/catalog/storefront/storePresentation";
import { useCatalogNavigation } from "../src/catalog/storefront/useCatalogNavigation";
import { restaurantPilotVersion } from "../src/core/rules/restaurantMode";
import PremiumStorefrontPage from "../src/online-store/storefront/PremiumStorefrontPage";
import { resolveRestaurantMenuContext, restaurantCapabilityVersion } from "../src/restaurant/guest/menuContext";
import { type PremiumStorefrontStyle, premiumStorefrontStyles } from "../src/store-design/builderTheme";
import { addPhoto, inventDesignedStore, kitchen } from "./designedStore";
import { inventProducts } from "./storefrontGoods";

const options = new URLSearchParams(location.search);
const style = premiumStorefrontStyles.find((id) => id === options.get("tienda")) ?? "standard";
const isRestaurant = options.has("restaurante");
const capabilities = {
  verified: true,
  capabilityVersion: restaurantCapabilityVersion,
  pilotVersion: restaurantPilotVersion,
  transactionalOrdering: true,
  onlineOrdering: { status: "busy" },
  guestFlow: kitchen.guestFlow,
};
const catalog = openStore(style, Number(options.get("productos") ?? 40));
const menu = isRestaurant ? { ...resolveRestaurantMenuContext(catalog, { capabilities }), visit: null } : null;

/**
 * A whole online store in one of the seven styles, without a backend:
 *
 *   /kit/?tienda=fashion-commerce&pagina=nosotros&productos=3000
 *   /kit/?tienda&plantilla=boutique&nueva
 *
 * The second one is a new store with a template, of which only the name is known.
 *
 * Its links lead to the addresses of real stores, which can't be reloaded here.
 */
export function OnlineStore() {
  const { navigation, view, details } = useCatalogNavigation(catalog.id);
  const modes = useMemo(() => ({ ...resolveCatalogModes(catalog, false), onlineStore: "open" as const }), []);
  const ordering = useMemo(() => resolveOrderingModes(catalog, null, menu), []);
  const contact = useMemo(() => describeCatalogContacts(catalog), []);
  const about = useMemo(() => describeCatalogAbout(catalog), []);
  const products = useMemo(() => inventProducts(catalog.items.length, { hasPhotos: false }).map(addPhoto), []);
  return (
    <CatalogContactsDialog {...contact} className="min-h-dvh" style={getCatalogThemeStyle(catalog)}>
      <PremiumStorefrontPage
        catalog={catalog}
        modes={modes}
        ordering={ordering}
        products={products}
        navigation={navigation}
        view={view}
        details={details}
        isCurrent
        reload={() => {}}
        learnLack={() => {}}
        now={Date.now()}
        themeStyle={getCatalogThemeStyle(catalog)}
        contactUrl={contact.contactUrl}
        aboutPhotos={about.photos}
      />
    </CatalogContactsDialog>
  );
}

function openStore(style: PremiumStorefrontStyle, productCount: number) {
  const { config, catalog } = inventDesignedStore(style, productCount, {
    templateId: options.get("plantilla"),
  });
  const page = options.get("pagina");
  history.replaceState(null, "", `/tienda/${config.slug}${page ? `/${page}` : ""}${location.hash}`);
  return catalog;
}

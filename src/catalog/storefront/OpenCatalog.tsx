/*
 * Decides what a buyer gets to see of a loaded catalog: a message that the address can't be
 * served, or one of three store pages with the policies, order tracking and about windows around
 * it. Data flows one way, from the address and the catalog to `modes`, then to the ordering rules
 * and the product list, and from there into the chosen page. What is open comes from `view` and
 * `details`, and the windows change it through `navigation`. An order or payment in progress and a
 * paused store are checked before the message, because both must still reach a page.
 */
import { type ComponentType, useMemo } from "react";
import { isCatalogPaused } from "../../core/rules/storeStatus";
import { parseStoreSubdomainHost, reencodePathSegment } from "../../core/settings/storeAddresses";
import { type CatalogModes, listCatalogProducts, resolveCatalogModes } from "../catalogModes";
import { isWholesaleAddress } from "../catalogRouteState";
import { getCatalogThemeStyle } from "../catalogTheme";
import { resolveOrderingModes } from "../orderingModes";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";
import { CatalogAboutDialog } from "./buyersWindows";
import { CatalogUnavailableScreen } from "./CatalogClosedScreens";
import { CatalogContactsDialog } from "./CatalogContactsDialog";
import { CatalogPoliciesPage } from "./CatalogPoliciesPage";
import { CatalogStorePage } from "./CatalogStorePage";
import { useGoodsLack } from "./cart/useGoodsLack";
import type { CatalogLiveCheckoutSettings } from "./liveCheckoutSettings";
import { PausedStorePage } from "./PausedStorePage";
import { useRestaurantMenu } from "./restaurantMenu";
import { CatalogServices } from "./services/CatalogServices";
import { readStoreIdentity } from "./storeIdentity";
import { describeCatalogAbout, describeCatalogContacts } from "./storePresentation";
import { OrderTracking } from "./tracking/OrderTracking";
import { useCampaignDay } from "./useCampaignDay";
import { useCatalogNavigation } from "./useCatalogNavigation";
import type { StorePageProps } from "./useStorePage";

interface OpenCatalogProps {
  routeId: string;
  catalog: StorefrontCatalog;
  /**
   * This goes only into `resolveOrderingModes`, which also has to cope with null.
   */
  checkoutSettings: CatalogLiveCheckoutSettings | null;
  /** False for a copy from an earlier visit, which may lack new products. */
  isCurrent: boolean;
  /** Loads the catalog again. */
  reload: () => void;
  /**
   * Without it, an open online store is drawn with the ordinary `CatalogStorePage`.
   */
  OnlineStorePage?: ComponentType<StorePageProps>;
}

/** The catalog as the address shows it. While the store pauses it, buyers reach only what they have ordered before. */
export function OpenCatalog({
  routeId,
  catalog,
  checkoutSettings,
  isCurrent,
  reload,
  OnlineStorePage,
}: OpenCatalogProps) {
  const { navigation, view, details } = useCatalogNavigation(routeId);
  // The flag is true only for a catalog with campaigns. `now` is a dependency of the product list,
  // so a new value computes the list again.
  const now = useCampaignDay(catalog.promotionCampaigns.length > 0);
  const isWholesaleRoute = isWholesaleAddress();
  // The result is memoized because other memos depend on it. A new object at each render would
  // list all the products again each time.
  const modes = useMemo(() => resolveCatalogModes(catalog, isWholesaleRoute), [catalog, isWholesaleRoute]);
  const menu = useRestaurantMenu(catalog, modes.isRestaurant);
  const ordering = useMemo(
    () => resolveOrderingModes(catalog, checkoutSettings, menu),
    [catalog, checkoutSettings, menu],
  );
  const published = useMemo(() => listCatalogProducts(catalog, modes, now), [catalog, modes, now]);
  // The pages get this list, not `published`. `learnLack` is handed down with it, so that a page
  // can report goods that are lacking.
  const { products, learnLack } = useGoodsLack(published, catalog.generatedAt);
  const contact = useMemo(() => describeCatalogContacts(catalog), [catalog]);
  const about = useMemo(() => describeCatalogAbout(catalog), [catalog]);
  const themeStyle = useMemo(() => getCatalogThemeStyle(catalog), [catalog]);

  const isPaused = isCatalogPaused(catalog);
  // A buyer may come back from paying to a page that the store has closed meanwhile.
  const isAboutOrder = details.checkout !== undefined || view.trackingOpen;
  // For example, at an online store address whose store is closed, `details.checkout` makes this
  // empty and the store page is drawn with the payment. Once the checkout is gone, the next render
  // returns the message instead.
  const hindrance = isPaused || isAboutOrder ? "" : describeHindrance(modes, isWholesaleRoute);
  // The hooks of this component all stand above this return, since React needs the same hooks in
  // the same order at each render. A new hook belongs above it too.
  if (hindrance) {
    return (
      <>
        <CatalogUnavailableScreen
          message={hindrance}
          catalogUrl={modes.onlineStore === "closed" ? getPlainCatalogUrl(routeId) : undefined}
        />
        <CatalogServices catalog={catalog} />
      </>
    );
  }
  // Both conditions are needed: the address and settings must yield an open online store, and the
  // caller must have passed a component for it.
  const isOnlineStore = modes.onlineStore === "open" && OnlineStorePage !== undefined;
  const OpenStorePage = isOnlineStore ? OnlineStorePage : CatalogStorePage;
  // The pause wins over both kinds of page, even at an online store address.
  const StorePage = isPaused ? PausedStorePage : OpenStorePage;
  // This one flag both shows the policies and hides the store page, so that exactly one of them is
  // visible. If the store has no policies, their address shows the store page.
  const isPoliciesPage = !isPaused && modes.policies !== null && view.policiesOpen;
  return (
    <CatalogContactsDialog {...contact} className="min-h-dvh" style={themeStyle}>
      {modes.policies && isPoliciesPage && (
        <CatalogPoliciesPage
          storeName={readStoreIdentity(catalog).name}
          policies={modes.policies}
          contactUrl={contact.contactUrl}
          onBack={navigation.closeLayer}
        />
      )}
      {/* The page stays mounted, so that buyers find it as they left it. */}
      <div hidden={isPoliciesPage}>
        <StorePage
          {...{
            catalog,
            isCurrent,
            modes,
            ordering,
            products,
            learnLack,
            reload,
            navigation,
            view,
            details,
            now,
            themeStyle,
          }}
          contactUrl={contact.contactUrl}
          aboutPhotos={about.photos}
        />
      </div>
      {ordering.isTrackingEnabled && (
        <OrderTracking
          catalog={catalog}
          themeStyle={themeStyle}
          contacts={contact.contacts}
          restaurantMode={modes.isRestaurant}
          isPageOpen={view.trackingOpen}
          isOrdering={details.checkout !== undefined || view.cartOpen || view.formOpen}
          onOpenPage={() => navigation.open({ trackingOpen: true })}
          onClose={navigation.closeLayer}
        />
      )}
      {modes.canShowAbout && !isPaused && !isOnlineStore && view.aboutOpen && (
        <CatalogAboutDialog blocks={about.blocks} themeStyle={themeStyle} onClose={navigation.closeLayer} />
      )}
    </CatalogContactsDialog>
  );
}

/**
 * Returns the address of the catalog beside the online store, with the product that the link named. On a store's own host,
 * the catalog is the first page.
 */
const getPlainCatalogUrl = (routeId: string) =>
  (parseStoreSubdomainHost(location.hostname) ? "/" : `/catalogo/${reencodePathSegment(routeId)}`) + location.search;

/**
 * Returns an empty string when nothing stands in the way. The wholesale check comes first, so a
 * wholesale address in a store without wholesale gets that message whatever `onlineStore` says.
 */
function describeHindrance({ isWholesale, isRestaurant, onlineStore }: CatalogModes, isWholesaleRoute: boolean) {
  if (isWholesaleRoute && !isWholesale) return "El catalogo mayorista no esta disponible en esta tienda.";
  // Only "closed" blocks the page. Other values pass, so a plain catalog address is not held up by
  // an online store that is switched off.
  if (onlineStore !== "closed") return "";
  return isRestaurant
    ? "Menú online no disponible. Su publicación necesita estar activada, y también la visibilidad pública."
    : "Tienda online no disponible. Su publicación necesita estar activada, y también la indexación pública.";
}

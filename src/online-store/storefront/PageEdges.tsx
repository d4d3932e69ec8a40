/*
 * Draws the header and the footer of an online store's pages according to their owner's settings.
 * Both components receive the store's data, its look and its menus in three groups and spread them
 * over the props of the larger header and footer. A setting that is missing counts as shown. Parts
 * that are switched off are passed on as empty values, such as an empty address, an empty list or
 * no handler. Whether a section is shown at all isn't decided here but by the page, in
 * `FrameSection`.
 */
import { buildAbuseReportMailLink } from "../../catalog/abuseReport";
import { buildCatalogStateUrl } from "../../catalog/catalogRouteState";
import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import { getStoreSocialLinks } from "../../catalog/storeContacts";
import type { PremiumBuilderSection } from "../../store-design/builderSection";
import { PremiumStorefrontFooter } from "./footer/PremiumStorefrontFooter";
import { PremiumStorefrontHeader } from "./header/PremiumStorefrontHeader";
import type { SectionSurroundings, StorefrontHeaderProps } from "./storefrontProps";
import type { StoreMenus } from "./useStorePlace";
import { isPremiumStoreSectionEnabled } from "./viewData/storeContents";

/**
 * What changes as a buyer searches and orders. `PageHeader` collects these props with a rest
 * pattern, so a name added here reaches the header without another change.
 */
type Buyer = Pick<
  StorefrontHeaderProps,
  | "followLink"
  | "cartCount"
  | "onOpenCart"
  | "onSelectCategory"
  | "searchTerm"
  | "onSearchStart"
  | "onSearchChange"
  | "onSearchSubmit"
>;

interface PageHeaderProps extends Buyer {
  /** Undefined when the store has no designed pages. */
  section?: PremiumBuilderSection<"header">;
  store: SectionSurroundings;
  look: Pick<StorefrontHeaderProps, "storefrontStyle" | "palette">;
  menus: StoreMenus;
  /** True when the header scrolls away, because something else has to stay at the top. */
  isLoose?: boolean;
}

/** A page's header with the owner's settings. */
export function PageHeader({ section, store, look, menus, isLoose = false, ...buyer }: PageHeaderProps) {
  const { brand, config, categories, restaurantMode, contactUrl } = store;
  const { storefrontStyle, palette } = look;
  const { headerLinks, homeHref, productsHref } = menus;
  // Undefined without a designed section. The settings below are therefore compared with false, so
  // that a missing one leaves its part visible.
  const settings = section?.settings;
  // `buyer` is spread first so that the `onOpenCart` further down can replace the one in it. A
  // hidden logo is emptied in a copy, because the brand is shared with the rest of the page.
  // `isLoose` outranks the owner's choice: a header set to stay still scrolls away while it is
  // true.
  return (
    <PremiumStorefrontHeader
      {...buyer}
      restaurantMode={restaurantMode}
      contactUrl={contactUrl}
      storefrontStyle={storefrontStyle}
      palette={palette}
      homeHref={homeHref}
      productsHref={productsHref}
      brand={settings?.logoVisible === false ? { ...brand, logoUrl: "" } : brand}
      categories={isPremiumStoreSectionEnabled(config, "categories") ? categories : []}
      navigationLinks={headerLinks}
      onOpenCart={settings?.cartVisible === false ? undefined : buyer.onOpenCart}
      sticky={!isLoose && settings?.sticky !== false}
      presentation={settings}
    />
  );
}

interface PageFooterProps extends Pick<PageHeaderProps, "store" | "look" | "menus"> {
  section?: PremiumBuilderSection<"footer">;
  /**
   * Needed for the link to report abuse and for the social links, which aren't among the store's
   * data above.
   */
  catalog: StorefrontCatalog;
  /** True when buyers can look up their orders. */
  isTrackingEnabled: boolean;
}

/** The end of each page, with the parts that the owner wants to show. */
export function PageFooter({ section, store, look, menus, catalog, isTrackingEnabled }: PageFooterProps) {
  const { brand, restaurantMode, contactUrl, policiesUrl, onOpenPolicies } = store;
  const { storefrontStyle, palette } = look;
  const { footerLinks, termsHref } = menus;
  // The defaults cover a page without a footer section as well as settings that were never filled
  // in. Only undefined is replaced, so an explicit false stays.
  const { showPolicies = true, showSocial = true } = section?.settings ?? {};
  // The link to look up an order comes after the owner's links, in a new array that leaves the
  // menu untouched. `showPolicies` governs two addresses at once, that of the policies and that
  // for reporting abuse, while the terms are passed on either way.
  return (
    <PremiumStorefrontFooter
      brand={brand}
      restaurantMode={restaurantMode}
      contactUrl={contactUrl}
      storefrontStyle={storefrontStyle}
      palette={palette}
      termsHref={termsHref}
      onOpenPolicies={onOpenPolicies}
      navigationLinks={isTrackingEnabled ? [...footerLinks, describeOrderLink()] : footerLinks}
      abuseReportUrl={showPolicies ? buildAbuseReportMailLink(catalog, catalog.id) : ""}
      policiesUrl={showPolicies ? policiesUrl : ""}
      socialLinks={showSocial ? getStoreSocialLinks(catalog) : []}
    />
  );
}

/** The link to look up an order, which buyers expect where they bought. */
const describeOrderLink = () => ({
  id: "order-tracking",
  label: "Consulta tu pedido",
  href: buildCatalogStateUrl({ trackingOpen: true }),
});

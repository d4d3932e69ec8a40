import {
  type ComponentType,
  Fragment,
  lazy,
  type ReactNode,
  Suspense,
  startTransition,
  useEffect,
  useMemo,
  useState,
} from "react";
import { ActiveCampaignsBanner } from "../../catalog/storefront/merchandising/ActiveCampaignsBanner";
import { useSearchPreparation } from "../../catalog/storefront/products/productSearch";
import { KitchenStatus } from "../../catalog/storefront/restaurantMenu";
import { CatalogServices } from "../../catalog/storefront/services/CatalogServices";
import { type StorePageProps, useStorePage } from "../../catalog/storefront/useStorePage";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { normalizePromotionOffersTitle } from "../../pos/promotions/promotionCampaigns";
import type { PremiumBuilderSection } from "../../store-design/builderSection";
import { getSectionResponsiveClasses, getSectionResponsiveStyle } from "./builderSections/SectionFrame";
import { describeStorefront, findFrameSection } from "./describeStorefront";
import { LooseCartButton } from "./header/LooseCartButton";
import { collectPremiumPreloadImages, useImageWarmUp } from "./imageWarmUp";
import { KitchenNews } from "./KitchenNews";
import { PageFooter, PageHeader } from "./PageEdges";
import type { PremiumStoreHeadTagsProps } from "./PremiumStoreHeadTags";
import { beginsWithAnnouncement, isPartOfType, listPageParts } from "./pageParts";
import { PagePartView } from "./StorefrontBody";
import { loadWindowsAhead, StorefrontWindows } from "./StorefrontWindows";
import { StoreLook } from "./storeLook";
import { useStoreLinks } from "./useStoreLinks";
import { useStorePlace } from "./useStorePlace";
import { useStoreViews } from "./useStoreViews";
import { createWayToProducts } from "./wayToProducts";
import "./storefront.css";

/** Loaded after everything that buyers wait for. They miss nothing without it. */
const HeadTags = lazy(async (): Promise<{ default: ComponentType<PremiumStoreHeadTagsProps> }> => {
  await waitForIdlePage({ limitMs: 2_500, fallbackMs: 250 });
  return import("./PremiumStoreHeadTags").catch(() => ({ default: () => null }));
});

/**
 * Shows a store's catalog on the pages that its owner has designed. Products, cart and orders are the same as in the
 * plain catalog.
 */
export default function PremiumStorefrontPage(props: StorePageProps) {
  const { catalog, modes, ordering, products, navigation, view } = props;
  const { isRestaurant: restaurantMode } = modes;
  const storefront = describeStorefront(catalog);
  const { config, document, theme, brand } = storefront;
  const { storefrontStyle, palette } = theme;
  const page = useStorePage(props);
  const { steps, cart } = page;
  const place = useStorePlace(navigation, storefront, modes.policies !== null);
  const parts = useMemo(() => listPageParts(config, document, place.pageId), [config, document, place]);
  const mainList = parts.find(isCatalog);
  const productsHref = mainList ? "#premium-products" : place.productsHref;
  const { followLink, showSection } = useStoreLinks(navigation, place.basePath, productsHref);
  const { selectCategory } = steps;
  const { showProducts, showCategory } = useMemo(
    () => createWayToProducts(navigation, productsHref, selectCategory, showSection),
    [navigation, productsHref, selectCategory, showSection],
  );
  const { store, shelf } = useStoreViews(props, page, place.basePath, showCategory);
  const { searchTerm, setSearchTerm, takeSearchAlong } = useStoreSearch(place.pageId);
  const prepareSearch = useSearchPreparation(products);
  const isWhole = useLaterDrawing();
  const { aboutPhotos } = props;
  const sections = parts.filter((part) => typeof part !== "string");
  useImageWarmUp(collectPremiumPreloadImages({ brand, sections, products, aboutPhotos }));
  const cover = parts.find(isCover);
  const announcement = beginsWithAnnouncement(storefrontStyle) ? parts.find(isAnnouncement) : undefined;

  const header = findFrameSection(storefront, "header");
  const openCart = ordering.offersCart || ordering.isAtTable ? page.showCart : undefined;
  const cartCount = cart.lines.length + cart.gone.length;
  const footer = findFrameSection(storefront, "footer");
  const isProductPage = theme.productDetailMode === "page" && steps.openedProduct !== null;
  const look = { storefrontStyle, palette };
  const shop = {
    products,
    shelf,
    promotionOffersTitle: normalizePromotionOffersTitle(catalog.settings.promotionOffersTitle),
    mainListId: typeof mainList === "string" ? mainList : mainList?.id,
    search: { searchTerm, onSearchTermChange: setSearchTerm },
  };
  const viewMoreProducts = () => {
    setSearchTerm("");
    store.onClearCategory();
    showProducts();
  };
  return (
    <StoreLook value={theme}>
      {/* biome-ignore lint/a11y: links are followed here, which answer to the keyboard themselves */}
      <div
        id="premium-store-top"
        onClick={followLink}
        className={`premium-storefront-enter ${storefront.pageClassName}`}
        style={storefront.pageStyle}
        data-premium-json-runtime="true"
        data-quorvi-night={storefront.isDark || undefined}
        data-premium-builder-public-theme={document ? "true" : undefined}
        data-premium-builder-public-page={document ? place.pageId : undefined}
        data-premium-builder-public-page-status={place.status}
        data-premium-builder-public-page-fallback={place.notFound ? "home" : undefined}
        data-premium-storefront-style={storefrontStyle}
        data-premium-design-motion={storefront.motion}
      >
        {announcement && !isProductPage && <PagePartView store={store} shop={shop} part={announcement} />}
        <FrameSection section={header}>
          <PageHeader
            store={store}
            look={look}
            followLink={followLink}
            cartCount={cartCount}
            searchTerm={searchTerm}
            section={header}
            menus={place}
            onOpenCart={openCart}
            onSelectCategory={(categoryId) => {
              setSearchTerm("");
              showCategory(categoryId);
            }}
            onSearchChange={setSearchTerm}
            onSearchStart={prepareSearch}
            onSearchSubmit={() => {
              if (!mainList) takeSearchAlong();
              showProducts();
            }}
            // On a product's page the header scrolls away, since the page has its own bar that stays in reach.
            isLoose={isProductPage}
          />
        </FrameSection>
        {/* Kept in the page, only hidden: after closing a product, buyers find the store as they left it. */}
        <main inert={isProductPage} className={isProductPage ? "invisible h-0 overflow-hidden" : undefined}>
          {!cover && <h1 className="sr-only">{place.page?.title || brand.name}</h1>}
          <ActiveCampaignsBanner campaigns={page.campaigns} className="px-4 pt-3" />
          {(isWhole ? parts : parts.slice(0, FIRST_PARTS)).map((part) => (
            // Two pages may share a section, but not what a buyer has set in its list.
            <Fragment key={`${place.pageId} ${typeof part === "string" ? part : part.id}`}>
              {part !== announcement && <PagePartView part={part} store={store} shop={shop} />}
              {part === cover && restaurantMode && (
                <KitchenNews catalog={catalog} menu={ordering.menu} themeStyle={props.themeStyle} />
              )}
            </Fragment>
          ))}
        </main>
        {!isProductPage && (
          <LooseCartButton
            header={header}
            restaurantMode={restaurantMode}
            cartCount={cartCount}
            onOpenCart={openCart}
          />
        )}
        <StorefrontWindows {...props} page={page} storefront={storefront} onViewMoreProducts={viewMoreProducts} />
        {!isProductPage && isWhole && (
          <FrameSection section={footer}>
            <PageFooter
              store={store}
              look={look}
              catalog={catalog}
              section={footer}
              menus={place}
              isTrackingEnabled={ordering.isTrackingEnabled}
            />
          </FrameSection>
        )}
        {/* Leaves space for the cart's button beside it. */}
        {!isProductPage && <KitchenStatus menu={ordering.menu} className="my-3 mr-20 ml-4" />}
      </div>
      <CatalogServices
        catalog={catalog}
        products={products}
        modes={modes}
        view={view}
        product={steps.openedProduct}
        productToken={steps.openedToken}
        face={FACE}
      />
      <Suspense>
        <HeadTags catalog={catalog} page={place.page} product={steps.openedProduct} />
      </Suspense>
    </StoreLook>
  );
}

const FACE = { loadWindowsAhead };

/** Enough parts to fill a phone's screen when the first one is an announcement. */
const FIRST_PARTS = 2;

/**
 * Returns false at first, so that only the visible parts are drawn: a whole page takes seconds on a slow phone. The
 * rest is drawn later, without delaying a press.
 */
function useLaterDrawing(): boolean {
  const [isLater, setIsLater] = useState(false);
  useEffect(() => {
    void waitForIdlePage({ limitMs: 1_000, fallbackMs: 100 }).then(() => startTransition(() => setIsLater(true)));
  }, []);
  return isLater;
}

/** Holds what a buyer searches for. Another page begins without it, unless the buyer goes there for the results. */
function useStoreSearch(pageId: string) {
  const [searchTerm, setSearchTerm] = useState("");
  const [page, setPage] = useState({ pageId, isForResults: false });
  if (page.pageId !== pageId) {
    setPage({ pageId, isForResults: false });
    if (!page.isForResults) setSearchTerm("");
  }
  return { searchTerm, setSearchTerm, takeSearchAlong: () => setPage({ pageId, isForResults: true }) };
}

const isAnnouncement = isPartOfType("announcement");
const isCatalog = isPartOfType("catalog");
/** The cover contains the page's main heading. */
const isCover = isPartOfType("hero");

interface FrameSectionProps {
  section?: PremiumBuilderSection<"header" | "footer">;
  children: ReactNode;
}

/**
 * Applies the section's settings for each screen without adding a box, since a header stays at the top of the whole
 * page. The styles also recognise a page's header by this element.
 */
function FrameSection({ section, children }: FrameSectionProps) {
  if (section?.visible === false) return null;
  if (!section) return <div className="contents">{children}</div>;
  const { responsive } = section;
  return (
    <div
      className={`contents ${getSectionResponsiveClasses(responsive)}`}
      style={getSectionResponsiveStyle(responsive)}
    >
      {children}
    </div>
  );
}

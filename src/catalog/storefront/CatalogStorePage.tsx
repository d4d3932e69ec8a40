/*
 * Composes a store's page from its parts and decides what each kind of store gets. useStorePage
 * turns the props into the cart, the notice and the `steps` that move the buyer through the page,
 * and the parts below receive these as callbacks and values. `modes` and `ordering` switch
 * features on or off, often by passing undefined for a callback, upon which the header or the hero
 * leaves out its button. The functions after the component choose the hero's texts.
 */
import { useMemo } from "react";
import { normalizePromotionOffersTitle } from "../../pos/promotions/promotionCampaigns";
import { buildAbuseReportMailLink } from "../abuseReport";
import { buildCatalogStateUrl } from "../catalogRouteState";
import { findPromisedService } from "../orderingModes";
import { getStoreSocialLinks } from "../storeContacts";
import { CatalogFooter } from "./CatalogFooter";
import { PublicCatalogHeader } from "./CatalogHeader";
import { PublicCatalogHero } from "./CatalogHero";
import { BuyerOrder } from "./cart/BuyerOrder";
import { ActiveCampaignsBanner } from "./merchandising/ActiveCampaignsBanner";
import { OpenedProduct } from "./OpenedProduct";
import { EditorialCatalogView } from "./products/EditorialCatalogView";
import { PublicCatalogProductGrid } from "./products/ProductGrid";
import { RestaurantPlace } from "./restaurantDelivery/RestaurantPlace";
import { KitchenStatus } from "./restaurantMenu";
import { CatalogServices } from "./services/CatalogServices";
import { type StorePageProps, useStorePage } from "./useStorePage";

/** The whole page of a store: who it is, what it sells and how to contact it. */
export function CatalogStorePage(props: StorePageProps) {
  const { catalog, modes, ordering, products, navigation, view, now, contactUrl, themeStyle } = props;
  const { isRestaurant, isWholesale, displayStyle, policies } = modes;
  const { settings } = catalog;
  // Keeps the same array until the catalog changes, so that new links alone don't make the
  // memoized header and hero render again.
  const socialLinks = useMemo(() => getStoreSocialLinks(catalog), [catalog]);
  // The header's count adds the entries of `cart.lines` and `cart.gone`: 2 lines and 1 gone entry
  // show 3. Gone entries count too, so a cart that holds nothing else can still be opened.
  const { campaigns, steps, notice, tell, dismiss, cart, showCart } = useStorePage(props);
  // Two separate conditions. Either of them lets the buyer open the cart, and at a table it opens
  // even while empty, but products can be added only with `offersCart`.
  const { offersCart, isAtTable } = ordering;
  // Moves the social links as well as choosing the product view: the editorial page shows them in
  // the header and the others in the hero, so they don't appear twice.
  const isEditorial = displayStyle === "editorial";
  // Shared by the product lists and the opened product, so that both follow the same rules. A
  // restaurant turns the two payment settings off, whatever the store has chosen.
  const look = {
    restaurantMode: isRestaurant,
    showAllPaymentMethods: !isRestaurant && settings.showAllPaymentMethods,
    showCashOnDelivery: !isRestaurant && settings.showCashOnDelivery,
    watermarkSettings: catalog.catalogWatermark,
  };
  // The props that both product views take. The grid gets further ones below, for its categories
  // and product addresses. Without `offersCart`, `onAddProduct` is undefined.
  const content = {
    ...look,
    items: products,
    categories: catalog.categories,
    selectedCategoryId: steps.selectedCategoryId,
    promotionOffersTitle: normalizePromotionOffersTitle(settings.promotionOffersTitle),
    onSelectCategory: steps.selectCategory,
    onOpenProduct: steps.openProduct,
    onAddProduct: offersCart ? cart.add : undefined,
  };
  // A product is passed on as gone only if the address names one, it wasn't found and `isCurrent`
  // holds. Without that last condition, a product that isn't found would be reported as gone even
  // while `isCurrent` is false.
  return (
    <>
      <PublicCatalogHeader
        variant={displayStyle}
        catalog={catalog}
        title={isRestaurant ? "Explora nuestro menú" : undefined}
        socialLinks={isEditorial ? socialLinks : undefined}
        onOpenCart={offersCart || isAtTable ? showCart : undefined}
        cartLabel={isRestaurant ? "Pedido" : undefined}
        cartCount={cart.lines.length + cart.gone.length}
        opensEmptyCart={isAtTable}
      />
      <main className="mx-auto flex w-full max-w-6xl flex-col gap-5 px-4 pt-4">
        <ActiveCampaignsBanner campaigns={campaigns} />
        <PublicCatalogHero
          variant={displayStyle}
          catalog={catalog}
          contactUrl={contactUrl}
          aboutPhotos={props.aboutPhotos}
          socialLinks={isEditorial ? undefined : socialLinks}
          {...describeHero(props)}
          onOpenAbout={steps.openAbout}
          onOpenOrderTracking={ordering.isTrackingEnabled ? steps.openOrderTracking : undefined}
        />
        {isRestaurant && <RestaurantPlace catalog={catalog} menu={ordering.menu} themeStyle={themeStyle} />}
        {isWholesale && <WholesaleBanner storeName={catalog.storeName} />}
        {isEditorial ? (
          <EditorialCatalogView {...content} />
        ) : (
          <PublicCatalogProductGrid
            {...content}
            displayStyle={displayStyle === "list" ? "list" : "classic"}
            photoAspectRatio={catalog.photoAspectRatio}
            showCategoriesFirst={settings.showCategoriesFirst}
            showUncategorized={settings.showUncategorized}
            categoriesOpen={view.categoriesOpen}
            categoryCarouselAtEnd={isRestaurant}
            getProductUrl={steps.getProductUrl}
            onOpenCategories={steps.openCategories}
            onShowProducts={steps.showProducts}
            onBackToCategories={steps.returnToCategories}
          />
        )}
        <CatalogFooter
          contactUrl={contactUrl}
          showContact={!isRestaurant}
          abuseReportUrl={buildAbuseReportMailLink(catalog, catalog.id)}
          policiesUrl={policies ? buildCatalogStateUrl({ policiesOpen: true }) : ""}
          onOpenPolicies={steps.openPolicies}
        />
        <KitchenStatus menu={ordering.menu} className="mb-3" />
      </main>
      <OpenedProduct
        {...look}
        products={products}
        product={steps.openedProduct}
        isGone={props.isCurrent && view.productId !== "" && !steps.openedProduct}
        editorialMode={isEditorial}
        themeStyle={themeStyle}
        photoAspectRatio={catalog.photoAspectRatio}
        inCart={props.details.selection}
        onAddToCart={offersCart ? cart.add : undefined}
        onClose={navigation.closeLayer}
        onOpenRecommendedProduct={steps.openProduct}
        onViewMoreProducts={steps.showProducts}
      />
      <BuyerOrder
        catalog={catalog}
        modes={modes}
        ordering={ordering}
        cart={cart}
        view={view}
        navigation={navigation}
        steps={steps}
        now={now}
        themeStyle={themeStyle}
        notice={notice}
        tell={tell}
        dismiss={dismiss}
        learnLack={props.learnLack}
        reload={props.reload}
        checkout={props.details.checkout}
      />
      <CatalogServices
        catalog={catalog}
        products={products}
        modes={modes}
        view={view}
        product={steps.openedProduct}
        productToken={steps.openedToken}
      />
    </>
  );
}

/** Describes what buyers can do here. Undefined where everything is possible, as in most shops. */
function introduceShop(takesOrders: boolean, hasChat: boolean): string | undefined {
  // Undefined makes the hero use its own default, which mentions both orders and WhatsApp. The
  // other three sentences leave out what the store lacks: with orders but no chat, the buyer reads
  // "Explora productos y arma tu pedido."
  if (hasChat) return takesOrders ? undefined : "Explora productos y habla directo por WhatsApp.";
  return takesOrders ? "Explora productos y arma tu pedido." : "Explora nuestros productos.";
}

/**
 * Returns the hero's props that depend on the kind of store. They are spread into the hero, so a
 * key left out here, such as `hideAbout` for a shop, keeps the hero's own behaviour.
 */
function describeHero(props: StorePageProps) {
  const { modes, catalog, ordering, contactUrl } = props;
  const { isRestaurant, isWholesale } = modes;
  const { isOrderingEnabled } = ordering;
  if (!isRestaurant) {
    // The store's slogan goes before the generated sentence. The `||` lets an empty slogan give
    // way too, which `??` would not.
    return {
      eyebrow: isWholesale ? "Catalogo mayorista" : "Catalogo",
      descriptionFallback: catalog.catalogSlogan || introduceShop(isOrderingEnabled, contactUrl !== ""),
    };
  }
  // The chat is hidden here, and the page also hides it in the footer for restaurants, so a change
  // to one place should consider the other.
  return {
    eyebrow: "Restaurante",
    descriptionFallback: describeMenu(props),
    restaurantMode: true,
    hideContactAction: true,
    hideAbout: true,
  };
}

/**
 * Picks the sentence by what the buyer can do with the menu: look at it, order at the table or
 * have the food delivered.
 */
function describeMenu({ catalog, ordering: { offersCart, menu } }: StorePageProps): string {
  // Tested first, so that a table's menu without a cart doesn't invite the buyer to send an order.
  if (!offersCart) return "Explora nuestro menú y antójate de nuestras delicias.";
  // A given menu decides by itself whether it belongs to a table. Without one the catalog's
  // promised service is asked, where a `tableLabel` that isn't empty means a table.
  const isAtTable = menu ? menu.isTableMenu : findPromisedService(catalog).tableLabel !== "";
  return isAtTable ? "Explora nuestro menú, selecciona y envía tu pedido." : "Explora nuestro menú y pide a domicilio.";
}

/**
 * An empty name becomes "la tienda", so that the sentence doesn't break off after "de".
 */
function WholesaleBanner({ storeName }: { storeName: string }) {
  return (
    <section className="flex items-center gap-3 rounded-card border border-line bg-surface-2 px-4 py-3">
      <div className="min-w-0 flex-1">
        <p className="font-semibold">Compra para negocio</p>
        <p className="text-muted text-small">Precios mayoristas de {storeName || "la tienda"}</p>
      </div>
      <span className="rounded-full bg-brand px-3 py-1 font-semibold text-caption text-on-brand">Mayorista</span>
    </section>
  );
}

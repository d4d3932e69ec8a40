/*
 * Places the dialogs of the store beside the page and hands each its data and actions. What is
 * open is decided outside: the view and the steps say so, and the product and the about dialog
 * close through navigation.closeLayer. The code of four windows is split off with lateWindow and
 * can be fetched early by loadWindowsAhead. OpenedProduct and BuyerOrder receive their windows as
 * components, while the about dialog is rendered here directly.
 */
import { BuyerOrder } from "../../catalog/storefront/cart/BuyerOrder";
import { lateWindow } from "../../catalog/storefront/lateWindow";
import { OpenedProduct } from "../../catalog/storefront/OpenedProduct";
import type { ProductDetailProps } from "../../catalog/storefront/storefrontProps";
import type { StorePage, StorePageProps } from "../../catalog/storefront/useStorePage";
import type { Storefront } from "./describeStorefront";

/**
 * The module exports the component by name, so it is repacked as a default export, the shape that
 * the other three modules already have.
 */
const ProductDetail = lateWindow(async () => ({
  default: (await import("./detail/PremiumProductDetail")).PremiumProductDetail,
}));
const StoreAboutDialog = lateWindow(() => import("./StoreAboutDialog"));
const CartDrawer = lateWindow(() => import("./cart/PremiumCartDrawer"));
const CustomerDataForm = lateWindow(() => import("./PremiumCustomerDataForm"));

/** Loads the dialogs ahead, so that they also open without a network. */
export async function loadWindowsAhead(): Promise<void> {
  // A window added above with lateWindow must also be listed here, or it won't be loaded ahead.
  const windows = [ProductDetail, StoreAboutDialog, CartDrawer, CustomerDataForm];
  // Waits for all four and never rejects because of a failed download, so one missing window
  // doesn't keep the others from loading.
  await Promise.allSettled(windows.map(({ loadAhead }) => loadAhead()));
}

interface StorefrontWindowsProps extends StorePageProps {
  page: StorePage;
  storefront: Storefront;
  onViewMoreProducts: () => void;
}

/** The dialogs of an online store: a product, the information about the store, and the order. */
export function StorefrontWindows({ page, storefront, onViewMoreProducts, ...props }: StorefrontWindowsProps) {
  // A product counts as gone when the view names an id, no product was found for it and isCurrent
  // is true. With the id "p1" and no product, isGone stays false until isCurrent holds, so data
  // that isn't current doesn't report a loss.
  const { catalog, modes, ordering, products, navigation, view, details } = props;
  const { isRestaurant: restaurantMode } = modes;
  const { steps, cart, notice, tell, dismiss } = page;
  const { brand, windowStyle } = storefront;
  return (
    <>
      <OpenedProduct
        products={products}
        product={steps.openedProduct}
        isGone={props.isCurrent && view.productId !== "" && !steps.openedProduct}
        restaurantMode={restaurantMode}
        showAllPaymentMethods={!restaurantMode && catalog.settings.showAllPaymentMethods}
        showCashOnDelivery={!restaurantMode && catalog.settings.showCashOnDelivery}
        watermarkSettings={catalog.catalogWatermark}
        photoAspectRatio={catalog.photoAspectRatio}
        themeStyle={windowStyle}
        inCart={details.selection}
        onAddToCart={ordering.offersCart ? cart.add : undefined}
        onClose={navigation.closeLayer}
        onOpenRecommendedProduct={steps.openProduct}
        onViewMoreProducts={onViewMoreProducts}
        Detail={OpenedDetail}
      />
      {view.aboutOpen && (
        <StoreAboutDialog
          brand={brand}
          restaurantMode={restaurantMode}
          windowStyle={windowStyle}
          photos={props.aboutPhotos}
          onClose={navigation.closeLayer}
        />
      )}
      <BuyerOrder
        catalog={catalog}
        modes={modes}
        ordering={ordering}
        cart={cart}
        view={view}
        navigation={navigation}
        steps={steps}
        notice={notice}
        tell={tell}
        dismiss={dismiss}
        now={props.now}
        themeStyle={windowStyle}
        learnLack={props.learnLack}
        reload={props.reload}
        checkout={details.checkout}
        CartWindow={CartDrawer}
        BuyerFormWindow={CustomerDataForm}
      />
    </>
  );
}

/**
 * Renders nothing without a product, so ProductDetail is mounted only when there is one to show.
 * Defined outside the component to keep its identity, since a new function on each render would
 * remount the dialog and lose its state.
 */
const OpenedDetail = (props: ProductDetailProps) => props.product && <ProductDetail {...props} />;

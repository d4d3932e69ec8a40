/*
 * Chooses how an opened product is framed and laid out, then hands one bundle of props down to the
 * pieces that draw it. The store's style and page-or-dialog mode come from the StoreLook context;
 * the product and the restaurant flag come from the caller. The outer component settles frame,
 * words and look, and Contents adds the buyer's state, which the layout and the buy bar share.
 */
import { memo, use } from "react";
import { useOpenDetail } from "../../../catalog/storefront/products/detail/openDetail";
import type { StoreProductDetailProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { BuyBar } from "./BuyBar";
import { CompactDetail } from "./CompactDetail";
import { DetailPage, DetailWindow } from "./DetailFrames";
import { detailLooks } from "./detailLooks";
import { restaurantWords, shopWords } from "./detailWords";
import type { StoreDetailProps } from "./storeDetail";
import { WideDetail } from "./WideDetail";

/** Shows the opened product, in a dialog over the store's page or as a page of its own. */
export const PremiumProductDetail = memo(function PremiumProductDetail(props: StoreProductDetailProps) {
  const { storefrontStyle, productDetailMode } = use(StoreLook);
  const { product, restaurantMode = false } = props;
  if (!product) return null;
  const isPage = productDetailMode === "page";
  const Frame = isPage ? DetailPage : DetailWindow;
  const words = restaurantMode ? restaurantWords : shopWords;
  // The entries after the spread override it, so the parts below get a product that is present and
  // a restaurantMode that is false rather than undefined.
  const detail: StoreDetailProps = {
    ...props,
    product,
    restaurantMode,
    words,
    isPage,
    look: detailLooks[storefrontStyle],
  };
  // The key ties the frame and its contents to one product id: opening another product mounts them
  // anew, so no state carries over.
  return (
    <Frame key={product.id} {...detail}>
      <Contents {...detail} />
    </Frame>
  );
});

function Contents(props: StoreDetailProps) {
  // Called once here and passed on as opened, so that the layout and the buy bar work from the
  // same choice. Calling it in each of them would give two separate states.
  const opened = useOpenDetail(props);
  const { isWide } = props.look;
  const Layout = isWide ? WideDetail : CompactDetail;
  return (
    <div
      data-premium-product-display-mode={props.isPage ? "page" : "modal"}
      data-premium-product-layout={isWide ? "modern-commerce" : undefined}
      className="flex min-h-full flex-col"
    >
      <div className={`flex flex-1 flex-col gap-8 pb-8 lg:gap-10 lg:pt-6 ${props.isPage ? "" : "lg:px-8"}`}>
        <Layout {...props} opened={opened} />
      </div>
      <BuyBar {...props} opened={opened} />
    </div>
  );
}

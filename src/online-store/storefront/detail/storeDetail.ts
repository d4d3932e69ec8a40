import type { useOpenDetail } from "../../../catalog/storefront/products/detail/openDetail";
import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import type { StoreProductDetailProps } from "../storefrontProps";
import type { DetailLook } from "./detailLooks";
import type { DetailWords } from "./detailWords";

/** An opened product with the look and the texts of its store. */
export interface StoreDetailProps extends StoreProductDetailProps {
  product: StorefrontProduct;
  restaurantMode: boolean;
  look: DetailLook;
  words: DetailWords;
  /** True when the product is shown as a page, and false in a dialog. */
  isPage: boolean;
}

/** The props of a layout, including what the buyer has chosen. */
export interface DetailLayoutProps extends StoreDetailProps {
  opened: ReturnType<typeof useOpenDetail>;
}

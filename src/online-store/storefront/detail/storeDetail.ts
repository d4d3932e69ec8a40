import type { useOpenDetail } from "../../../catalog/storefront/products/detail/openDetail";
import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import type { StoreProductDetailProps } from "../storefrontProps";
import type { DetailLook } from "./detailLooks";
import type { DetailWords } from "./detailWords";

/** An opened product, with how its store shows it and speaks of it. */
export interface StoreDetailProps extends StoreProductDetailProps {
  product: StorefrontProduct;
  restaurantMode: boolean;
  look: DetailLook;
  words: DetailWords;
  /** It stands in the store's page, and not over it. */
  isPage: boolean;
}

/** Of a layout: with what the buyer has chosen of the product. */
export interface DetailLayoutProps extends StoreDetailProps {
  opened: ReturnType<typeof useOpenDetail>;
}

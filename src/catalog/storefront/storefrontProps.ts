import type { CSSProperties } from "react";
import type { CatalogWatermarkSettings } from "../../inventory/media/watermark/watermarkSettings";
import type { ProductCatalogOffer } from "../../pos/promotions/catalogPromotions";
import type { PhotoAspectRatio } from "../../ui/images/logoFrame";
import type { CatalogDisplayStyle } from "../displayStyle";
import type { SnapshotCategory } from "../snapshot/snapshotRecord";
import type { StorefrontCatalog, StorefrontItem } from "../snapshot/storefrontCatalog";

/**
 * The properties of the parts of a catalog's page. They show the catalog and tell the page what a buyer chose. Only the
 * page knows the address, and so what is open. A part offers to order only if it is given the handlers for it.
 */

/** The reduction that a campaign, or a restaurant's offer for certain hours, gives on a product. */
export type ProductOffer = Pick<ProductCatalogOffer, "price" | "regularPrice" | "savings" | "badge" | "percentage"> &
  Partial<Pick<ProductCatalogOffer, "type" | "requiresCode">>;

export interface StorefrontProduct extends StorefrontItem {
  promotionPresentation?: ProductOffer | null;
  /** True when the prices are those for other businesses. */
  wholesaleCatalogItem?: true;
}

/**
 * What a buyer chose of a product: the keys of its variant and add-ons. A key is the id, or the name if there is no id.
 */
export interface ProductSelection {
  variantId: string;
  addonIds: readonly string[];
}

export interface SocialLink {
  network: string;
  url: string;
}

export interface AcceptedPayments {
  showAllPaymentMethods?: boolean;
  showCashOnDelivery?: boolean;
}

/** The properties of the bar above the catalog. */
export interface CatalogHeaderProps {
  variant?: CatalogDisplayStyle;
  catalog: StorefrontCatalog;
  title?: string;
  /** The links to social networks. Only the editorial bar shows them. */
  socialLinks?: readonly SocialLink[];
  /** Opens the cart. Without this handler, no cart is shown. */
  onOpenCart?: () => void;
  cartLabel?: string;
  /** The number of lines in the cart, not of units. */
  cartCount?: number;
  /** True if an empty cart can be opened too. Guests at a table ask for their bill there. */
  opensEmptyCart?: boolean;
}

/** The properties of the store's introduction. */
export interface CatalogHeroProps {
  variant?: CatalogDisplayStyle;
  catalog: StorefrontCatalog;
  /** The address of the chat. Empty for a store that nobody can write to. */
  contactUrl: string;
  aboutPhotos?: readonly string[];
  socialLinks?: readonly SocialLink[];
  eyebrow?: string;
  descriptionFallback?: string;
  restaurantMode?: boolean;
  hideContactAction?: boolean;
  hideAbout?: boolean;
  onOpenAbout: () => void;
  onOpenOrderTracking?: () => void;
}

/** The properties of the list of products, in any of its styles. */
export interface CatalogProductsProps extends AcceptedPayments {
  items: readonly StorefrontProduct[];
  categories: readonly SnapshotCategory[];
  /** The id of a category, "todos" or "__uncategorized__". */
  selectedCategoryId: string;
  restaurantMode?: boolean;
  promotionOffersTitle?: string;
  watermarkSettings: CatalogWatermarkSettings;
  onSelectCategory: (categoryId: string) => void;
  onOpenProduct: (product: StorefrontProduct) => void;
  onAddProduct?: (product: StorefrontProduct) => void;
}

/** The properties of the classic cards and the plain list. */
export interface ProductGridProps extends CatalogProductsProps {
  displayStyle?: Exclude<CatalogDisplayStyle, "editorial">;
  photoAspectRatio?: PhotoAspectRatio;
  showCategoriesFirst?: boolean;
  showUncategorized?: boolean;
  /** True when the buyer asked for the category cards. */
  categoriesOpen?: boolean;
  categoryCarouselAtEnd?: boolean;
  getProductUrl: (product: StorefrontProduct) => string;
  onOpenCategories: () => void;
  onShowProducts: () => void;
  onBackToCategories: () => void;
}

/** The properties of an opened product. */
export interface ProductDetailProps extends AcceptedPayments {
  /** The product. Null when none is open. */
  product: StorefrontProduct | null;
  selection: ProductSelection;
  restaurantMode?: boolean;
  editorialMode?: boolean;
  /** The catalog's colours, which dialogs don't inherit because they lie outside the page's own element. */
  themeStyle: CSSProperties;
  photoIndex: number;
  photoAspectRatio?: PhotoAspectRatio;
  recommendedProducts: readonly StorefrontProduct[];
  watermarkSettings: CatalogWatermarkSettings;
  onClose: () => void;
  onMovePhoto: (step: 1 | -1) => void;
  onPhotoIndexChange: (index: number) => void;
  onVariantChange: (variantKey: string) => void;
  onAddonToggle: (addonKey: string, isChosen: boolean) => void;
  onAddToCart?: (product: StorefrontProduct, selection: ProductSelection, quantity: number) => void;
  onOpenRecommendedProduct: (product: StorefrontProduct) => void;
  onViewMoreProducts: () => void;
}

import type { CSSProperties } from "react";
import type { CatalogWatermarkSettings } from "../../inventory/media/watermark/watermarkSettings";
import type { ProductCatalogOffer } from "../../pos/promotions/catalogPromotions";
import type { PhotoAspectRatio } from "../../ui/images/logoFrame";
import type { CatalogDisplayStyle } from "../displayStyle";
import type { SnapshotCategory } from "../snapshot/snapshotRecord";
import type { StorefrontCatalog, StorefrontItem } from "../snapshot/storefrontCatalog";

/**
 * What the parts of a catalog's page get from it. They show the catalog and tell the page what a buyer chose; the page alone
 * knows the address, and so what is open. Ordering shows where its handlers are given, and nowhere else.
 */

/** What a campaign, or a restaurant's hour, takes off a product. */
export type ProductOffer = Pick<ProductCatalogOffer, "price" | "regularPrice" | "savings" | "badge" | "percentage"> &
  Partial<Pick<ProductCatalogOffer, "type">>;

export interface StorefrontProduct extends StorefrontItem {
  promotionPresentation?: ProductOffer | null;
  /** Its prices are those for other businesses. */
  wholesaleCatalogItem?: true;
}

/** What a buyer chose of a product: the keys of its variant and add-ons, which are their ids, or names without one. */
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

/** Of the bar above the catalog. */
export interface CatalogHeaderProps {
  variant?: CatalogDisplayStyle;
  catalog: StorefrontCatalog;
  title?: string;
  /** Only the editorial bar shows them. */
  socialLinks?: readonly SocialLink[];
  /** Without it there is no cart. */
  onOpenCart?: () => void;
  cartLabel?: string;
  /** Lines, not units. */
  cartCount?: number;
}

/** Of the store's introduction. */
export interface CatalogHeroProps {
  variant?: CatalogDisplayStyle;
  catalog: StorefrontCatalog;
  /** Empty in a store that nobody can write to. */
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

/** Of the products, however the store shows them. */
export interface CatalogProductsProps extends AcceptedPayments {
  items: readonly StorefrontProduct[];
  categories: readonly SnapshotCategory[];
  /** A category's id, "todos" or "__uncategorized__". */
  selectedCategoryId: string;
  restaurantMode?: boolean;
  promotionOffersTitle?: string;
  watermarkSettings: CatalogWatermarkSettings;
  onSelectCategory: (categoryId: string) => void;
  onOpenProduct: (product: StorefrontProduct) => void;
  onAddProduct?: (product: StorefrontProduct) => void;
}

/** Of the classic cards and the list. */
export interface ProductGridProps extends CatalogProductsProps {
  displayStyle?: Exclude<CatalogDisplayStyle, "editorial">;
  photoAspectRatio?: PhotoAspectRatio;
  showCategoriesFirst?: boolean;
  showUncategorized?: boolean;
  /** The buyer asked for the category cards. */
  categoriesOpen?: boolean;
  categoryCarouselAtEnd?: boolean;
  getProductUrl: (product: StorefrontProduct) => string;
  onOpenCategories: () => void;
  onShowProducts: () => void;
  onBackToCategories: () => void;
}

/** Of one product, opened. */
export interface ProductDetailProps extends AcceptedPayments {
  /** Nothing is open without one. */
  product: StorefrontProduct | null;
  selection: ProductSelection;
  restaurantMode?: boolean;
  editorialMode?: boolean;
  /** The catalog's colours: dialogs lie outside the page's own element. */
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

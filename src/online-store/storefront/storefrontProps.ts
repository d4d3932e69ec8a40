import type { CSSProperties, ReactNode } from "react";
import type { BuyerFormDialogProps } from "../../catalog/storefront/cart/BuyerFormDialog";
import type { CartDialogProps } from "../../catalog/storefront/cart/CartDialog";
import type { ProductDetailProps, StorefrontProduct } from "../../catalog/storefront/storefrontProps";
import type { CatalogWatermarkSettings } from "../../inventory/media/watermark/watermarkSettings";
import type { PremiumBuilderSection } from "../../store-design/builderSection";
import type { PremiumPalette, PremiumStorefrontStyle } from "../../store-design/builderTheme";
import type { PremiumShownLink } from "../../store-design/navigation";
import type { ProductCollectionSettings } from "../../store-design/productCollection/collectionSettings";
import type { PremiumSectionSettings } from "../../store-design/sectionSettings/sectionSettings";
import type { PremiumSectionType } from "../../store-design/sectionTypes";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";
import type { PremiumStorefrontTheme } from "../../store-design/storefrontTheme";
import type { StoreCategory } from "./viewData/shownProducts";
import type { PremiumStorefrontBrand } from "./viewData/storefrontBrand";

/**
 * What the parts of an online store's page get from it. They draw it and tell the page what a buyer chose; where a link leads,
 * what is open and what lies in the cart is known to the page alone. Ordering shows where its handlers are given, and nowhere
 * else.
 */

/** Of the bar at the top. */
export interface StorefrontHeaderProps {
  /** Without its logo where the owner hides it. */
  brand: PremiumStorefrontBrand;
  restaurantMode: boolean;
  storefrontStyle: PremiumStorefrontStyle;
  palette: PremiumPalette;
  /** Empty where the store's first page shows none. */
  categories: readonly StoreCategory[];
  /** At most eight. Empty for a store without designed pages. */
  navigationLinks: readonly PremiumShownLink[];
  homeHref: string;
  productsHref: string;
  contactUrl: string;
  /** Lines, not units. */
  cartCount: number;
  onOpenCart?: () => void;
  onSelectCategory: (categoryId: string) => void;
  searchTerm: string;
  onSearchChange: (term: string) => void;
  /** Shows the products. */
  onSearchSubmit: () => void;
  /** Stays at the top while the page scrolls. */
  sticky: boolean;
  /** Undefined without designed pages. */
  presentation?: PremiumSectionSettings<"header">;
}

export interface StorefrontFooterProps {
  brand: PremiumStorefrontBrand;
  restaurantMode: boolean;
  storefrontStyle: PremiumStorefrontStyle;
  palette: PremiumPalette;
  contactUrl: string;
  /** Both empty where the owner hides them. */
  abuseReportUrl: string;
  policiesUrl: string;
  onOpenPolicies: () => void;
  navigationLinks: readonly PremiumShownLink[];
  /** The store's profiles in social networks; empty where the owner hides them. */
  socialLinks: readonly { network: string; url: string }[];
  presentation?: PremiumSectionSettings<"footer">;
}

/** What buyers can do with any product that is listed. */
export interface ShelfProps {
  /** Those that buyers may see, with what campaigns take off. */
  items: readonly StorefrontProduct[];
  restaurantMode: boolean;
  storefrontStyle: PremiumStorefrontStyle;
  watermarkSettings: CatalogWatermarkSettings;
  getProductUrl: (product: StorefrontProduct) => string;
  onOpenProduct: (product: StorefrontProduct) => void;
  onAddProduct?: (product: StorefrontProduct) => void;
}

export interface ProductCardProps extends Omit<ShelfProps, "items" | "storefrontStyle" | "getProductUrl"> {
  item: StorefrontProduct;
  productUrl: string;
  variant: PremiumStorefrontStyle;
  layout?: "grid" | "list";
  /** Its photo is among the first things to be seen. */
  priority?: boolean;
}

/** The owner's best products, chosen by the page. */
export interface FeaturedProductsProps extends ShelfProps {
  settings?: PremiumSectionSettings<"featuredProducts">;
}

/** A whole list, with what buyers narrow it down by. */
export interface ProductCollectionProps extends ShelfProps {
  settings: ProductCollectionSettings;
  categories: readonly StoreCategory[];
  /** The page knows the category, as its address has it. Undefined for a list that keeps its own. */
  selectedCategoryId?: string;
  onSelectCategory?: (categoryId: string) => void;
  onClearCategory?: () => void;
  /** Shared with the header's field. Undefined for a list with its own. */
  searchTerm?: string;
  onSearchTermChange?: (term: string) => void;
  /** Names the list in the address. */
  urlStateNamespace: string;
  /** On wide screens. */
  columns?: number;
}

/** Of one product, opened: over the store, or as a page of its own. */
export interface StoreProductDetailProps extends ProductDetailProps {
  product: StorefrontProduct;
  storefrontStyle: PremiumStorefrontStyle;
  displayMode: "modal" | "page";
}

/** The windows of an order stand outside the page: `use(StorefrontStyle)` tells them how it looks. */
export type CartDrawerProps = CartDialogProps;
export type CustomerDataFormProps = BuyerFormDialogProps;

/** What a section may need besides its own settings. */
export interface SectionView {
  config: PremiumStoreConfig;
  brand: PremiumStorefrontBrand;
  theme: PremiumStorefrontTheme;
  restaurantMode: boolean;
  /** Empty in a store that nobody can write to. */
  contactUrl: string;
  categories: readonly StoreCategory[];
  selectedCategoryId: string;
  onSelectCategory: (categoryId: string) => void;
  onClearCategory: () => void;
  onOpenAbout: () => void;
  /** Since when the products are as they are shown. */
  updatedLabel: string;
  /** Has Quorvi's mark. */
  isApproved: boolean;
  /** Products of a list that stands inside a freely built section. */
  renderProducts: (section: PremiumBuilderSection, node: unknown, settings: unknown) => ReactNode;
}

/** Without settings it stands on the first page of a store that has designed none. */
export interface SectionProps<Type extends PremiumSectionType> {
  settings?: PremiumSectionSettings<Type>;
  sectionId?: string;
  view: SectionView;
}

export type PageStyle = CSSProperties;

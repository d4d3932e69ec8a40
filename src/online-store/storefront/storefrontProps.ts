import type { HTMLAttributes, MouseEvent } from "react";
import type { BuyerFormDialogProps } from "../../catalog/storefront/cart/BuyerFormDialog";
import type { CartDialogProps } from "../../catalog/storefront/cart/CartDialog";
import type { ProductDetailProps, SocialLink, StorefrontProduct } from "../../catalog/storefront/storefrontProps";
import type { CatalogWatermarkSettings } from "../../inventory/media/watermark/watermarkSettings";
import type { PremiumPalette, PremiumStorefrontStyle } from "../../store-design/builderTheme";
import type { PremiumShownLink } from "../../store-design/navigation";
import type { ProductCollectionSettings } from "../../store-design/productCollection/collectionSettings";
import type { PremiumSectionSettings } from "../../store-design/sectionSettings/sectionSettings";
import type { PremiumPublicSectionType } from "../../store-design/sectionTypes";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";
import type { StoreCategory } from "./viewData/shownProducts";
import type { PremiumStorefrontBrand } from "./viewData/storefrontBrand";

/**
 * What the parts of an online store's page get from it. They draw it and tell the page what a buyer chose; where a link leads,
 * what is open and what lies in the cart is known to the page alone. Links inside the store are plain ones: the page follows
 * them without being loaded anew. Ordering shows where its handlers are given, and nowhere else.
 */

/** Of the store's menu. */
export interface PageLink extends Pick<PremiumShownLink, "id" | "label" | "href"> {
  /** Its page is open. */
  isCurrent?: boolean;
  /** Of its element, in the designer. */
  attributes?: HTMLAttributes<HTMLAnchorElement>;
}

/** What the header and the footer say alike. */
interface StorefrontFrame {
  brand: PremiumStorefrontBrand;
  restaurantMode: boolean;
  storefrontStyle: PremiumStorefrontStyle;
  palette: PremiumPalette;
  /** Empty in a store that nobody can write to. */
  contactUrl: string;
  /** Empty for a store without designed pages. */
  navigationLinks: readonly PageLink[];
}

/** Of the bar at the top. The owner may hide the logo, which the brand then lacks. */
export interface StorefrontHeaderProps extends StorefrontFrame {
  /** Empty where the store shows none. */
  categories: readonly StoreCategory[];
  homeHref: string;
  productsHref: string;
  /** Goes where a pressed link leads, and keeps the cart. A window over the page hands its clicks over itself. */
  followLink: (click: MouseEvent) => void;
  /** Lines, not units. */
  cartCount: number;
  onOpenCart?: () => void;
  onSelectCategory: (categoryId: string) => void;
  searchTerm: string;
  /** The buyer is about to search. */
  onSearchStart: () => void;
  onSearchChange: (term: string) => void;
  /** Shows the products. */
  onSearchSubmit: () => void;
  /** Stays at the top while the page scrolls. */
  sticky: boolean;
  /** Undefined without designed pages. */
  presentation?: PremiumSectionSettings<"header">;
}

export interface StorefrontFooterProps extends StorefrontFrame {
  /** Both empty where the owner hides them. */
  abuseReportUrl: string;
  policiesUrl: string;
  onOpenPolicies: () => void;
  /** Where the store's pages say on what terms it sells. Empty for a store that says nothing of them. */
  termsHref: string;
  /** The store's own profiles; empty where the owner hides them. */
  socialLinks: readonly SocialLink[];
}

/** What is the same for every product that is listed. */
export interface ShelfProps {
  restaurantMode: boolean;
  storefrontStyle: PremiumStorefrontStyle;
  watermarkSettings: CatalogWatermarkSettings;
  /** For a tab of its own: plain clicks open the product on the page. */
  getProductUrl: (product: StorefrontProduct) => string;
  onOpenProduct: (product: StorefrontProduct) => void;
  onAddProduct?: (product: StorefrontProduct) => void;
}

export interface ProductCardProps extends ShelfProps {
  item: StorefrontProduct;
  layout?: "grid" | "list";
  /** Its photo is among the first things to be seen. */
  priority?: boolean;
}

/** The store's best. The page has chosen them already. */
export interface FeaturedProductsProps extends ShelfProps {
  items: readonly StorefrontProduct[];
  settings: ProductCollectionSettings;
  /** Its owner wants no title above it. */
  isUntitled?: boolean;
  /** Names the list in the address. The same at each visit: a link to the filtered list says it. */
  urlStateNamespace: string;
}

/** A whole list, with what buyers narrow it down by. */
export interface ProductCollectionProps extends FeaturedProductsProps {
  categories: readonly StoreCategory[];
  /** As the page's address has it. Undefined for a list that keeps its own. */
  selectedCategoryId?: string;
  onSelectCategory?: (categoryId: string) => void;
  onClearCategory?: () => void;
  /** Shared with the header's field. Undefined for a list with a search of its own. */
  searchTerm?: string;
  onSearchTermChange?: (term: string) => void;
  /** By which links and the page find it, when it is the store's main list. */
  id?: string;
  /** On wide screens. */
  columns?: number;
  /** The store's best, and not all of it. */
  isFeatured?: boolean;
}

/** These stand over the page, drawn by the catalog: `use(StoreLook)` tells them how the store looks. */
export type StoreProductDetailProps = ProductDetailProps;
export type CartDrawerProps = CartDialogProps;
export type CustomerDataFormProps = BuyerFormDialogProps;

/** What a section may need besides its own settings. */
export interface SectionSurroundings {
  catalogId: string;
  /** Of the store's first page. The others stand below it. */
  basePath: string;
  config: PremiumStoreConfig;
  brand: PremiumStorefrontBrand;
  restaurantMode: boolean;
  contactUrl: string;
  categories: readonly StoreCategory[];
  selectedCategoryId: string;
  onSelectCategory: (categoryId: string) => void;
  /** Brings its products into sight too, wherever they are listed. */
  onShowCategory: (categoryId: string) => void;
  onClearCategory: () => void;
  onOpenAbout: () => void;
  /** Of the catalog's page about warranty and returns. Empty for a store without one. */
  policiesUrl: string;
  onOpenPolicies: () => void;
  /** "Catalogo actualizado". */
  updatedLabel: string;
}

/** What the sections that sell know besides: the products, and what the buyer is looking for. */
export interface Shop {
  products: readonly StorefrontProduct[];
  shelf: ShelfProps;
  promotionOffersTitle: string;
  /** Shared with the header's field. */
  search: { searchTerm: string; onSearchTermChange: (term: string) => void };
}

/** Of a section's contents. The page draws the element around them, which has the section's id and its own spacing. */
export interface SectionProps<Type extends PremiumPublicSectionType = PremiumPublicSectionType> {
  /** Names it on its page. */
  id: string;
  /** Undefined on the first page of a store that has designed none. */
  settings?: PremiumSectionSettings<Type>;
  store: SectionSurroundings;
}

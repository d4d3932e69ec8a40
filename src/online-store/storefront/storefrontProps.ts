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

/*
 * The props of the parts of an online store's page. The parts draw the store and report what a buyer chose. Only the page
 * knows where a link leads, what is open and what is in the cart. Links inside the store are plain ones, which the page opens
 * without reloading. The controls for ordering are only shown where their handlers are passed.
 */

/** A link in the store's menu. */
export interface PageLink extends Pick<PremiumShownLink, "id" | "label" | "href"> {
  /** True for the page that is open. */
  isCurrent?: boolean;
  /** Further attributes of the link's element, for the designer. */
  attributes?: HTMLAttributes<HTMLAnchorElement>;
}

/** What the header and the footer have in common. */
interface StorefrontFrame {
  brand: PremiumStorefrontBrand;
  restaurantMode: boolean;
  storefrontStyle: PremiumStorefrontStyle;
  palette: PremiumPalette;
  /** Empty when the store has no contact. */
  contactUrl: string;
  /** Empty when the store has no designed pages. */
  navigationLinks: readonly PageLink[];
}

/** The props of the header. If the owner has hidden the logo, `brand` has none. */
export interface StorefrontHeaderProps extends StorefrontFrame {
  /** Empty when the store doesn't show them. */
  categories: readonly StoreCategory[];
  homeHref: string;
  productsHref: string;
  /**
   * Opens the page of a pressed link without losing the cart. Dialogs call it themselves, since their clicks don't
   * reach the page.
   */
  followLink: (click: MouseEvent) => void;
  /** The number of different products in the cart, not of units. */
  cartCount: number;
  onOpenCart?: () => void;
  onSelectCategory: (categoryId: string) => void;
  searchTerm: string;
  /** Called when the buyer is about to search. */
  onSearchStart: () => void;
  onSearchChange: (term: string) => void;
  /** Shows the products. */
  onSearchSubmit: () => void;
  /** True when the header stays at the top while the page scrolls. */
  sticky: boolean;
  /** Undefined when the store has no designed pages. */
  presentation?: PremiumSectionSettings<"header">;
}

export interface StorefrontFooterProps extends StorefrontFrame {
  /** This address and the next one are empty when the owner hides them. */
  abuseReportUrl: string;
  policiesUrl: string;
  onOpenPolicies: () => void;
  /** The address of the store's terms; empty when it has none. */
  termsHref: string;
  /** The store's profiles on social networks; empty when the owner hides them. */
  socialLinks: readonly SocialLink[];
}

/** What is the same for all products of a list. */
export interface ShelfProps {
  restaurantMode: boolean;
  storefrontStyle: PremiumStorefrontStyle;
  watermarkSettings: CatalogWatermarkSettings;
  /** Returns the address for opening the product in a new tab. A plain click opens it on the page. */
  getProductUrl: (product: StorefrontProduct) => string;
  onOpenProduct: (product: StorefrontProduct) => void;
  onAddProduct?: (product: StorefrontProduct) => void;
}

export interface ProductCardProps extends ShelfProps {
  item: StorefrontProduct;
  layout?: "grid" | "list";
  /** True when the photo is among the first things that visitors see. */
  priority?: boolean;
}

/** The store's best products, which the page has already chosen. */
export interface FeaturedProductsProps extends ShelfProps {
  items: readonly StorefrontProduct[];
  settings: ProductCollectionSettings;
  /** True when the owner wants no title above the list. */
  isUntitled?: boolean;
  /** Names the list in the address. It must stay the same, so that links to a filtered list keep working. */
  urlStateNamespace: string;
}

/** A full list with the means to search and filter it. */
export interface ProductCollectionProps extends FeaturedProductsProps {
  categories: readonly StoreCategory[];
  /** The category from the page's address. Undefined for a list that keeps its own. */
  selectedCategoryId?: string;
  onSelectCategory?: (categoryId: string) => void;
  onClearCategory?: () => void;
  /** Shared with the search field in the header. Undefined for a list with its own search. */
  searchTerm?: string;
  onSearchTermChange?: (term: string) => void;
  /** The element's id, with which links and the page find the store's main list. */
  id?: string;
  /** The number of columns on wide screens. */
  columns?: number;
  /** True for a list of the store's best products instead of all of them. */
  isFeatured?: boolean;
}

/**
 * The props of the dialogs. The catalog opens them over the page, and `use(StoreLook)` tells them how the store looks.
 */
export type StoreProductDetailProps = ProductDetailProps;
export type CartDrawerProps = CartDialogProps;
export type CustomerDataFormProps = BuyerFormDialogProps;

/** What a section may need besides its own settings. */
export interface SectionSurroundings {
  catalogId: string;
  /** The path of the store's first page. The other pages are below it. */
  basePath: string;
  config: PremiumStoreConfig;
  brand: PremiumStorefrontBrand;
  restaurantMode: boolean;
  contactUrl: string;
  categories: readonly StoreCategory[];
  selectedCategoryId: string;
  onSelectCategory: (categoryId: string) => void;
  /** Selects a category and scrolls to its products, wherever they are listed. */
  onShowCategory: (categoryId: string) => void;
  onClearCategory: () => void;
  onOpenAbout: () => void;
  /** The address of the catalog's page about warranty and returns; empty when the store has none. */
  policiesUrl: string;
  onOpenPolicies: () => void;
  /** Such as "Catalogo actualizado". */
  updatedLabel: string;
}

/** What the sections that sell need besides: the products and the buyer's search. */
export interface Shop {
  products: readonly StorefrontProduct[];
  shelf: ShelfProps;
  promotionOffersTitle: string;
  /** The id of the page's first list of all products, to which links lead. */
  mainListId?: string;
  /** Shared with the search field in the header. */
  search: { searchTerm: string; onSearchTermChange: (term: string) => void };
}

/** The props of a section's contents. The page draws the element around them, with the section's id and spacing. */
export interface SectionProps<Type extends PremiumPublicSectionType = PremiumPublicSectionType> {
  /** The section's id on its page. */
  id: string;
  /** Undefined on the first page of a store without designed pages. */
  settings?: PremiumSectionSettings<Type>;
  store: SectionSurroundings;
}

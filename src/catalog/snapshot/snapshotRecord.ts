import type { Fields } from "../../core/rules/cloudValues";
import type { CurrencySettings } from "../../core/rules/money";
import type { CustomerFormConfig } from "../../customers/customerFormConfig";
import type { RestaurantMenuData } from "../../goods/menu/menuData";
import type { WholesalePricingMode } from "../../goods/model/wholesaleSettings";
import type { CatalogWatermarkSettings } from "../../inventory/media/watermark/watermarkSettings";
import type { PublicPromotionCampaign } from "../../pos/promotions/catalogPromotions";
import type { PublicPremiumStoreConfig } from "../../store-design/storeProfile";
import type { PhotoAspectRatio } from "../../ui/images/logoFrame";
import type { CatalogAboutBlock } from "../about/aboutBlocks";
import type { CatalogMarketingIntegrations } from "../analytics/marketingTags";
import type { CatalogPolicies } from "../catalogPolicies";
import type { CatalogDisplayStyle } from "../displayStyle";

/**
 * What buyers read about a store. Every field was copied by name, so whatever isn't listed here never leaves the shop.
 * Fields without a value are left out of the published file.
 */
export interface PublicCatalogSnapshot {
  schemaVersion: number;
  /** The time when the snapshot was built. */
  snapshotVersion: string;
  generatedAt: string;
  publishedAt: string;
  catalogId: string;
  /** Missing in a snapshot that was put together from its chunks. */
  status?: "ready" | "blocked";
  store: SnapshotStore;
  settings: CatalogStoreSettings;
  categories: SnapshotCategory[];
  products: SnapshotProduct[];
  seo: { title?: string; description?: string };
  /** The store that receives the buyers' orders. */
  orderTarget: { ownerUid?: string; storeId?: string };
  security: { sanitized: boolean; allowlist?: string };
  cache: { strategy: string; maxAgeSeconds?: number };
}

export interface SnapshotStore {
  name: string;
  slogan?: string;
  slug: string;
  logoUrl?: string;
  logoBackground: string;
  logoTintEnabled: boolean;
  logoTintColor?: string;
  primaryColor: string;
  catalogAccentColor: string;
  descriptionHtml?: string;
  whatsapp?: string;
  contacts?: SnapshotContact[];
  contactMessage: string;
  socialLinks?: { network?: string; url: string }[];
  aboutPhotos?: string[];
  aboutBlocks?: Partial<CatalogAboutBlock>[];
  verificationStatus: string;
  catalogAccessBlocked?: true;
  catalogIdentityRequired?: true;
  businessType?: "restaurant";
}

export interface SnapshotContact {
  id: string;
  name: string;
  phone: string;
  message?: string;
}

export interface SnapshotCategory {
  id: string;
  name: string;
  slug: string;
  description?: string;
  imageUrl?: string;
  order: number;
  active?: false;
  visibleInCatalog?: false;
  productCount: number;
  color?: string;
}

interface PublishedCurrency extends Omit<CurrencySettings, "currencyCode" | "currencySymbol"> {
  code: string;
  symbol: string;
  /**
   * The number of decimals in the campaigns' amounts, which are written as whole numbers: see `campaignAmounts`. Only
   * set in published files.
   */
  campaignDecimals?: number;
}

/** The settings for selling through the catalog. */
export interface CatalogStoreSettings {
  /**
   * Contains everything that is needed to write an amount, because a buyer's device doesn't know the store's currency.
   */
  currency: PublishedCurrency;
  showPrices: boolean;
  allowPublicOrders: boolean;
  catalogPaused: boolean;
  catalogPaymentsEnabled: boolean;
  catalogCheckoutEnabled: boolean;
  catalogWhatsAppCheckoutEnabled: boolean;
  catalogPickupEnabled: boolean;
  showAllPaymentMethods: boolean;
  showCashOnDelivery: boolean;
  shippingOriginCity: string;
  catalogCheckoutMethods: CatalogCheckoutMethod[];
  catalogWholesaleEnabled: boolean;
  catalogWholesalePricingConfigured: boolean;
  catalogWholesalePricingMode: WholesalePricingMode;
  catalogWholesaleDiscountPercent: number;
  catalogWholesaleMinimumQuantity: number;
  catalogWholesaleOnlinePaymentsEnabled: boolean;
  catalogDisplayStyle: CatalogDisplayStyle;
  photoAspectRatio: PhotoAspectRatio;
  catalogAccentColor: string;
  showCategoriesFirst: boolean;
  showUncategorized: boolean;
  catalogOfflineStorageLimitGb: number;
  catalogOfflineStorageLimitBytes: number;
  catalogOfflineStorageUnlimited: boolean;
  googleMerchantSiteVerificationToken: string;
  catalogAnalyticsEnabled: boolean;
  catalogMarketingIntegrations: CatalogMarketingIntegrations;
  catalogWatermark: CatalogWatermarkSettings;
  catalogPolicies: CatalogPolicies;
  publicCustomerFormConfig: CustomerFormConfig;
  premiumStoreConfig: PublicPremiumStoreConfig;
  promotionCampaigns: PublicPromotionCampaign[];
  promotionOffersTitle: string;
  catalogProductOrder: string[];
  /** Only set for restaurants. */
  restaurant?: Fields;
  theme: { primaryColor: string };
}

/** A way to pay in the catalog, with its surcharge. */
export interface CatalogCheckoutMethod {
  provider: string;
  label: string;
  /** The surcharge in hundredths of a percent. */
  basisPoints: number;
  fixedCop: number;
}

export interface SnapshotProduct {
  id: string;
  slug: string;
  name: string;
  price: number;
  /** The watermarked copy of the main photo. Without a watermark, the first of `images` is shown. */
  image?: string;
  thumbnail?: string;
  images?: string[];
  /**
   * The photo from which each watermarked copy was made, for stores that send their photos to Google without the mark.
   */
  catalogOriginalImages?: { imageUrl: string; originalUrl: string }[];
  descriptionHtml?: string;
  categoryId?: string;
  categoryName?: string;
  category?: string;
  categories?: string[];
  /**
   * The category by which campaigns know the product, if it isn't the published one. The store may have deleted it, or
   * made it again under its name.
   */
  campaignCategoryId?: string;
  subcategoryId?: string;
  subcategoryName?: string;
  attributes?: { id: string; name: string; value: string }[];
  orderInCategory?: number;
  variants?: SnapshotVariant[];
  addons?: SnapshotAddon[];
  allowMultipleAddons: boolean;
  wholesaleEnabled: boolean;
  wholesalePrice: number;
  madeToOrder?: true;
  allowSaleWithoutStock?: false;
  stock: number;
  published?: false;
  visibleInMetaCatalog?: false;
  metaCatalogRank?: number;
  /**
   * The day when the product was added. It is only published for online stores, which can show the newest products
   * first.
   */
  createdAt?: string;
  visibleInGoogleMerchant?: false;
  restaurantSoldOut?: true;
  restaurantMenu?: Partial<RestaurantMenuData>;
}

export interface SnapshotVariant {
  id: string;
  name: string;
  hasOwnPrice?: true;
  price: number;
  stock: number;
  image?: string;
  images?: string[];
}

export interface SnapshotAddon {
  id: string;
  name: string;
  price: number;
  image?: string;
  images?: string[];
}

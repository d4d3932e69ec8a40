import type { Fields } from "../../core/rules/cloudValues";
import type {
  CatalogWatermarkLayer,
  CatalogWatermarkSettings,
} from "../../inventory/media/watermark/watermarkSettings";
import type { PromotionalPrice, PromotionCampaign } from "../../pos/promotions/promotionCampaigns";
import type {
  CatalogStoreSettings,
  PublicCatalogSnapshot,
  SnapshotAddon,
  SnapshotCategory,
  SnapshotContact,
  SnapshotProduct,
  SnapshotStore,
  SnapshotVariant,
} from "./snapshotRecord";

/**
 * Lists the fields that a published catalog may contain. A snapshot with any other field isn't published, so that
 * nothing becomes public by mistake. Whoever adds a field to the snapshot has to decide here that everybody may read
 * it.
 */
function allow<Block>(...fields: (keyof Block & string)[]): readonly string[] {
  return Object.freeze(fields);
}

export const PUBLIC_SNAPSHOT_FIELDS = allow<PublicCatalogSnapshot>(
  "schemaVersion",
  "snapshotVersion",
  "generatedAt",
  "publishedAt",
  "catalogId",
  "status",
  "store",
  "settings",
  "categories",
  "products",
  "seo",
  "orderTarget",
  "security",
  "cache",
);

/** The fields without which a snapshot isn't a valid catalog. */
export const SNAPSHOT_REQUIRED_PATHS: readonly string[] = Object.freeze([
  "schemaVersion",
  "snapshotVersion",
  "generatedAt",
  "catalogId",
  "store.name",
  "products",
]);

/**
 * Names of fields that could reveal the shop's finances, people or keys. They are a second check, besides the lists
 * here.
 */
export const PRIVATE_FIELD_PATTERNS: readonly RegExp[] = Object.freeze([
  /cost/i,
  /profit/i,
  /capital/i,
  /provider/i,
  /supplier/i,
  /internal/i,
  /private/i,
  /token/i,
  /secret/i,
  /password/i,
  /pin/i,
  /permission/i,
  /profile/i,
  /customer/i,
  /chat/i,
  /payment/i,
  /bank/i,
  /audit/i,
  /^logs?$/i,
  /auditLog/i,
]);

export const PUBLIC_STORE_FIELDS = allow<SnapshotStore>(
  "name",
  "slogan",
  "slug",
  "logoUrl",
  "logoBackground",
  "logoTintEnabled",
  "logoTintColor",
  "primaryColor",
  "catalogAccentColor",
  "descriptionHtml",
  "whatsapp",
  "contacts",
  "contactMessage",
  "socialLinks",
  "aboutPhotos",
  "aboutBlocks",
  "verificationStatus",
  "catalogAccessBlocked",
  "catalogIdentityRequired",
  "businessType",
);

export const PUBLIC_CONTACT_FIELDS = allow<SnapshotContact>("id", "name", "phone", "message");

export const PUBLIC_CATEGORY_FIELDS = allow<SnapshotCategory>(
  "id",
  "name",
  "slug",
  "description",
  "imageUrl",
  "order",
  "active",
  "visibleInCatalog",
  "productCount",
  "color",
);

export const PUBLIC_PRODUCT_FIELDS = allow<SnapshotProduct>(
  "id",
  "slug",
  "name",
  "price",
  "wholesaleEnabled",
  "wholesalePrice",
  "image",
  "thumbnail",
  "images",
  "descriptionHtml",
  "categoryId",
  "categoryName",
  "category",
  "categories",
  "subcategoryId",
  "subcategoryName",
  "attributes",
  "orderInCategory",
  "variants",
  "addons",
  "allowMultipleAddons",
  "madeToOrder",
  "allowSaleWithoutStock",
  "stock",
  "published",
  "visibleInMetaCatalog",
  "metaCatalogRank",
  "createdAt",
  "catalogOriginalImages",
  "visibleInGoogleMerchant",
  "restaurantSoldOut",
  "restaurantMenu",
);

export const PUBLIC_ATTRIBUTE_FIELDS = allow<NonNullable<SnapshotProduct["attributes"]>[number]>("id", "name", "value");

export const PUBLIC_VARIANT_FIELDS = allow<SnapshotVariant>(
  "id",
  "name",
  "hasOwnPrice",
  "price",
  "stock",
  "image",
  "images",
);

export const PUBLIC_ADDON_FIELDS = allow<SnapshotAddon>("id", "name", "price", "image", "images");

export const PUBLIC_SETTINGS_FIELDS = allow<CatalogStoreSettings>(
  "currency",
  "showPrices",
  "allowPublicOrders",
  "catalogPaused",
  "catalogPaymentsEnabled",
  "catalogCheckoutEnabled",
  "catalogCheckoutMethods",
  "catalogWhatsAppCheckoutEnabled",
  "catalogPickupEnabled",
  "showAllPaymentMethods",
  "showCashOnDelivery",
  "shippingOriginCity",
  "catalogOfflineStorageLimitGb",
  "catalogOfflineStorageLimitBytes",
  "catalogOfflineStorageUnlimited",
  "googleMerchantSiteVerificationToken",
  "catalogAnalyticsEnabled",
  "catalogMarketingIntegrations",
  "catalogWatermark",
  "catalogPolicies",
  "catalogWholesaleEnabled",
  "catalogWholesalePricingConfigured",
  "catalogWholesalePricingMode",
  "catalogWholesaleDiscountPercent",
  "catalogWholesaleMinimumQuantity",
  "catalogWholesaleOnlinePaymentsEnabled",
  "catalogDisplayStyle",
  "theme",
  "photoAspectRatio",
  "catalogAccentColor",
  "showCategoriesFirst",
  "showUncategorized",
  "publicCustomerFormConfig",
  "premiumStoreConfig",
  "promotionCampaigns",
  "promotionOffersTitle",
  "catalogProductOrder",
  "restaurant",
);

export const PUBLIC_MARKETING_FIELDS = allow<Fields>(
  "googleAdsTagId",
  "googleAdsConversionLabel",
  "metaPixelId",
  "tiktokPixelId",
);

export const PUBLIC_WATERMARK_LAYER_FIELDS = allow<CatalogWatermarkLayer>(
  "enabled",
  "type",
  "text",
  "imageUrl",
  "position",
  "offsetXPercent",
  "offsetYPercent",
  "opacity",
  "textSize",
  "imageSizePercent",
  "rotation",
  "fontFamily",
  "fontWeight",
  "color",
  "letterSpacing",
  "shadowEnabled",
  "shadowColor",
  "shadowOpacity",
  "shadowBlur",
  "outlineEnabled",
  "outlineColor",
  "outlineWidth",
  "imageCornerRadiusPercent",
);

export const PUBLIC_WATERMARK_FIELDS: readonly string[] = Object.freeze([
  ...allow<CatalogWatermarkSettings>("layers", "embedded", "merchantEnabled"),
  ...PUBLIC_WATERMARK_LAYER_FIELDS,
]);

export const PUBLIC_POLICIES_FIELDS = allow<Fields>(
  "enabled",
  "title",
  "contentHtml",
  "fontFamily",
  "fontSize",
  "textColor",
  "backgroundColor",
);

export const PUBLIC_CAMPAIGN_FIELDS = allow<PromotionCampaign>(
  "id",
  "name",
  "type",
  "requiresCode",
  "code",
  "percentage",
  "scope",
  "productIds",
  "productPrices",
  "excludedProductIds",
  "categoryId",
  "excludedCategoryIds",
  "excludeCashOnDelivery",
  "excludeMadeToOrder",
  "showCatalogNotice",
  "minimumSubtotal",
  "startsAt",
  "endsAt",
  "status",
  "channels",
);

export const PUBLIC_CAMPAIGN_PRICE_FIELDS = allow<PromotionalPrice>("productId", "promotionalPrice");

export const PUBLIC_CAMPAIGN_CHANNEL_FIELDS = allow<PromotionCampaign["channels"]>("catalog");

export const PUBLIC_RESTAURANT_FIELDS = allow<Fields>(
  "enabled",
  "pilotVersion",
  "transactionalOrderingReady",
  "authoritativeDeliveryQuotesReady",
  "selfOrderingEnabled",
  "deliveryOrderingEnabled",
  "manualRefreshOnly",
  "categoriesFirst",
  "location",
  "deliveryPricing",
  "supportedServiceModes",
  "weeklyHours",
  "menuSchedules",
  "guestFlow",
  "onlineOrdering",
);

export const PUBLIC_ONLINE_ORDERING_FIELDS = allow<Fields>(
  "status",
  "pauseMessage",
  "normalPrepMinutes",
  "busyPrepMinutes",
  "promisedPrepMinutes",
  "scheduledOrderingEnabled",
  "minimumLeadMinutes",
  "maximumAdvanceDays",
  "slotMinutes",
);

export const PUBLIC_GUEST_FLOW_FIELDS = allow<Fields>(
  "enabled",
  "reservationsEnabled",
  "publicReservationsEnabled",
  "maxAdvanceDays",
  "defaultTurnMinutes",
);

export const PUBLIC_DELIVERY_PRICING_FIELDS = allow<Fields>(
  "enabled",
  "currency",
  "routeFactor",
  "travelMode",
  "maxRadiusKm",
  "minimumOrder",
  "freeDeliveryThreshold",
  "estimatedMinutesMin",
  "estimatedMinutesMax",
  "rounding",
  "bands",
  "zones",
);

export const PUBLIC_DELIVERY_BAND_FIELDS = allow<Fields>("id", "upToKm", "fee");

export const PUBLIC_DELIVERY_ZONE_FIELDS = allow<Fields>(
  "id",
  "label",
  "type",
  "enabled",
  "center",
  "radiusKm",
  "surcharge",
);

export const PUBLIC_LOCATION_FIELDS = allow<Fields>(
  "latitude",
  "longitude",
  "address",
  "placeName",
  "countryCode",
  "mapsUrl",
);

export const PUBLIC_WEEK_DAYS: readonly string[] = Object.freeze([
  "monday",
  "tuesday",
  "wednesday",
  "thursday",
  "friday",
  "saturday",
  "sunday",
]);

export const PUBLIC_DAY_HOURS_FIELDS = allow<Fields>("enabled", "open", "close");

export const PUBLIC_MENU_SCHEDULE_FIELDS = allow<Fields>("id", "label", "enabled", "start", "end", "categoryIds");

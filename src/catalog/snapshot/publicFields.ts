/*
 * Decides by name what a published catalog may contain, with separate lists for nested blocks,
 * because permission for a block's name says nothing about the names inside it. `allowAll` makes
 * the compiler ask for every field of a type, while `allow` takes a selection and leaves the rest
 * private. Further constants hold the paths a valid snapshot needs and the patterns of suspicious
 * names. The lists are frozen when the module loads, so importers share them without being able to
 * change them; `restaurantBlock.ts`, for one, picks a restaurant's fields with them.
 */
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
  // The rest parameter is a new array on each call, so freezing it affects nobody else. The
  // compiler refuses a name that the type doesn't have, but doesn't report a field of the type
  // that is left out.
  return Object.freeze(fields);
}

/** For what is made to be published: the compiler asks for each field, since one that is missing here stops the catalog. */
function allowAll<Block>(fields: Record<keyof Block & string, true>): readonly string[] {
  // The `true` values are thrown away. They exist because a `Record` makes even the optional
  // fields of the type compulsory, which a list of names can't do.
  return Object.freeze(Object.keys(fields));
}

/**
 * Permits the blocks by name, for a snapshot in one piece. The manifest of a chunked catalog has
 * fields of its own, such as `counts`, `storage` and `chunks`, which aren't in this list.
 */
export const PUBLIC_SNAPSHOT_FIELDS = allowAll<PublicCatalogSnapshot>({
  schemaVersion: true,
  snapshotVersion: true,
  generatedAt: true,
  publishedAt: true,
  catalogId: true,
  status: true,
  store: true,
  settings: true,
  categories: true,
  products: true,
  seo: true,
  orderTarget: true,
  security: true,
  cache: true,
});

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

export const PUBLIC_STORE_FIELDS = allowAll<SnapshotStore>({
  name: true,
  slogan: true,
  slug: true,
  logoUrl: true,
  logoBackground: true,
  logoTintEnabled: true,
  logoTintColor: true,
  primaryColor: true,
  catalogAccentColor: true,
  descriptionHtml: true,
  whatsapp: true,
  contacts: true,
  contactMessage: true,
  socialLinks: true,
  aboutPhotos: true,
  aboutBlocks: true,
  verificationStatus: true,
  catalogAccessBlocked: true,
  catalogIdentityRequired: true,
  businessType: true,
});

/**
 * The name `contacts` in the store's list admits the whole array, so the entries need this list of
 * their own.
 */
export const PUBLIC_CONTACT_FIELDS = allowAll<SnapshotContact>({ id: true, name: true, phone: true, message: true });

export const PUBLIC_CATEGORY_FIELDS = allowAll<SnapshotCategory>({
  id: true,
  name: true,
  slug: true,
  description: true,
  imageUrl: true,
  order: true,
  active: true,
  visibleInCatalog: true,
  productCount: true,
  color: true,
});

/**
 * Think of buyers' pages that are already installed before adding a name: they refuse a catalog
 * with a field they don't know. That is why the unit of goods sold by weight travels inside
 * `attributes`, as `saleUnit.ts` does it, and has no field here.
 */
export const PUBLIC_PRODUCT_FIELDS = allowAll<SnapshotProduct>({
  id: true,
  slug: true,
  name: true,
  price: true,
  wholesaleEnabled: true,
  wholesalePrice: true,
  image: true,
  thumbnail: true,
  images: true,
  descriptionHtml: true,
  categoryId: true,
  categoryName: true,
  category: true,
  categories: true,
  campaignCategoryId: true,
  subcategoryId: true,
  subcategoryName: true,
  attributes: true,
  orderInCategory: true,
  variants: true,
  addons: true,
  allowMultipleAddons: true,
  madeToOrder: true,
  allowSaleWithoutStock: true,
  stock: true,
  published: true,
  visibleInMetaCatalog: true,
  metaCatalogRank: true,
  createdAt: true,
  catalogOriginalImages: true,
  visibleInGoogleMerchant: true,
  restaurantSoldOut: true,
  restaurantMenu: true,
});

/**
 * `attributes` may be absent from a product, so the type is first stripped of undefined and then
 * indexed to get a single entry. The compiler thus follows the product's type when an attribute
 * gains a field.
 */
export const PUBLIC_ATTRIBUTE_FIELDS = allowAll<NonNullable<SnapshotProduct["attributes"]>[number]>({
  id: true,
  name: true,
  value: true,
});

export const PUBLIC_VARIANT_FIELDS = allowAll<SnapshotVariant>({
  id: true,
  name: true,
  hasOwnPrice: true,
  price: true,
  stock: true,
  image: true,
  images: true,
});

export const PUBLIC_ADDON_FIELDS = allowAll<SnapshotAddon>({
  id: true,
  name: true,
  price: true,
  image: true,
  images: true,
});

/**
 * Some of these names also match `PRIVATE_FIELD_PATTERNS`: `shippingOriginCity` contains "pin" and
 * `catalogPaymentsEnabled` contains "payment". A match with a pattern therefore doesn't settle by
 * itself whether a field is public.
 */
export const PUBLIC_SETTINGS_FIELDS = allowAll<CatalogStoreSettings>({
  currency: true,
  showPrices: true,
  allowPublicOrders: true,
  catalogPaused: true,
  catalogPaymentsEnabled: true,
  catalogCheckoutEnabled: true,
  catalogCheckoutMethods: true,
  catalogWhatsAppCheckoutEnabled: true,
  catalogPickupEnabled: true,
  showAllPaymentMethods: true,
  showCashOnDelivery: true,
  shippingOriginCity: true,
  catalogOfflineStorageLimitGb: true,
  catalogOfflineStorageLimitBytes: true,
  catalogOfflineStorageUnlimited: true,
  googleMerchantSiteVerificationToken: true,
  catalogAnalyticsEnabled: true,
  catalogMarketingIntegrations: true,
  catalogWatermark: true,
  catalogPolicies: true,
  catalogWholesaleEnabled: true,
  catalogWholesalePricingConfigured: true,
  catalogWholesalePricingMode: true,
  catalogWholesaleDiscountPercent: true,
  catalogWholesaleMinimumQuantity: true,
  catalogWholesaleOnlinePaymentsEnabled: true,
  catalogDisplayStyle: true,
  theme: true,
  photoAspectRatio: true,
  catalogAccentColor: true,
  showCategoriesFirst: true,
  showUncategorized: true,
  publicCustomerFormConfig: true,
  premiumStoreConfig: true,
  promotionCampaigns: true,
  promotionOffersTitle: true,
  catalogProductOrder: true,
  restaurant: true,
});

/**
 * `Fields` doesn't fix any names, so the compiler accepts every string here and in the other lists
 * of that type. The spelling has to agree with the stored block by hand.
 */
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

/**
 * A watermark may carry the fields of a layer directly, beside its `layers`. A name added to the
 * layer's list therefore becomes public in both places.
 */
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

/**
 * A new field of a campaign stays private until it is added here, without an error from the
 * compiler. This list covers names only; `omitUnpublishedProducts` takes the hidden products out
 * of the values.
 */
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

/**
 * Other channels of a campaign are left out on purpose of the list, so their names don't become
 * public with `channels`.
 */
export const PUBLIC_CAMPAIGN_CHANNEL_FIELDS = allow<PromotionCampaign["channels"]>("catalog");

/**
 * `buildPublicRestaurantSettings` spreads all settings and applies this list last. A nested block
 * that is added here but isn't narrowed there is published with everything in it.
 */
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

/**
 * `bands` and `zones` are set again after the pick, with their entries cut down to the next two
 * lists. Removing the two names here wouldn't take them out of the block that
 * `buildPublicRestaurantSettings` builds.
 */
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

/**
 * These are the keys of `weeklyHours`, not fields of one day. Each key leads to a block with the
 * fields of `PUBLIC_DAY_HOURS_FIELDS`.
 */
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

/**
 * Applied to each schedule separately, so a schedule with more fields loses those and keeps its
 * place in the array.
 */
export const PUBLIC_MENU_SCHEDULE_FIELDS = allow<Fields>("id", "label", "enabled", "start", "end", "categoryIds");

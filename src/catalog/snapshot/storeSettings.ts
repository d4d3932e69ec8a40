/*
 * Builds the settings that buyers' devices read from a catalog, out of the store's own record or
 * that of a catalog. The currency is read first, and everything else is then read inside
 * `inCurrency`, so that amounts are understood in that currency. One `SettingsReader` over the
 * record is handed to the functions for ordering, wholesale and look, which decide between values
 * on the record, values among its `settings` and defaults. The remaining blocks are left to the
 * functions that own their rules.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { normalizeHexColor } from "../../core/rules/colours";
import { type CurrencySettings, inCurrency } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { readStoreCurrency } from "../../core/rules/storeCurrency";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import { serializePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import {
  DEFAULT_DISCOUNT_PERCENT,
  limitDiscountPercent,
  limitMinimumQuantity,
  WHOLESALE_PRICING_MODES,
} from "../../goods/model/wholesaleSettings";
import { normalizeCatalogWatermark } from "../../inventory/media/watermark/watermarkSettings";
import { buildCatalogPromotionCampaigns } from "../../pos/promotions/catalogPromotions";
import { normalizePromotionOffersTitle } from "../../pos/promotions/promotionCampaigns";
import { buildPublicPremiumStoreProfile } from "../../store-design/storeProfile";
import { normalizeCatalogMarketingIntegrations } from "../analytics/marketingTags";
import { normalizeCatalogPolicies } from "../catalogPolicies";
import { normalizeCatalogDisplayStyle, normalizePhotoAspectRatio } from "../displayStyle";
import { resolveCatalogOfflineStorageLimit } from "../offlineStorageLimit";
import { readCheckoutMethods } from "../payments/checkoutMethods";
import { normalizeGoogleSiteVerificationToken } from "../siteVerificationToken";
import { isPublicOrderingAllowed } from "../storeContacts";
import { readCampaignAmounts } from "./campaignAmounts";
import { buildPublicRestaurantSettings } from "./restaurantBlock";
import type { CatalogStoreSettings } from "./snapshotRecord";
import { DEFAULT_COLOR, getCatalogAccentColor } from "./snapshotStore";
import { firstSet } from "./snapshotValues";

/** Reads settings, which are either on the record itself or among its `settings`. */
interface SettingsReader {
  /**
   * Kept beside the methods for settings that have several names or are not looked up in both
   * places.
   */
  record: Fields;
  settings: Fields;
  /**
   * Returns the first value that counts as set, the record before its settings. It passes over
   * false, 0 and an empty text, so a setting that can be switched off must be read with `isTrue`
   * or `isntFalse`.
   */
  first(name: string): unknown;
  /** Returns true only if the setting was turned on. */
  isTrue(name: string): boolean;
  /** Returns true unless the setting was turned off. */
  isntFalse(name: string): boolean;
}

function readSettingsOf(record: Fields): SettingsReader {
  // Becomes an empty block when there are no settings, so the methods below can look up names
  // without a check.
  const settings = toFields(record.settings);
  return {
    record,
    settings,
    // A 0 on the record gives way to a 6 among the settings, but an empty list on the record is
    // returned as it is.
    first: (name) => firstSet(record[name], settings[name]),
    // One place with true is enough, even if the other says false. Only a real true counts, not 1
    // or a text.
    isTrue: (name) => record[name] === true || settings[name] === true,
    // One place with false is enough, even if the other says true. A missing value or null leaves
    // the setting on.
    isntFalse: (name) => record[name] !== false && settings[name] !== false,
  };
}

/** Returns the settings for selling through the catalog. The source is the store's own record or that of a catalog. */
export function buildCatalogStoreSettings(record: Fields = {}): CatalogStoreSettings {
  const currency = readCatalogCurrency(record);
  // Code and symbol are published under shorter names. The details of the decimals keep theirs,
  // and `readCatalogCurrency` finds them again when a published catalog is the source.
  const { currencyCode: code, currencySymbol: symbol, ...decimals } = currency;
  // Buyers' devices and cloud functions read the settings of many stores, so the amounts are read in each store's own
  // currency.
  return inCurrency(currency, () => ({ currency: { code, symbol, ...decimals }, ...readCatalogSettings(record) }));
}

function readCatalogSettings(record: Fields): Omit<CatalogStoreSettings, "currency"> {
  // The reader covers settings kept in either place. Functions that need several fields at once
  // get the whole record instead.
  const reader = readSettingsOf(record);
  const offline = resolveCatalogOfflineStorageLimit(record);
  // Analytics are on whatever the record says. The amounts of campaigns are read by
  // `readCampaignAmounts` before the campaigns are built from them, so those two steps must stay
  // in this order.
  return {
    ...readOrdering(reader),
    ...readWholesale(reader),
    ...readLook(reader),
    catalogOfflineStorageLimitGb: offline.limitGb,
    catalogOfflineStorageLimitBytes: offline.limitBytes,
    catalogOfflineStorageUnlimited: offline.unlimited,
    googleMerchantSiteVerificationToken: normalizeGoogleSiteVerificationToken(
      reader.first("googleMerchantSiteVerificationToken"),
    ),
    catalogAnalyticsEnabled: true,
    catalogMarketingIntegrations: normalizeCatalogMarketingIntegrations(record),
    catalogWatermark: normalizeCatalogWatermark(record),
    // Normalized twice: the first pass leaves a font size empty that is no longer offered, and the second sets the
    // default.
    catalogPolicies: normalizeCatalogPolicies(normalizeCatalogPolicies(record)),
    publicCustomerFormConfig: serializePublicCustomerFormConfig(reader.first("publicCustomerFormConfig")),
    premiumStoreConfig: buildPublicPremiumStoreProfile(reader.first("premiumStoreConfig"), record),
    promotionCampaigns: buildCatalogPromotionCampaigns(
      readCampaignAmounts(reader.first("promotionCampaigns"), toFields(record.currency)),
    ),
    promotionOffersTitle: normalizePromotionOffersTitle(reader.first("promotionOffersTitle")),
    catalogProductOrder: normalizeProductOrderKeys(reader.first("catalogProductOrder")),
    restaurant: buildPublicRestaurantSettings(record),
  };
}

/** Reads the currency with its decimals. A buyer's device knows the store's currency only from here. */
export function readCatalogCurrency(record: Fields): CurrencySettings {
  // A catalog's record has this block from an earlier build. A store's own record has the flat
  // `currency…` fields, which are used where the block has nothing.
  const published = toFields(record.currency);
  // An empty code or symbol gives way to the flat field, hence `firstSet`. The decimals use `??`
  // instead, because false and 0 are real choices: with `decimalsEnabled` false in the block, a
  // true on the record must not switch decimals on again.
  return readStoreCurrency({
    id: "",
    currencyCode: sanitizePlainText(firstSet(published.code, record.currencyCode), 8),
    currencySymbol: sanitizePlainText(firstSet(published.symbol, record.currencySymbol), 8),
    currencyDecimalsEnabled: published.decimalsEnabled ?? record.currencyDecimalsEnabled,
    currencyDecimalPlaces: published.decimalPlaces ?? record.currencyDecimalPlaces,
    currencyDecimalSeparator: published.decimalSeparator ?? record.currencyDecimalSeparator,
  });
}

/** Reads how buyers can order. In a restaurant they can always order, and pay there or at the door. */
function readOrdering({ record, settings, first, isTrue, isntFalse }: SettingsReader) {
  // Decides four of the fields below whatever was stored: public orders and the checkout by chat
  // are on, and payments and checkout in the catalog are off.
  const isRestaurant = isRestaurantModeEnabled(record);
  // Kept apart because it counts twice: payments that are on also open the checkout, even if
  // `catalogCheckoutEnabled` was never set.
  const arePaymentsEnabled = isTrue("catalogPaymentsEnabled");
  // An empty city on the record lets the one in `shippingOrigin` through, and after that the one
  // among the settings.
  const originCity = firstSet(
    record.shippingOriginCity,
    toFields(record.shippingOrigin).city,
    settings.shippingOriginCity,
  );
  // Prices are shown if nothing was stored, but null, 0 and an empty text hide them, which
  // `isntFalse` would not do. Pausing and pickup follow the stored choice for restaurants too.
  return {
    showPrices: record.showPrices === undefined || Boolean(record.showPrices),
    allowPublicOrders: isRestaurant || isPublicOrderingAllowed(record),
    catalogPaused: isTrue("catalogPaused"),
    catalogPaymentsEnabled: !isRestaurant && arePaymentsEnabled,
    catalogCheckoutEnabled: !isRestaurant && (arePaymentsEnabled || isTrue("catalogCheckoutEnabled")),
    catalogWhatsAppCheckoutEnabled: isRestaurant || isntFalse("catalogWhatsAppCheckoutEnabled"),
    catalogPickupEnabled: isntFalse("catalogPickupEnabled"),
    showAllPaymentMethods: isTrue("showAllPaymentMethods") || record.catalogShowAllPaymentMethods === true,
    showCashOnDelivery: isTrue("showCashOnDelivery") || record.catalogShowCashOnDelivery === true,
    shippingOriginCity: sanitizePlainText(originCity, 80),
    catalogCheckoutMethods: readCheckoutMethods(first("catalogCheckoutMethods")),
  };
}

function readWholesale({ first, isTrue, isntFalse }: SettingsReader) {
  const { GLOBAL_DISCOUNT, PER_PRODUCT } = WHOLESALE_PRICING_MODES;
  // An unknown or missing mode is read as prices per product.
  const isGlobal = first("catalogWholesalePricingMode") === GLOBAL_DISCOUNT;
  // A discount of 0 counts as not set, because resellers would pay the normal price.
  const discount = toAmount(first("catalogWholesaleDiscountPercent") ?? DEFAULT_DISCOUNT_PERCENT);
  // Both numbers are limited only after they have been read as amounts. A stored discount of 120
  // becomes 95, and one of 0 was already replaced by the default of 10. A minimum of 20,000
  // becomes 9,999, and a missing one becomes 1. Online payments for resellers are on until either
  // place says false.
  return {
    catalogWholesaleEnabled: isTrue("catalogWholesaleEnabled"),
    catalogWholesalePricingConfigured: isTrue("catalogWholesalePricingConfigured"),
    catalogWholesalePricingMode: isGlobal ? GLOBAL_DISCOUNT : PER_PRODUCT,
    catalogWholesaleDiscountPercent: limitDiscountPercent(discount),
    catalogWholesaleMinimumQuantity: limitMinimumQuantity(toAmount(first("catalogWholesaleMinimumQuantity"))),
    catalogWholesaleOnlinePaymentsEnabled: isntFalse("catalogWholesaleOnlinePaymentsEnabled"),
  };
}

function readLook({ record, first }: SettingsReader) {
  // Both names are in use, and the first one wins unless it is null or undefined.
  const { showUncategorized, catalogShowUncategorized } = record;
  // Only undefined means that the store never chose. A null counts as a choice, so null without an
  // older value hides the products without a category, while a record with neither name shows
  // them.
  const isUncategorizedSet = showUncategorized !== undefined || catalogShowUncategorized !== undefined;
  // Categories come first only if that was chosen, whereas products without a category are shown
  // by default. The theme has the primary colour alone: the accent colour may fall back to the
  // primary one, but not the other way round.
  return {
    catalogDisplayStyle: normalizeCatalogDisplayStyle(first("catalogDisplayStyle")),
    photoAspectRatio: normalizePhotoAspectRatio(firstSet(record.photoAspectRatio, record.catalogPhotoAspectRatio)),
    catalogAccentColor: getCatalogAccentColor(record),
    showCategoriesFirst: Boolean(record.showCategoriesFirst ?? record.catalogShowCategoriesFirst),
    showUncategorized: !isUncategorizedSet || Boolean(showUncategorized ?? catalogShowUncategorized),
    theme: { primaryColor: normalizeHexColor(record.primaryColor) || DEFAULT_COLOR },
  };
}

/** Reads the keys of the products that the store has put in order. */
function normalizeProductOrderKeys(stored: unknown): string[] {
  // Keys are cleaned before duplicates are removed, so " pan " and "pan" become one, and the first
  // place decides the order. From " pan ", "", "queso", "pan" remain "pan" and "queso". Anything
  // that is not a list must end as an empty order, which `asArray` takes care of.
  return [...new Set(asArray(stored).map((key) => sanitizePlainText(key, 180)))].filter(Boolean);
}

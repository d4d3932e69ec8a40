import { USUAL_CONTACT_MESSAGE } from "../../catalog/settings/catalogContactSettings";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { getStoreCountryLabel, isColombiaStore } from "../../core/rules/storeCountry";
import { capitalizeWords } from "../../core/rules/text";

/**
 * The initial settings of a new store. The catalog's texts, watermark and form aren't listed, because their screens
 * have defaults of their own.
 */
const STORE_DEFAULTS = {
  customLogo: "",
  customLogoAsset: "",
  customLogoTintEnabled: false,
  customLogoTintColor: "#111827",
  primaryColor: "#000000",
  darkModeEnabled: false,
  mobileNavItems: ["orders", "inventory", "pos", "finances"],
  mobileNavPendingDotsEnabled: true,
  currencyCode: "COP",
  currencySymbol: "$",
  currencyDecimalsEnabled: false,
  currencyDecimalPlaces: 0,
  currencyDecimalSeparator: "comma",
  cashierMode: false,
  requireProfileSelection: false,
  profileSecurityMode: "pin4",
  profileCredentialRotationPolicy: "never",
  internalChatEnabled: false,
  fiadosEnabled: false,
  inventoryEnabled: true,
  suppliersEnabled: true,
  weightSalesEnabled: true,
  wholesaleSalesEnabled: true,
  importsEnabled: false,
  catalogEnabled: true,
  businessOnboardingVersion: 1,
  businessOnboardingCompleted: false,
  catalogAccessBlocked: false,
  catalogStatus: "ready",
  catalogIdentityRequired: false,
  customOrdersEnabled: false,
  customOrdersModuleHidden: true,
  catalogWhatsapp: "",
  catalogContactPhones: [],
  catalogContactMessage: USUAL_CONTACT_MESSAGE,
  catalogSlogan: "",
  catalogDisplayStyle: "classic",
  catalogPhotoAspectRatio: "1:1",
  catalogCategories: [],
  catalogProductOrder: [],
  catalogShowCategoriesFirst: false,
  catalogShowUncategorized: true,
  catalogOfflineStorageLimitGb: 5,
  catalogOfflineStorageUnlimited: false,
  googleMerchantSiteVerificationToken: "",
  catalogSocialLinks: [],
  catalogAboutDescription: "",
  catalogAboutPhotos: [],
  catalogAboutBlocks: [],
  catalogAboutPhotoAssets: [],
  catalogVerificationFront: "",
  catalogVerificationBack: "",
  catalogVerificationSelfie: "",
  catalogVerificationAssets: {},
  catalogVerificationStatus: "not_submitted",
  catalogVerificationDecisionMessage: "",
  electronicInvoiceEnabled: false,
  invoiceProvider: "",
  stockAlertThreshold: 20,
  scannerMode: "barcode",
  cardSurchargeEnabled: false,
  cardSurchargePercent: 0,
  discountMaxVisible: 25,
  discountStep: 5,
  discountManualEnabled: true,
  cashierMaxDiscount: 0,
  requireCustomerForShipping: true,
  freeShippingEnabled: false,
  // On by default, so that shops with a printer notice that they can print. Others can switch it off.
  receiptAskBeforePrintEnabled: true,
};

/** The settings of stores outside Colombia, because the services for shipping and online payments are Colombian. */
const ABROAD = {
  currencyCode: "",
  envios99Enabled: false,
  catalogPaymentsEnabled: false,
  catalogCheckoutEnabled: false,
};

interface NewStore {
  id: string;
  name: string;
  address: string;
  countryCode: string;
  /** The colour behind a logo with transparent parts. */
  logoBackground?: string;
  now?: string;
}

export function buildNewStore({
  id,
  name,
  address,
  countryCode,
  logoBackground = "black",
  now = new Date().toISOString(),
}: NewStore): StoreRecord {
  return {
    ...STORE_DEFAULTS,
    ...(isColombiaStore(countryCode) ? {} : ABROAD),
    id,
    name: capitalizeWords(name.trim()),
    address: address.trim(),
    customLogoBg: logoBackground,
    countryCode,
    countryName: getStoreCountryLabel(countryCode),
    createdAt: now,
  };
}

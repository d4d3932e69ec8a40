import type { DeveloperClientRecord, StoreRecord, UserRecord } from "../../core/rules/accountRecords";
import { buildStoresSummary } from "../../core/rules/directoryRows";
import { permissionCatalog } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { getStoreCountryLabel, isColombiaStore } from "../../core/rules/storeCountry";
import { capitalizeWords } from "../../core/rules/text";
import { APP_VERSION } from "../../core/settings/buildInfo";
import { placeholderEmail } from "../../core/settings/deploymentSettings";
import type { AuthUser } from "../state/session";

/** What somebody said about their business. */
export interface BusinessAnswers {
  storeName: string;
  storeAddress: string;
  adminName: string;
  countryCode: string;
  logoBackground: string;
  /** The owner's PIN as it is stored; undefined when none was chosen. */
  pinHash?: string;
}

/** Made once for a set-up: whoever tries again after a lost answer finishes the same store, and makes no second one. */
export interface FirstStoreIds {
  storeId: string;
  ownerProfileId: string;
}

/** How a new store begins. The catalog's texts, watermark and form begin as their own screens do with nothing stored. */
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
  catalogContactMessage: "Hola, quiero más información",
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
};

/** Shipping and payments of buyers go through Colombian companies. */
const ABROAD = {
  currencyCode: "",
  envios99Enabled: false,
  catalogPaymentsEnabled: false,
  catalogCheckoutEnabled: false,
};

export interface FirstStoreRecords {
  store: StoreRecord;
  user: UserRecord;
  profile: TeamProfile;
  directory: DeveloperClientRecord;
}

export function buildFirstStoreRecords(
  authUser: AuthUser,
  { storeId, ownerProfileId }: FirstStoreIds,
  answers: BusinessAnswers,
  now = new Date().toISOString(),
): FirstStoreRecords {
  const { uid, email, displayName } = authUser;
  const adminName = capitalizeWords(answers.adminName);
  const store: StoreRecord = {
    ...STORE_DEFAULTS,
    ...(isColombiaStore(answers.countryCode) ? {} : ABROAD),
    id: storeId,
    name: capitalizeWords(answers.storeName),
    address: answers.storeAddress,
    customLogoBg: answers.logoBackground,
    countryCode: answers.countryCode,
    countryName: getStoreCountryLabel(answers.countryCode),
    createdAt: now,
  };
  return {
    store,
    user: {
      id: uid,
      uid,
      role: "master",
      storeId,
      name: adminName || displayName || "Admin",
      email: email || placeholderEmail,
      createdAt: now,
    },
    profile: {
      id: ownerProfileId,
      storeId,
      name: adminName || displayName || "Admin Principal",
      role: "master",
      ...(answers.pinHash && { pinHash: answers.pinHash }),
      permissions: permissionCatalog.map(({ id }) => id),
      isOwner: true,
      createdAt: now,
      credentialUpdatedAt: now,
    },
    directory: {
      uid,
      email: email ?? "",
      name: displayName || adminName || "Admin",
      ownerEmail: email ?? "",
      storeId,
      primaryStoreId: storeId,
      activeStoreId: storeId,
      storeName: store.name,
      storesSummary: buildStoresSummary([store]),
      storesCount: 1,
      catalogVerificationStatus: "not_submitted",
      catalogStatus: "ready",
      catalogAccessBlocked: false,
      createdAt: now,
      updatedAt: now,
      lastSeen: now,
      appVersion: APP_VERSION,
    },
  };
}

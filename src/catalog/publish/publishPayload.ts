import { toFields } from "../../core/rules/cloudValues";
import { buildPublicCatalogId } from "../../core/rules/codes";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { toText } from "../../core/rules/text";
import { serializePublicCustomerFormConfig } from "../../customers/customerFormConfig";
import { buildPublicPremiumStoreProfile } from "../../store-design/storeProfile";
import { normalizeCatalogMarketingIntegrations } from "../analytics/marketingTags";
import { resolveCatalogOfflineStorageLimit } from "../offlineStorageLimit";
import { readPublishedCheckout } from "../payments/publishedCheckout";
import { normalizeGoogleSiteVerificationToken } from "../siteVerificationToken";
import { getCatalogAccentColor } from "../snapshot/snapshotStore";
import type { PublicationInput } from "./publication";

/** Says which catalog is published and who owns it, with the settings of the store that the index documents repeat. */
export type CatalogPublishPayload = ReturnType<typeof buildCatalogPublishPayload>;

/** Builds the payload from the store's record alone. The products are only in the catalog's files. */
export function buildCatalogPublishPayload({ uid, store }: Pick<PublicationInput, "uid" | "store">) {
  const isBlocked = isCatalogBlocked(toFields(store));
  const catalogPaused = store.catalogPaused === true;
  const { limitGb, limitBytes, unlimited } = resolveCatalogOfflineStorageLimit(store);
  const shared = {
    catalogPaused,
    catalogAccentColor: getCatalogAccentColor(toFields(store)),
    catalogOfflineStorageLimitGb: limitGb,
    catalogOfflineStorageLimitBytes: limitBytes,
    catalogOfflineStorageUnlimited: unlimited,
    publicCustomerFormConfig: serializePublicCustomerFormConfig(store.publicCustomerFormConfig),
    premiumStoreConfig: buildPublicPremiumStoreProfile(store.premiumStoreConfig, store),
  };
  return {
    id: buildPublicCatalogId(uid, store.id, store.name),
    /** The id of catalogs from before stores could be renamed. */
    legacyId: `${uid}_${store.id}`,
    ownerUid: uid,
    storeId: store.id,
    status: isBlocked ? ("blocked" as const) : ("ready" as const),
    catalogAccessBlocked: isBlocked,
    catalogIdentityRequired: Boolean(store.catalogIdentityRequired),
    storeName: toText(store.name) || "Catálogo",
    storeLogo: toText(store.customLogo),
    ...shared,
    settings: { allowPublicOrders: true, ...shared, ...readCheckout(store), ...readTags(store) },
  };
}

/**
 * These tags must be included. Otherwise they would disappear from the documents each time a publication is prepared.
 */
const readTags = (store: PublicationInput["store"]) => ({
  googleMerchantSiteVerificationToken: normalizeGoogleSiteVerificationToken(store.googleMerchantSiteVerificationToken),
  catalogMarketingIntegrations: normalizeCatalogMarketingIntegrations(store),
});

const readCheckout = (store: PublicationInput["store"]) => ({
  ...readPublishedCheckout({ ...store }),
  catalogPickupEnabled: store.catalogPickupEnabled !== false,
  showAllPaymentMethods: store.catalogShowAllPaymentMethods === true,
  showCashOnDelivery: store.catalogShowCashOnDelivery === true,
});

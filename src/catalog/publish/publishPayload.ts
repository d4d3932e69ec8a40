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

/** Which catalog is published, whose it is, and what its small documents repeat of the store's settings. */
export type CatalogPublishPayload = ReturnType<typeof buildCatalogPublishPayload>;

/** From the store's record alone: its products are in the catalog's files and nowhere else. */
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
    /** Before stores could be renamed, a catalog was called so. */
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

/** Without them, the search engines' and networks' tags would go each time that a publication is prepared. */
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

import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import type { SettingsGroup } from "../../store-settings/settingsGroup";
import { type CatalogMarketingIntegrations, normalizeCatalogMarketingIntegrations } from "../analytics/marketingTags";
import { normalizeGoogleSiteVerificationToken } from "../siteVerificationToken";

/** A page of the store on another network. */
export interface CatalogSocialLink {
  network: string;
  url: string;
}

/** What ties the store to the networks where it advertises and is followed. */
export interface CatalogNetworkValues {
  catalogSocialLinks: CatalogSocialLink[];
  /** As they were pasted, until they are saved. */
  catalogMarketingIntegrations: CatalogMarketingIntegrations;
  /** By which Google knows that the catalog is the store's. */
  googleMerchantSiteVerificationToken: string;
}

export const catalogNetworkSettings: SettingsGroup<CatalogNetworkValues> = {
  read: (store) => ({
    catalogSocialLinks: asArray(store.catalogSocialLinks)
      .map(toFields)
      .map(({ network, url }) => ({ network: toText(network), url: toText(url) })),
    catalogMarketingIntegrations: normalizeCatalogMarketingIntegrations(store),
    googleMerchantSiteVerificationToken: normalizeGoogleSiteVerificationToken(
      store.googleMerchantSiteVerificationToken,
    ),
  }),
  write: (values) => ({
    catalogSocialLinks: values.catalogSocialLinks
      .map(({ network, url }) => ({ network: network.trim() || "Red", url: completeAddress(url) }))
      .filter(({ url }) => url),
    catalogMarketingIntegrations: normalizeCatalogMarketingIntegrations(values),
    googleMerchantSiteVerificationToken: normalizeGoogleSiteVerificationToken(
      values.googleMerchantSiteVerificationToken,
    ),
  }),
};

/** People type "instagram.com/sol", which no catalog can show as a link. */
export function completeAddress(typed: string): string {
  const address = typed.trim();
  return /^[\w-]+(\.[\w-]+)+([/?#]|$)/.test(address) ? `https://${address}` : address;
}

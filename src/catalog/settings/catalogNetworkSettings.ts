import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import type { SettingsGroup } from "../../store-settings/settingsGroup";
import { type CatalogMarketingIntegrations, normalizeCatalogMarketingIntegrations } from "../analytics/marketingTags";
import { normalizeGoogleSiteVerificationToken } from "../siteVerificationToken";

/** A page of the store in a social network. */
export interface CatalogSocialLink {
  network: string;
  url: string;
}

/** The store's links to the networks where it advertises or can be followed. */
export interface CatalogNetworkValues {
  catalogSocialLinks: CatalogSocialLink[];
  /** The ids of the advertising tags. They stay as they were pasted until they are saved. */
  catalogMarketingIntegrations: CatalogMarketingIntegrations;
  /** The token by which Google recognizes that the catalog belongs to the store. */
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

/** Completes addresses such as "instagram.com/sol", which the catalog couldn't show as a link. */
export function completeAddress(typed: string): string {
  const address = typed.trim();
  return /^[\w-]+(\.[\w-]+)+([/?#]|$)/.test(address) ? `https://${address}` : address;
}

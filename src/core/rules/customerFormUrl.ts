import { productAddress } from "../settings/deploymentSettings";
import { buildStoreSubdomainUrl, normalizeStoreSlug } from "../settings/storeAddresses";

/** Where customers write down their data for a store. */
export function buildCustomerFormUrl(storeSlugOrName: unknown): string {
  const slug = normalizeStoreSlug(storeSlugOrName);
  const path = `/cliente/${slug}`;
  return buildStoreSubdomainUrl(slug, path) || new URL(path, productAddress).href;
}

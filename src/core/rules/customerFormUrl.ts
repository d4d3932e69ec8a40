import { productAddress } from "../settings/deploymentSettings";
import { buildStoreSubdomainUrl, normalizeStoreSlug } from "../settings/storeAddresses";

/** The page on which customers enter their data for a store. */
export function buildCustomerFormUrl(storeSlugOrName: unknown): string {
  const slug = normalizeStoreSlug(storeSlugOrName);
  const path = `/cliente/${slug}`;
  return buildStoreSubdomainUrl(slug, path) || new URL(path, productAddress).href;
}

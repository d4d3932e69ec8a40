import { productDomain } from "../settings/deploymentSettings";
import { slugifyStoreName } from "./codes";

/** No host may end with a dash. */
export function buildCustomerFormUrl(storeSlugOrName: unknown): string {
  const slug = slugifyStoreName(storeSlugOrName).replace(/-$/, "");
  return `https://${slug}.${productDomain}/cliente/${slug}`;
}

import { sanitizeImageSource } from "../../core/rules/safeAddresses";
import { sanitizePlainText } from "../../core/rules/text";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";

/** Returns the name, slogan and logo that buyers see, cleaned of unsafe content. */
export function readStoreIdentity(catalog: StorefrontCatalog) {
  return {
    name: sanitizePlainText(catalog.storeName, 90) || "Catálogo",
    slogan: sanitizePlainText(catalog.catalogSlogan, 120),
    /** The properties that the logo component takes. */
    logo: {
      customLogo: sanitizeImageSource(catalog.storeLogo),
      customLogoTintEnabled: catalog.storeLogoTintEnabled,
      customLogoTintColor: catalog.storeLogoTintColor,
    },
  };
}

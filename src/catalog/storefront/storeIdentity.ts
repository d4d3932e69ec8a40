import { sanitizeImageSource } from "../../core/rules/safeAddresses";
import { sanitizePlainText } from "../../core/rules/text";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";

/** How a store names itself to its buyers, whatever it has published. */
export function readStoreIdentity(catalog: StorefrontCatalog) {
  return {
    name: sanitizePlainText(catalog.storeName, 90) || "Catálogo",
    slogan: sanitizePlainText(catalog.catalogSlogan, 120),
    /** As the logo's picture takes it. */
    logo: {
      customLogo: sanitizeImageSource(catalog.storeLogo),
      customLogoTintEnabled: catalog.storeLogoTintEnabled,
      customLogoTintColor: catalog.storeLogoTintColor,
    },
  };
}

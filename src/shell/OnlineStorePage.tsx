import { PublicCatalogPage } from "../catalog/storefront/PublicCatalogPage";
import { openCatalog } from "../catalog/storefront/useCatalog";
import PremiumStorefrontPage from "../online-store/storefront/PremiumStorefrontPage";

await openCatalog();

/** A designed online store at its own address, whose code comes together with the catalog's. */
export default function OnlineStorePage() {
  return <PublicCatalogPage OnlineStorePage={PremiumStorefrontPage} />;
}

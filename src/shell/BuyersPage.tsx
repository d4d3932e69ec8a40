import { lazy, Suspense } from "react";
import { resolveCatalogModes } from "../catalog/catalogModes";
import { CatalogLoadingScreen } from "../catalog/storefront/CatalogLoadingScreen";
import { PublicCatalogPage } from "../catalog/storefront/PublicCatalogPage";
import { openCatalog } from "../catalog/storefront/useCatalog";
import type { StorePageProps } from "../catalog/storefront/useStorePage";

const loadStorePage = () => import("../online-store/storefront/PremiumStorefrontPage");

/** On a store's own host only its catalog tells whether it has designed pages. Who comes to see them waits for one screen, not for two. */
const catalog = await openCatalog();
const isDesigned = catalog !== null && resolveCatalogModes(catalog, false).onlineStore === "open";
const StorePage = isDesigned ? (await loadStorePage()).default : lazy(loadStorePage);

/** A store's catalog, as a page of its own beside the shop's application. */
export default function BuyersPage() {
  return <PublicCatalogPage OnlineStorePage={OnlineStorePage} />;
}

/** A store may open its designed pages while its catalog is open here. */
function OnlineStorePage(props: StorePageProps) {
  return (
    <Suspense fallback={<CatalogLoadingScreen isOnlineStore />}>
      <StorePage {...props} />
    </Suspense>
  );
}

import { lazy, Suspense } from "react";
import { CatalogLoadingScreen } from "../catalog/storefront/CatalogLoadingScreen";
import { PublicCatalogPage } from "../catalog/storefront/PublicCatalogPage";
import { openCatalog } from "../catalog/storefront/useCatalog";
import type { StorePageProps } from "../catalog/storefront/useStorePage";

await openCatalog();

const LateStorePage = lazy(() => import("../online-store/storefront/PremiumStorefrontPage"));

/** A store's catalog, as a page of its own beside the shop's application. */
export default function BuyersPage() {
  return <PublicCatalogPage OnlineStorePage={OnlineStorePage} />;
}

/** A designed page of the online store. On a store's own host, only its catalog tells whether it has any. */
function OnlineStorePage(props: StorePageProps) {
  return (
    <Suspense fallback={<CatalogLoadingScreen />}>
      <LateStorePage {...props} />
    </Suspense>
  );
}

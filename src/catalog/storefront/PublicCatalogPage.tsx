import { type ComponentType, useEffect, useState } from "react";
import { switchCurrency } from "../../core/rules/money";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { isOnlineStorePath } from "../../core/settings/storeAddresses";
import { getCatalogIdFromLocation } from "../catalogIdFromLocation";
import { readCatalogCurrency } from "../snapshot/storeSettings";
import { CatalogUnavailableScreen } from "./CatalogClosedScreens";
import { CatalogLoadingScreen } from "./CatalogLoadingScreen";
import { lockCatalogViewportZoom } from "./lockCatalogViewportZoom";
import { OpenCatalog } from "./OpenCatalog";
import { CatalogServices } from "./services/CatalogServices";
import { useCatalog } from "./useCatalog";
import type { StorePageProps } from "./useStorePage";
import { useStoreScripts } from "./useStoreScripts";

interface PublicCatalogPageProps {
  /** Draws a designed online store at its own addresses, in place of the catalog. */
  OnlineStorePage?: ComponentType<StorePageProps>;
}

/**
 * A store's catalog, for its buyers. On a slow line, each request that waits for another one costs a second, so it opens in
 * this order:
 *
 *   src/fetchFirstPage      runs inside the page: requests the code, the catalog's index document and its files at once
 *   src/main                shows what is loading
 *   openCatalog             takes the device's copy, or waits for the catalog; then this page is drawn
 *   loadPublicCatalog       uses what was requested, and reports a newer catalog or that the store is closed
 *   CatalogServices         comes last: tags for search engines, statistics, the copy for use without a network
 *
 * What is open on the page is kept in its address: see catalogNavigation.
 */
export function PublicCatalogPage({ OnlineStorePage }: PublicCatalogPageProps) {
  // The id is read only once, because the address names the store in different ways while buyers go through its
  // catalog.
  const [routeId] = useState(getCatalogIdFromLocation);
  const { catalog, checkoutSettings, isCurrent, isLoading, failure, retry } = useCatalog(routeId);
  // The currency is set before anything is drawn or counted. The buyer's device may have a store of its own with
  // another one.
  switchCurrency(catalog ? readCatalogCurrency({ ...catalog }) : undefined);
  useStoreScripts(catalog, isCurrent);
  useEffect(lockCatalogViewportZoom, []);

  if (isLoading) return <CatalogLoadingScreen isOnlineStore={isOnlineStorePath(location.pathname)} />;
  if (!catalog) {
    return (
      <CatalogUnavailableScreen
        advice={failure === "missing" ? "Revisa la dirección o pídele el enlace a la tienda." : undefined}
        onRetry={failure === "unreachable" ? retry : undefined}
      />
    );
  }
  if (isCatalogBlocked(catalog)) {
    return (
      <>
        <CatalogUnavailableScreen message="Catalogo no disponible por revision." />
        <CatalogServices catalog={catalog} />
      </>
    );
  }
  return (
    <OpenCatalog
      routeId={routeId}
      catalog={catalog}
      checkoutSettings={checkoutSettings}
      isCurrent={isCurrent}
      reload={retry}
      OnlineStorePage={OnlineStorePage}
    />
  );
}

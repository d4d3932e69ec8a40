import { type ComponentType, useEffect, useState } from "react";
import { switchCurrency } from "../../core/rules/money";
import { isCatalogBlocked, isCatalogPaused } from "../../core/rules/storeStatus";
import { getCatalogIdFromLocation } from "../catalogIdFromLocation";
import { readCatalogCurrency } from "../snapshot/storeSettings";
import { CatalogPausedScreen, CatalogUnavailableScreen } from "./CatalogClosedScreens";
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
 * A store's catalog, for its buyers. On a slow line each answer that waits for another costs a second, so that it opens in
 * this order:
 *
 *   src/fetchFirstPage      runs inside the page: asks for the code, the catalog's index document and its files, all at once
 *   src/main                says what is loading
 *   openCatalog             has the device's copy, or waits for the catalog: this page comes into the document with it
 *   loadPublicCatalog       takes over what was asked for, and brings what is newer or that the store is closed
 *   CatalogServices         come last: tags for search engines, figures, the copy for when there is no network
 *
 * What is open in it stands in the address: see catalogNavigation.
 */
export function PublicCatalogPage({ OnlineStorePage }: PublicCatalogPageProps) {
  // The address names the store in more than one way while buyers go through its catalog.
  const [routeId] = useState(getCatalogIdFromLocation);
  const { catalog, checkoutSettings, isCurrent, isLoading, failure, retry } = useCatalog(routeId);
  // Before anything of it is drawn or counted. A buyer's device may have a store of its own, with other money.
  switchCurrency(catalog ? readCatalogCurrency({ ...catalog }) : undefined);
  useStoreScripts(catalog, isCurrent);
  useEffect(lockCatalogViewportZoom, []);

  if (isLoading) return <CatalogLoadingScreen />;
  if (!catalog) return <CatalogUnavailableScreen onRetry={failure === "unreachable" ? retry : undefined} />;
  const isBlocked = isCatalogBlocked(catalog);
  if (!isBlocked && !isCatalogPaused(catalog)) {
    return (
      <OpenCatalog
        routeId={routeId}
        catalog={catalog}
        checkoutSettings={checkoutSettings}
        isCurrent={isCurrent}
        OnlineStorePage={OnlineStorePage}
      />
    );
  }
  return (
    <>
      {isBlocked ? (
        <CatalogUnavailableScreen message="Catalogo no disponible por revision." />
      ) : (
        <CatalogPausedScreen />
      )}
      <CatalogServices catalog={catalog} />
    </>
  );
}

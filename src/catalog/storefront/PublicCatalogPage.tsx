import { useEffect, useState } from "react";
import { isCatalogBlocked, isCatalogPaused } from "../../core/rules/storeStatus";
import { getCatalogIdFromLocation } from "../catalogIdFromLocation";
import { CatalogPausedScreen, CatalogUnavailableScreen } from "./CatalogClosedScreens";
import { CatalogLoadingScreen } from "./CatalogLoadingScreen";
import { lockCatalogViewportZoom } from "./lockCatalogViewportZoom";
import { OpenCatalog } from "./OpenCatalog";
import { CatalogServices } from "./services/CatalogServices";
import { useCatalog } from "./useCatalog";

/** A store's catalog, for its buyers. */
export function PublicCatalogPage() {
  // The address names the store in more than one way while buyers go through its catalog.
  const [routeId] = useState(getCatalogIdFromLocation);
  const { catalog, isCurrent, isLoading, failure, retry } = useCatalog(routeId);
  useEffect(lockCatalogViewportZoom, []);

  if (isLoading) return <CatalogLoadingScreen />;
  if (!catalog) return <CatalogUnavailableScreen onRetry={failure === "unreachable" ? retry : undefined} />;
  const isBlocked = isCatalogBlocked(catalog);
  if (!isBlocked && !isCatalogPaused(catalog)) return <OpenCatalog {...{ routeId, catalog, isCurrent }} />;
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

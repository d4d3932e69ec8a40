/*
 * Applies the web manifest of a catalog that isn't blocked, and works out the catalog's home path,
 * which the offline preparation uses too.
 */
import { useEffect } from "react";
import { isCatalogBlocked } from "../../../core/rules/storeStatus";
import { parsePublicCatalogRoute } from "../../../core/settings/catalogRoute";
import { applyPublicCatalogManifest } from "../../installation/applyCatalogManifest";
import type { StorefrontCatalog } from "../../snapshot/storefrontCatalog";

/** Allows buyers to install the catalog as an application, unless it is blocked. */
export function useCatalogInstallation(catalog: StorefrontCatalog): void {
  useEffect(() => {
    if (isCatalogBlocked(catalog)) return;
    // What this returns becomes the effect's cleanup, run before another catalog's manifest is
    // applied.
    return applyPublicCatalogManifest({ catalog, routePath: getCatalogHomePath() });
  }, [catalog]);
}

/**
 * Falls back to the present path if the address isn't a public catalog route.
 */
export function getCatalogHomePath(): string {
  return parsePublicCatalogRoute()?.basePath ?? location.pathname;
}

import { useCallback, useEffect, useRef, useState } from "react";
import { isCatalogBlocked } from "../../../core/rules/storeStatus";
import { waitForIdlePage } from "../../../core/runtime/idlePage";
import { type CatalogOfflineResult, PUBLIC_CATALOG_READY } from "../../../core/runtime/workerMessages";
import { requestCatalogOfflinePreparation } from "../../installation/offlinePlan";
import { buildOfflineStorageLimitMessage, resolveCatalogOfflineStorageLimit } from "../../offlineStorageLimit";
import type { StorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { loadWindowsAhead } from "../buyersWindows";
import { getCatalogHomePath } from "./useCatalogInstallation";

/**
 * Stores each publication of the catalog on the device, and returns a notice if there isn't enough room for all photos.
 */
export function useOfflineCatalog(catalog: StorefrontCatalog, loadOwnWindows?: () => Promise<void>) {
  const requested = useRef("");
  useEffect(() => {
    const preparation = describePreparation(catalog);
    if (isCatalogBlocked(catalog) || requested.current === preparation) return;
    let isOver = false;
    const prepare = async () => {
      await waitForIdlePage({ limitMs: 2_500, fallbackMs: 250 });
      if (isOver) return;
      requested.current = preparation;
      // The service worker only stores what the page has loaded.
      await Promise.all([loadWindowsAhead(), loadOwnWindows?.()]);
      const { queued } = await requestCatalogOfflinePreparation({ catalog, routePath: getCatalogHomePath() });
      // The next change of the catalog tries again.
      if (!queued && requested.current === preparation) requested.current = "";
    };
    void prepare();
    return () => {
      isOver = true;
    };
  }, [catalog, loadOwnWindows]);
  return useOfflineLimitNotice(catalog.id);
}

function describePreparation(catalog: StorefrontCatalog): string {
  const { unlimited, limitBytes } = resolveCatalogOfflineStorageLimit(catalog);
  const version = catalog.snapshotVersion || catalog.generatedAt || "actual";
  // A large catalog first comes with only some of its products.
  return [catalog.id, version, catalog.items.length, unlimited ? "unlimited" : limitBytes].join(":");
}

/**
 * Returns the notice about missing room. The service worker reports it after each preparation, but buyers see it only
 * once.
 */
function useOfflineLimitNotice(catalogId: string) {
  const [notice, setNotice] = useState("");
  const told = useRef("");
  useEffect(() => {
    const workers = navigator.serviceWorker;
    const listen = ({ data }: MessageEvent<Partial<CatalogOfflineResult> & { type?: string }>) => {
      if (data?.type !== PUBLIC_CATALOG_READY || !data.limited) return;
      const { offlineMediaLimitBytes, totalMediaCount, cachedMediaCount, skippedMediaCount } = data;
      const counts = [catalogId, offlineMediaLimitBytes, totalMediaCount, cachedMediaCount, skippedMediaCount].join(
        ":",
      );
      if (told.current === counts) return;
      told.current = counts;
      setNotice(buildOfflineStorageLimitMessage({ offlineMediaLimitBytes }));
    };
    workers?.addEventListener("message", listen);
    return () => workers?.removeEventListener("message", listen);
  }, [catalogId]);
  return { notice, dismissNotice: useCallback(() => setNotice(""), []) };
}

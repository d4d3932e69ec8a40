import { useCallback, useEffect, useRef, useState } from "react";
import { isCatalogBlocked } from "../../../core/rules/storeStatus";
import { waitForIdlePage } from "../../../core/runtime/idlePage";
import { type CatalogOfflineResult, PUBLIC_CATALOG_READY } from "../../../core/runtime/workerMessages";
import { requestCatalogOfflinePreparation } from "../../installation/offlinePlan";
import { buildOfflineStorageLimitMessage, resolveCatalogOfflineStorageLimit } from "../../offlineStorageLimit";
import type { StorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { loadWindowsAhead } from "../buyersWindows";
import { getCatalogHomePath } from "./useCatalogInstallation";

/** Has each publication of the catalog kept on the device, and says so when not all photos have room there. */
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
      // Only what the page has loaded is kept.
      await Promise.all([loadWindowsAhead(), loadOwnWindows?.()]);
      const { queued } = await requestCatalogOfflinePreparation({ catalog, routePath: getCatalogHomePath() });
      // The next change of the catalog is another occasion.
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
  // A large catalog comes with its first products alone, and then with all.
  return [catalog.id, version, catalog.items.length, unlimited ? "unlimited" : limitBytes].join(":");
}

/** The worker tells it after each preparation; buyers read it once. */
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

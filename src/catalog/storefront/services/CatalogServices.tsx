import { type ComponentType, lazy, Suspense } from "react";
import { waitForIdlePage } from "../../../core/runtime/idlePage";
import type { ShownCatalog } from "../searchEngineTags";

/** Loaded after everything that buyers wait for. If it fails, they miss nothing. */
const CatalogPageServices = lazy(async (): Promise<{ default: ComponentType<ShownCatalog> }> => {
  await waitForIdlePage({ limitMs: 2_500, fallbackMs: 250 });
  return import("./CatalogPageServices").catch(() => ({ default: () => null }));
});

/**
 * The services that run beside a buyer's visit: tags for search engines, the store's statistics, its advertising tags
 * if the buyer agrees, the installation as an application, and the copy for use without a network.
 */
export function CatalogServices(shown: ShownCatalog) {
  return (
    <Suspense fallback={null}>
      <CatalogPageServices key={shown.catalog.id} {...shown} />
    </Suspense>
  );
}

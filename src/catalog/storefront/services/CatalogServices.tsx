import { type ComponentType, lazy, Suspense } from "react";
import { waitForIdlePage } from "../../../core/runtime/idlePage";
import type { ShownCatalog } from "../searchEngineTags";

/** Comes after what buyers wait for. Without it they miss nothing. */
const CatalogPageServices = lazy(async (): Promise<{ default: ComponentType<ShownCatalog> }> => {
  await waitForIdlePage({ limitMs: 2_500, fallbackMs: 250 });
  return import("./CatalogPageServices").catch(() => ({ default: () => null }));
});

/**
 * What runs beside a buyer's browsing: the page's tags for search engines, the store's figures, its advertising tags with the
 * buyer's leave, the catalog as an application of its own, and its copy for when there is no network.
 */
export function CatalogServices(shown: ShownCatalog) {
  return (
    <Suspense fallback={null}>
      <CatalogPageServices key={shown.catalog.id} {...shown} />
    </Suspense>
  );
}

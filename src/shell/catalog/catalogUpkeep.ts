import { useEffect } from "react";
import { useCatalogState } from "../state/catalog";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/**
 * Finds out whether buyers see the open store's present state, and publishes changes made here. Most stores have no
 * catalog.
 */
export function useCatalogUpkeep(): void {
  const storeId = useSession(getActiveStoreId);
  const hasCatalog = useCollections(({ stores }) =>
    stores.some(({ id, catalogEnabled }) => id === storeId && catalogEnabled === true),
  );
  useEffect(() => {
    if (!hasCatalog) return;
    let stop = () => {};
    let isOpen = true;
    import("./followCatalog")
      .then(({ followCatalog }) => {
        if (isOpen) stop = followCatalog(storeId);
      })
      .catch((error) => console.warn("The catalog can't be followed:", error));
    return () => {
      isOpen = false;
      stop();
      useCatalogState.setState({ isOutdated: undefined });
    };
  }, [storeId, hasCatalog]);
}

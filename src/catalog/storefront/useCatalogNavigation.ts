import { useEffect, useState, useSyncExternalStore } from "react";
import { followBackPresses } from "./catalogBackPresses";
import { createCatalogNavigation } from "./catalogNavigation";

/** Returns what the address shows of the catalog, and the steps that lead from there. */
export function useCatalogNavigation(routeId: string) {
  const [navigation] = useState(() => createCatalogNavigation(routeId));
  const view = useSyncExternalStore(navigation.subscribe, navigation.getView);
  const details = useSyncExternalStore(navigation.subscribe, navigation.getDetails);
  useEffect(() => {
    const ends = [navigation.start(), followBackPresses(navigation)];
    return () => {
      for (const end of ends) end();
    };
  }, [navigation]);
  return { navigation, view, details };
}

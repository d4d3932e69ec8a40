import { useCallback, useEffect, useState } from "react";
import { type CachedCatalog, readFastPublicCatalogCache } from "../publicCatalogCache";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";
import { type CatalogView, loadPublicCatalog } from "./loadPublicCatalog";

interface CatalogRun {
  routeId: string;
  /** What is on the screen when the run begins. */
  copy: CachedCatalog | null;
}

/** The catalog at this address. A returning buyer has it at the first frame, and it changes when there is a newer one. */
export function useCatalog(routeId: string): CatalogView & { retry: () => void } {
  const [run, setRun] = useState(() => beginRun(routeId));
  const [view, setView] = useState(() => describeBeginning(run));
  if (run.routeId !== routeId) {
    const next = beginRun(routeId);
    setRun(next);
    setView(describeBeginning(next));
  }

  useEffect(() => {
    let isOver = false;
    const follow = async () => {
      if (!run.routeId) return;
      for await (const change of loadPublicCatalog(run.routeId, run.copy)) {
        if (isOver) return;
        setView((shown) => changeView(shown, change));
      }
    };
    void follow();
    return () => {
      isOver = true;
    };
  }, [run]);

  const { catalog, isConfirmed, isLoading } = view;
  const retry = useCallback(() => {
    setRun({ routeId, copy: catalog && { catalog, isStale: true } });
    setView((shown) => ({ ...shown, isLoading: !shown.catalog, failure: "" }));
  }, [routeId, catalog]);

  // Who came without a network learns of news, and of a closed store, as soon as there is one.
  const isWaiting = !isLoading && !isConfirmed;
  useEffect(() => {
    if (!isWaiting) return;
    window.addEventListener("online", retry);
    return () => window.removeEventListener("online", retry);
  }, [isWaiting, retry]);

  return { ...view, retry };
}

const beginRun = (routeId: string): CatalogRun => ({ routeId, copy: readFastPublicCatalogCache(routeId) });

function describeBeginning({ routeId, copy }: CatalogRun): CatalogView {
  return {
    catalogId: copy?.catalog.id || routeId,
    catalog: copy?.catalog ?? null,
    isLoading: routeId !== "" && !copy,
    failure: routeId ? "" : "missing",
    checkoutSettings: null,
    isConfirmed: false,
  };
}

/** The same publication stays the same object: all that the page made of it holds. */
function changeView(shown: CatalogView, change: Partial<CatalogView>): CatalogView {
  const isSame = change.catalog && shown.catalog && isSameCatalogSnapshot(change.catalog, shown.catalog);
  return { ...shown, ...change, ...(isSame && { catalog: shown.catalog }) };
}

function isSameCatalogSnapshot(one: StorefrontCatalog, other: StorefrontCatalog): boolean {
  return (
    one.id !== "" && one.id === other.id && one.snapshotVersion !== "" && one.snapshotVersion === other.snapshotVersion
  );
}

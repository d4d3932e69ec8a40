import { useCallback, useEffect, useEffectEvent, useState } from "react";
import { getCatalogIdFromLocation } from "../catalogIdFromLocation";
import { type CachedCatalog, readFastPublicCatalogCache } from "../publicCatalogCache";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";
import { type CatalogView, loadPublicCatalog } from "./loadPublicCatalog";
import { useKitchenNews } from "./useKitchenNews";

/** The page also tries again at intervals, because no event tells when a bad line is better. */
const NEXT_TRY_MS = 30_000;
/** The age at which a page asks for news when it is shown again. Phones keep a page for days, and show it as it was. */
const LATEST_NEWS_MS = 10 * 60_000;

interface CatalogRun {
  routeId: string;
  startedAt: number;
  /** The copy that is on the screen when the run begins. */
  copy: CachedCatalog | null;
}

interface OpenedCatalog {
  run: CatalogRun;
  view: CatalogView;
  /** The changes that follow after this view. */
  changes: AsyncGenerator<Partial<CatalogView>, void>;
}

let opened: OpenedCatalog | undefined;

/**
 * Loads the catalog and resolves when there is something to see, with the catalog if there is one. The start-up screen
 * stays until then, because drawing another one takes a slow phone a tenth of a second.
 */
export async function openCatalog(): Promise<StorefrontCatalog | null> {
  const run = beginRun(getCatalogIdFromLocation());
  const changes = loadPublicCatalog(run.routeId, run.copy);
  let view = describeBeginning(run);
  while (view.isLoading) {
    const { value: change, done } = await changes.next();
    if (done) return null;
    view = changeView(view, change);
  }
  opened = { run, view, changes };
  return view.catalog;
}

/**
 * Returns the catalog at this address. Returning buyers see their device's copy in the first frame. It is replaced when
 * there is a newer one.
 */
export function useCatalog(routeId: string): CatalogView & { retry: () => void } {
  const [run, setRun] = useState(() => (opened?.run.routeId === routeId ? opened.run : beginRun(routeId)));
  const [view, setView] = useState(() => (opened?.run === run ? opened.view : describeBeginning(run)));
  if (run.routeId !== routeId) {
    const next = beginRun(routeId);
    setRun(next);
    setView(describeBeginning(next));
  }

  const { catalog, isCurrent } = view;
  const retry = useCallback(() => {
    setRun({ routeId, startedAt: Date.now(), copy: catalog && { catalog, isStale: true } });
    setView((shown) => ({ ...shown, isLoading: !shown.catalog, failure: "" }));
  }, [routeId, catalog]);

  const askAgain = useEffectEvent(() => {
    if (catalog && !isCurrent) retry();
  });
  useEffect(() => {
    let isOver = false;
    let nextTry: ReturnType<typeof setTimeout> | undefined;
    const follow = async () => {
      if (!run.routeId) return;
      const changes = opened?.run === run ? opened.changes : loadPublicCatalog(run.routeId, run.copy);
      opened = undefined;
      for await (const change of changes) {
        if (isOver) return;
        setView((shown) => changeView(shown, change));
      }
      if (!isOver) nextTry = setTimeout(() => askAgain(), NEXT_TRY_MS);
    };
    void follow();
    return () => {
      isOver = true;
      clearTimeout(nextTry);
    };
  }, [run]);

  useOccasionsForNews({ view, startedAt: run.startedAt, retry });
  useKitchenNews(view, (change) => setView((shown) => (shown.catalog === catalog ? { ...shown, ...change } : shown)));
  return { ...view, retry };
}

interface NewsOccasions {
  view: CatalogView;
  startedAt: number;
  retry: () => void;
}

/** Asks for news on certain occasions, because prices change and a store may be closed while its page is open. */
function useOccasionsForNews({ view, startedAt, retry }: NewsOccasions): void {
  const { catalog, isCurrent, isLoading } = view;
  // A page that was opened without a network asks as soon as there is one.
  const isWaiting = !isLoading && !isCurrent;
  useEffect(() => {
    if (!isWaiting) return;
    window.addEventListener("online", retry);
    return () => window.removeEventListener("online", retry);
  }, [isWaiting, retry]);

  const comeBack = useEffectEvent(() => {
    const isOld = Date.now() - startedAt > LATEST_NEWS_MS;
    if (document.visibilityState === "visible" && isOld && catalog) retry();
  });
  useEffect(() => {
    const listen = () => comeBack();
    document.addEventListener("visibilitychange", listen);
    return () => document.removeEventListener("visibilitychange", listen);
  }, []);
}

const beginRun = (routeId: string): CatalogRun => ({
  routeId,
  startedAt: Date.now(),
  copy: readFastPublicCatalogCache(routeId),
});

function describeBeginning({ routeId, copy }: CatalogRun): CatalogView {
  return {
    catalogId: copy?.catalog.id || routeId,
    catalog: copy?.catalog ?? null,
    isLoading: routeId !== "" && !copy,
    failure: routeId ? "" : "missing",
    checkoutSettings: null,
    isCurrent: false,
  };
}

/**
 * Applies a change. A catalog of the same publication stays the same object, so that everything computed from it stays
 * valid.
 */
function changeView(shown: CatalogView, change: Partial<CatalogView>): CatalogView {
  const isSame = change.catalog && shown.catalog && isSameCatalogSnapshot(change.catalog, shown.catalog);
  return { ...shown, ...change, ...(isSame && { catalog: shown.catalog }) };
}

function isSameCatalogSnapshot(one: StorefrontCatalog, other: StorefrontCatalog): boolean {
  return (
    one.id !== "" &&
    one.id === other.id &&
    one.snapshotVersion !== "" &&
    one.snapshotVersion === other.snapshotVersion &&
    // A large catalog first comes with only some of its products.
    one.items.length === other.items.length &&
    one.restaurantMenuAvailabilityVersion === other.restaurantMenuAvailabilityVersion
  );
}

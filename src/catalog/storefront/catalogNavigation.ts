import { isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { leaveForgottenOverlay } from "../../ui/backLayer/overlayExits";
import {
  buildCatalogHomeUrl,
  buildCatalogStateUrl,
  type CatalogRouteState,
  getCatalogRouteStateAfterBack,
  hasOpenCatalogRouteState,
  normalizeCatalogRouteState,
  readCatalogRouteState,
} from "../catalogRouteState";
import { type ClosedProduct, isRecentlyClosedProduct } from "../catalogTokens";

export type CatalogNavigation = ReturnType<typeof createCatalogNavigation>;

/** Old entries fall out of the browser's history too. */
const MOST_REMEMBERED = 30;

/** A browser that doesn't answer so long has gone nowhere. */
const STEP_BACK_LIMIT_MS = 500;

/**
 * What a buyer has open in a catalog stands in the address:
 *
 *   a step forward        a new history entry
 *   a step back           the entry that shows what lies beneath; where there is none, this one shows it from now on
 *   a shared link         the catalog's home gets an entry beneath it, so that "back" leads there
 *
 * So nobody ever has to press "back" twice for one step, and the last press leaves the catalog.
 */
export function createCatalogNavigation(routeId: string) {
  let view = readView();
  let closed: ClosedProduct | undefined;
  /** What was asked for while the browser is still on its way back. */
  let waiting: (() => void)[] | undefined;
  let stepLimit: ReturnType<typeof setTimeout> | undefined;
  const listeners = new Set<() => void>();

  function show(next: CatalogRouteState): void {
    if (view.productId && view.productId !== next.productId) {
      closed = { productToken: view.productId, closedAt: Date.now() };
    }
    view = next;
    for (const listener of listeners) listener();
  }

  const getAddress = (state: Partial<CatalogRouteState>) => buildCatalogStateUrl(state, location.href, routeId);

  function describeEntry(shown: CatalogRouteState, beneath: string[]) {
    const entry = { catalogId: routeId, at: Date.now(), beneath: beneath.slice(-MOST_REMEMBERED) };
    return hasOpenCatalogRouteState(shown)
      ? { ...entry, quorviPublicCatalogView: true, view: shown }
      : { ...entry, quorviPublicCatalogRoot: true };
  }

  function replace(next: CatalogRouteState): void {
    history.replaceState(describeEntry(next, readBeneath()), "", getAddress(next));
    show(next);
  }

  /** The page shows at once where it goes; the browser follows. */
  function stepBackTo(next: CatalogRouteState): void {
    const beneath = readBeneath();
    const place = beneath.lastIndexOf(getAddress(next));
    if (place < 0) {
      replace(next);
      return;
    }
    waiting = [];
    stepLimit = setTimeout(finishStep, STEP_BACK_LIMIT_MS);
    show(next);
    history.go(place - beneath.length);
  }

  function finishStep(): void {
    clearTimeout(stepLimit);
    const steps = waiting ?? [];
    waiting = undefined;
    for (const step of steps) takeStep(step);
  }

  function takeStep(step: () => void): void {
    if (waiting) waiting.push(step);
    else step();
  }

  function followHistory({ state }: PopStateEvent): void {
    // A dialog's own entry shows nothing that isn't beneath it.
    if (toFields(state).quorviBackLayer === true) replace(getCatalogRouteStateAfterBack(readView()));
    else show(readView());
    finishStep();
  }

  return {
    getView: () => view,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    /** To be called once there is a catalog to go back to. */
    start(): () => void {
      if (toFields(history.state).catalogId !== routeId) placeHomeBeneath();
      window.addEventListener("popstate", followHistory);
      leaveForgottenOverlay();
      return () => window.removeEventListener("popstate", followHistory);
    },
    open(next: Partial<CatalogRouteState>): void {
      takeStep(() => {
        const shown = normalizeCatalogRouteState(next);
        const [address, here] = [getAddress(shown), readHere()];
        if (address !== here) history.pushState(describeEntry(shown, [...readBeneath(), here]), "", address);
        show(shown);
      });
    },
    /** The tap that closed a product may reach the card beneath: it must not open it again. */
    openProduct(token: string): void {
      if (isRecentlyClosedProduct(closed, {}, token)) return;
      const { categoriesOpen, categoryId } = view;
      this.open({ categoriesOpen, categoryId, productId: token });
    },
    /** To something that lies before what is open. */
    returnTo(next: Partial<CatalogRouteState>): void {
      takeStep(() => stepBackTo(normalizeCatalogRouteState(next)));
    },
    /** Closes what is on top. */
    closeLayer(): void {
      takeStep(() => stepBackTo(getCatalogRouteStateAfterBack(view)));
    },
    /** The same as the browser's own button. False with nothing open. */
    stepBack(): boolean {
      if (!hasOpenCatalogRouteState(view)) return false;
      if (readBeneath().length > 0) history.back();
      else this.closeLayer();
      return true;
    },
  };

  function placeHomeBeneath(): void {
    const [here, home] = [readHere(), buildCatalogHomeUrl(location.href, routeId)];
    const shown = readView();
    history.replaceState(describeEntry(normalizeCatalogRouteState({}), []), "", home);
    if (hasOpenCatalogRouteState(shown)) history.pushState(describeEntry(shown, [home]), "", here);
  }
}

const readView = () => normalizeCatalogRouteState(readCatalogRouteState());

const readHere = () => location.pathname + location.search + location.hash;

/** The addresses of the catalog's entries beneath the present one, the nearest last. */
function readBeneath(): string[] {
  return isRecord(history.state) ? asArray(history.state.beneath).map(toText) : [];
}

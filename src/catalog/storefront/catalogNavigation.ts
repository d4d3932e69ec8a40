import { isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { resolveAddress } from "../../core/settings/catalogRoute";
import {
  pushHistoryEntry,
  replaceHistoryEntry,
  stepBackInHistory,
  takeHistoryStep,
} from "../../ui/backLayer/historySteps";
import { countOverlayEntries, keepOverlayEntries } from "../../ui/backLayer/overlayEntries";
import {
  buildCatalogHomeUrl,
  buildCatalogStateUrl,
  type CatalogRouteState,
  getCatalogRouteStateAfterBack,
  hasOpenCatalogRouteState,
  normalizeCatalogRouteState,
  publicCatalogCheckoutHistoryKey,
  readCatalogRouteState,
} from "../catalogRouteState";
import { type ClosedProduct, isRecentlyClosedProduct } from "../catalogTokens";
import type { ProductSelection } from "./storefrontProps";

export type CatalogNavigation = ReturnType<typeof createCatalogNavigation>;

/** The part of a history entry that its address doesn't contain. */
export interface EntryDetails {
  /** Set while the payment is open, over whatever lies beneath. */
  checkout?: {
    /** The payment session to which the buyer returns, from a gateway or after a reload. Empty for a new payment. */
    returnedSessionId: string;
  };
  /** The choice with which an opened product lies in the cart. */
  selection?: ProductSelection;
}

/** How many entries beneath the present one are remembered. Browsers drop old entries from their history too. */
const MOST_REMEMBERED = 30;

/**
 * Keeps what a buyer has open in a catalog in the page's address:
 *
 *   a step forward        adds a history entry
 *   a step back           returns to the entry that shows what lies beneath; without one, changes the present entry
 *   a shared link         gets an entry for the catalog's home beneath it, so that "back" leads there
 *   the payment           gets an entry of its own with the same address, so that nobody can share it in a chat
 *
 * So nobody ever has to press "back" twice for one step, and the last press leaves the catalog.
 */
export function createCatalogNavigation(routeId: string) {
  let view = readView();
  let details = readDetails();
  let path = location.pathname;
  let closed: ClosedProduct | undefined;
  const listeners = new Set<() => void>();

  function show(next: CatalogRouteState, nextDetails: EntryDetails = {}): void {
    if (view.productId && view.productId !== next.productId) {
      closed = { productToken: view.productId, closedAt: Date.now() };
    }
    view = keepSame(view, next);
    details = keepSame(details, nextDetails);
    path = location.pathname;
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
    replaceHistoryEntry(describeEntry(next, readBeneath()), getAddress(next));
    show(next);
  }

  /** The page shows at once where the step leads. The browser's history follows. */
  function stepBackTo(next: CatalogRouteState): void {
    const beneath = readBeneath();
    const place = beneath.map(describePlace).lastIndexOf(describePlace(getAddress(next)));
    if (place < 0) {
      replace(next);
      return;
    }
    show(next);
    stepBackInHistory(beneath.length - place);
  }

  function followHistory({ state }: PopStateEvent): void {
    // An entry that a dialog added shows only what lies beneath the dialog.
    if (toFields(state).quorviBackLayer === true) replace(getCatalogRouteStateAfterBack(readView()));
    else show(readView(), readDetails());
  }

  function push(shown: CatalogRouteState, address: string, shownDetails: EntryDetails): void {
    const marks = { details: shownDetails, [publicCatalogCheckoutHistoryKey]: shownDetails.checkout !== undefined };
    pushHistoryEntry({ ...describeEntry(shown, [...readBeneath(), readHere()]), ...marks }, address);
  }

  /**
   * Returns what closing the topmost layer shows. A product or form that was opened from the cart leads back to the
   * cart.
   */
  function findViewBeneath(): CatalogRouteState {
    if (details.checkout) return view;
    const here = readHere();
    const beneath = readBeneath().findLast((address) => address !== here);
    const opener = beneath && (view.productId || view.formOpen) ? readView(beneath) : undefined;
    return opener?.cartOpen ? opener : getCatalogRouteStateAfterBack(view);
  }

  return {
    getView: () => view,
    getDetails: () => details,
    /** The path of the shown page. The browser may be elsewhere for a moment, on the way to an entry. */
    getPath: () => path,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    /** Starts following the browser's history. Call it once there is a catalog to go back to. */
    start(): () => void {
      if (toFields(history.state).catalogId !== routeId) placeHomeBeneath();
      // After a reload, the buyer may press "back" before the page is drawn.
      else show(readView(), readDetails());
      window.addEventListener("popstate", followHistory);
      keepOverlayEntries();
      return () => window.removeEventListener("popstate", followHistory);
    },
    open(next: Partial<CatalogRouteState>, nextDetails: EntryDetails = {}): void {
      takeHistoryStep(() => {
        const shown = normalizeCatalogRouteState(next);
        const address = getAddress(shown);
        if (address !== readHere() || nextDetails.checkout) push(shown, address, nextDetails);
        show(shown, nextDetails);
      });
    },
    /** Goes to another page of the same store, or to a place on it. */
    follow(address: string): void {
      takeHistoryStep(() => {
        const shown = readView(address);
        if (address !== readHere()) push(shown, address, {});
        show(shown);
      });
    },
    /** Opens a product. The tap that closed a product may also reach its card beneath, and must not open it again. */
    openProduct(token: string, selection?: ProductSelection): void {
      if (isRecentlyClosedProduct(closed, {}, token)) return;
      const { categoriesOpen, categoryId } = view;
      const chosen = selection && { variantId: selection.variantId, addonIds: [...selection.addonIds] };
      this.open({ categoriesOpen, categoryId, productId: token }, { selection: chosen });
    },
    openCheckout(returnedSessionId = ""): void {
      this.open(view, { checkout: { returnedSessionId } });
    },
    /**
     * Notes the order that the open payment has made. The page shows it again after a reload or a return from a
     * gateway.
     */
    keepCheckout(returnedSessionId: string): void {
      const kept: EntryDetails = { checkout: { returnedSessionId } };
      if (details.checkout) replaceHistoryEntry({ ...toFields(history.state), details: kept });
    },
    /** Goes back to something that was open before. */
    returnTo(next: Partial<CatalogRouteState>): void {
      takeHistoryStep(() => stepBackTo(normalizeCatalogRouteState(next)));
    },
    /** Resolves when the browser has followed all steps. If the page were left earlier, they would stop halfway. */
    settle: () => new Promise<void>(takeHistoryStep),
    /** Closes the topmost layer. */
    closeLayer(): void {
      takeHistoryStep(() => stepBackTo(findViewBeneath()));
    },
    /** Does the same as the browser's back button. Returns false when nothing is open. */
    stepBack(): boolean {
      if (!hasOpenCatalogRouteState(view) && !details.checkout) return false;
      if (readBeneath().length > 0) history.back();
      else this.closeLayer();
      return true;
    },
  };

  function placeHomeBeneath(): void {
    const [shown, here] = [readView(), readHere()];
    const home = buildCatalogHomeUrl(here, routeId);
    const opened = readDetails();
    const isThere = !hasOpenCatalogRouteState(shown) && !opened.checkout && describePlace(home) === describePlace(here);
    // The address of a shared list also contains its filters, so it is kept.
    replaceHistoryEntry(describeEntry(normalizeCatalogRouteState({}), []), isThere ? here : home);
    if (hasOpenCatalogRouteState(shown)) push(shown, here, {});
    if (opened.checkout) push(shown, readHere(), opened);
  }
}

/** Returns the previous object when nothing has changed, so that closing a menu doesn't draw the page again. */
const keepSame = <Value extends object>(before: Value, next: Value): Value =>
  JSON.stringify(before) === JSON.stringify(next) ? before : next;

/** Identifies a place by its page and what is open there. Filters don't count: lists change them in the same entry. */
const describePlace = (address: string) => JSON.stringify([resolveAddress(address)?.pathname, readView(address)]);

const readView = (address?: string) => normalizeCatalogRouteState(readCatalogRouteState(address));

/** Gateways send buyers back to an address that names the payment session. */
function readDetails(): EntryDetails {
  const { details } = toFields(history.state);
  const returnedSessionId = new URLSearchParams(location.search).get("payment_session")?.trim();
  return returnedSessionId ? { checkout: { returnedSessionId } } : (toFields(details) as EntryDetails);
}

/** Returns the present address without the payment session, which is kept in the history entry. */
function readHere(): string {
  const { pathname, search, hash } = location;
  const query = new URLSearchParams(search);
  if (!query.has("payment_session")) return pathname + search + hash;
  query.delete("payment_session");
  const rest = query.toString();
  return pathname + (rest && `?${rest}`) + hash;
}

/**
 * Lists the addresses of the catalog's entries beneath the present one, the nearest last. A window over the page counts
 * as an entry with the page's address.
 */
function readBeneath(): string[] {
  const { state } = history;
  const beneath = isRecord(state) ? asArray(state.beneath).map(toText) : [];
  return [...beneath, ...Array.from({ length: countOverlayEntries(state) }, readHere)];
}

import { isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { resolveAddress } from "../../core/settings/catalogRoute";
import { stepBackInHistory, takeHistoryStep } from "../../ui/backLayer/historySteps";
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

/** What an entry holds that its address doesn't say. */
export interface EntryDetails {
  /** The payment is open, over whatever lies beneath. */
  checkout?: {
    /** The buyer comes back to this payment, from a gateway or after the page was loaded again. Empty for a new one. */
    returnedSessionId: string;
  };
  /** Of the product: as it lies in the cart. */
  selection?: ProductSelection;
}

/** Old entries fall out of the browser's history too. */
const MOST_REMEMBERED = 30;

/**
 * What a buyer has open in a catalog stands in the address:
 *
 *   a step forward        a new history entry
 *   a step back           the entry that shows what lies beneath; where there is none, this one shows it from now on
 *   a shared link         the catalog's home gets an entry beneath it, so that "back" leads there
 *   the payment           an entry of its own on the same address: nobody can send it in a chat
 *
 * So nobody ever has to press "back" twice for one step, and the last press leaves the catalog.
 */
export function createCatalogNavigation(routeId: string) {
  let view = readView();
  let details = readDetails();
  let closed: ClosedProduct | undefined;
  const listeners = new Set<() => void>();

  function show(next: CatalogRouteState, nextDetails: EntryDetails = {}): void {
    if (view.productId && view.productId !== next.productId) {
      closed = { productToken: view.productId, closedAt: Date.now() };
    }
    view = keepSame(view, next);
    details = keepSame(details, nextDetails);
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
    const place = beneath.map(describePlace).lastIndexOf(describePlace(getAddress(next)));
    if (place < 0) {
      replace(next);
      return;
    }
    show(next);
    stepBackInHistory(beneath.length - place);
  }

  function followHistory({ state }: PopStateEvent): void {
    // A dialog's own entry shows nothing that isn't beneath it.
    if (toFields(state).quorviBackLayer === true) replace(getCatalogRouteStateAfterBack(readView()));
    else show(readView(), readDetails());
  }

  function push(shown: CatalogRouteState, address: string, shownDetails: EntryDetails): void {
    const marks = { details: shownDetails, [publicCatalogCheckoutHistoryKey]: shownDetails.checkout !== undefined };
    history.pushState({ ...describeEntry(shown, [...readBeneath(), readHere()]), ...marks }, "", address);
  }

  /** Who opened a product or the form from the cart goes on with the cart. */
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
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    /** To be called once there is a catalog to go back to. */
    start(): () => void {
      if (toFields(history.state).catalogId !== routeId) placeHomeBeneath();
      // Who loads the page again may press "back" before it is drawn.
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
    /** To another page of the same store, or to a place on it. */
    follow(address: string): void {
      takeHistoryStep(() => {
        const shown = readView(address);
        if (address !== readHere()) push(shown, address, {});
        show(shown);
      });
    },
    /** The tap that closed a product may reach the card beneath: it must not open it again. */
    openProduct(token: string, selection?: ProductSelection): void {
      if (isRecentlyClosedProduct(closed, {}, token)) return;
      const { categoriesOpen, categoryId } = view;
      const chosen = selection && { variantId: selection.variantId, addonIds: [...selection.addonIds] };
      this.open({ categoriesOpen, categoryId, productId: token }, { selection: chosen });
    },
    openCheckout(returnedSessionId = ""): void {
      this.open(view, { checkout: { returnedSessionId } });
    },
    /** The open payment has made an order: loaded again, or left for a gateway and come back to, the page shows that one. */
    keepCheckout(returnedSessionId: string): void {
      const kept: EntryDetails = { checkout: { returnedSessionId } };
      if (details.checkout) history.replaceState({ ...toFields(history.state), details: kept }, "");
    },
    /** To something that lies before what is open. */
    returnTo(next: Partial<CatalogRouteState>): void {
      takeHistoryStep(() => stepBackTo(normalizeCatalogRouteState(next)));
    },
    /** Once the browser has followed all steps: a page that leaves before would stop it halfway. */
    settle: () => new Promise<void>(takeHistoryStep),
    /** Closes what is on top. */
    closeLayer(): void {
      takeHistoryStep(() => stepBackTo(findViewBeneath()));
    },
    /** The same as the browser's own button. False with nothing open. */
    stepBack(): boolean {
      if (!hasOpenCatalogRouteState(view) && !details.checkout) return false;
      if (readBeneath().length > 0) history.back();
      else this.closeLayer();
      return true;
    },
  };

  function placeHomeBeneath(): void {
    const home = buildCatalogHomeUrl(location.href, routeId);
    const [shown, here] = [readView(), readHere()];
    const opened = readDetails();
    const isThere = !hasOpenCatalogRouteState(shown) && !opened.checkout && describePlace(home) === describePlace(here);
    // The link of a list says how it is filtered.
    history.replaceState(describeEntry(normalizeCatalogRouteState({}), []), "", isThere ? here : home);
    if (hasOpenCatalogRouteState(shown)) push(shown, here, {});
    if (opened.checkout) push(shown, readHere(), opened);
  }
}

/** A menu that closes changes nothing of the page, which isn't drawn again then. */
const keepSame = <Value extends object>(before: Value, next: Value): Value =>
  JSON.stringify(before) === JSON.stringify(next) ? before : next;

/** By its page and what is open there: lists note in their address how they are filtered, and change it in place. */
const describePlace = (address: string) => JSON.stringify([resolveAddress(address)?.pathname, readView(address)]);

const readView = (address?: string) => normalizeCatalogRouteState(readCatalogRouteState(address));

/** Gateways send buyers back to an address that names their payment. */
function readDetails(): EntryDetails {
  const { details } = toFields(history.state);
  const returnedSessionId = new URLSearchParams(location.search).get("payment_session")?.trim();
  return returnedSessionId ? { checkout: { returnedSessionId } } : (toFields(details) as EntryDetails);
}

/** Without the payment, which the entry knows. */
function readHere(): string {
  const { pathname, search, hash } = location;
  const query = new URLSearchParams(search);
  if (!query.has("payment_session")) return pathname + search + hash;
  query.delete("payment_session");
  const rest = query.toString();
  return pathname + (rest && `?${rest}`) + hash;
}

/** The addresses of the catalog's entries beneath the present one, the nearest last. A window over the page has the page's. */
function readBeneath(): string[] {
  const { state } = history;
  const beneath = isRecord(state) ? asArray(state.beneath).map(toText) : [];
  return [...beneath, ...Array.from({ length: countOverlayEntries(state) }, readHere)];
}

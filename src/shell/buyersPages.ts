import { shareRunning } from "../core/runtime/shareRunning";

/**
 * Loads a page for a store's buyers: its catalog, its designed online store, or the form for their data. Each has its
 * own code, so that somebody who fills in a form on a slow line doesn't wait for the catalog's.
 */
export function loadBuyersPage(routeKind: string) {
  const hasOwnCode = routeKind === "customer-form" || routeKind === "premium-store";
  return loadPage(hasOwnCode ? routeKind : "catalog");
}

/** A page waits for its catalog, and Safari takes it for ready when it is imported again meanwhile. */
const loadPage = shareRunning((kind) => {
  if (kind === "customer-form") return import("../catalog/customerForm/PublicCustomerFormPage");
  return kind === "premium-store" ? import("./OnlineStorePage") : import("./BuyersPage");
});

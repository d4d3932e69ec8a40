/**
 * Loads a page for a store's buyers: its catalog, its designed online store, or the form for their data. Each has its
 * own code, so that somebody who fills in a form on a slow line doesn't wait for the catalog's.
 */
export function loadBuyersPage(routeKind: string) {
  if (routeKind === "customer-form") return import("../catalog/customerForm/PublicCustomerFormPage");
  return routeKind === "premium-store" ? import("./OnlineStorePage") : import("./BuyersPage");
}

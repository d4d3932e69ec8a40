/**
 * What a store's buyers open: its catalog, its designed online store, or the form for their data. Each comes by itself, since who
 * fills in a form on a slow line waits for no catalog.
 */
export function loadBuyersPage(routeKind: string) {
  if (routeKind === "customer-form") return import("../catalog/customerForm/PublicCustomerFormPage");
  return routeKind === "premium-store" ? import("./OnlineStorePage") : import("./BuyersPage");
}

/**
 * What a store's buyers open: its catalog, or the form for their data. Each comes by itself, since who fills in a form on a slow
 * line waits for no catalog.
 */
export const loadBuyersPage = (routeKind: string) =>
  routeKind === "customer-form" ? import("../catalog/customerForm/PublicCustomerFormPage") : import("./BuyersPage");

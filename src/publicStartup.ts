import "./core/startup/publicStartupScript";
import { beginPublicCatalog } from "./catalog/storefront/beginCatalog";

/**
 * The start-up script of the pages for a store's buyers. It stands alone, and so it is there long before the application's
 * modules: their page says what is loading, and the catalog is on its way.
 */
const routeKind = window.__quorviPublicStartupRouteKind;
if (routeKind && routeKind !== "customer-form") beginPublicCatalog();

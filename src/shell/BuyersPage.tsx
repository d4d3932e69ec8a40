/** A store's catalog, as a page of its own beside the shop's application. */
export { PublicCatalogPage as default } from "../catalog/storefront/PublicCatalogPage";

import { useMemo, useSyncExternalStore } from "react";
import type { CatalogNavigation } from "../../catalog/storefront/catalogNavigation";
import { buildPremiumPagePath, listPremiumFooterLinks, listPremiumHeaderLinks } from "../../store-design/navigation";
import { parsePremiumStoreRoute, resolvePremiumStorePage } from "../../store-design/storeRoute";
import type { Storefront } from "./describeStorefront";

/** Which of the store's pages the address names, and where its menus lead from there. */
export function useStorePlace(navigation: CatalogNavigation, storefront: Storefront) {
  const path = useSyncExternalStore(navigation.subscribe, () => location.pathname);
  return useMemo(() => describePlace(path, storefront), [path, storefront]);
}

function describePlace(path: string, { document, basePath: publishedPath }: Storefront) {
  const route = parsePremiumStoreRoute(path);
  // On the store's own host the first page has no path.
  const basePath = route.basePath || publishedPath;
  if (!document) {
    const links = {
      homeHref: "#premium-store-top",
      productsHref: "#premium-products",
      headerLinks: [],
      footerLinks: [],
    };
    return { basePath, page: null, pageId: "home", status: undefined, notFound: false, ...links };
  }
  const { page, pageId, status, notFound } = resolvePremiumStorePage(document, route.pageSlug);
  const headerLinks = listPremiumHeaderLinks(document, basePath);
  // Each column counts its links anew.
  const footerLinks = listPremiumFooterLinks(document, basePath).map((link) => ({
    ...link,
    id: `${link.columnId}-${link.id}`,
  }));
  return {
    basePath,
    page,
    pageId,
    status,
    notFound,
    homeHref: buildPremiumPagePath(document, "home", basePath),
    productsHref: buildPremiumPagePath(document, "products", basePath),
    headerLinks,
    footerLinks: footerLinks.length > 0 ? footerLinks : headerLinks,
  };
}

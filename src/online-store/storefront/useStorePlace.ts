import { useMemo, useSyncExternalStore } from "react";
import type { CatalogNavigation } from "../../catalog/storefront/catalogNavigation";
import type { PremiumBuilder } from "../../store-design/builderDocument";
import type { PremiumBuilderSection } from "../../store-design/builderSection";
import { listPremiumPublicPages } from "../../store-design/documentPages";
import {
  buildPremiumPagePath,
  listPremiumFooterLinks,
  listPremiumHeaderLinks,
  type PremiumShownLink,
} from "../../store-design/navigation";
import { parsePremiumStoreRoute, resolvePremiumStorePage } from "../../store-design/storeRoute";
import type { Storefront } from "./describeStorefront";
import { findPageWith, isPartOfType, listPageParts, type PagePart } from "./pageParts";
import { chooseWords } from "./sections/sectionWords";
import type { PageLink } from "./storefrontProps";
import { listPremiumStorePolicies } from "./viewData/storeContents";

/** Returns which of the store's pages the address names, and where the menus lead from there. */
export function useStorePlace(navigation: CatalogNavigation, storefront: Storefront, hasCatalogPolicies: boolean) {
  const path = useSyncExternalStore(navigation.subscribe, navigation.getPath);
  return useMemo(() => describePlace(path, storefront, hasCatalogPolicies), [path, storefront, hasCatalogPolicies]);
}

function describePlace(path: string, storefront: Storefront, hasCatalogPolicies: boolean) {
  const { document, basePath: publishedPath } = storefront;
  const route = parsePremiumStoreRoute(path);
  // Empty on the store's own host, where the first page has no path.
  const basePath = route.basePath || publishedPath;
  const menus = describeMenus(storefront, { basePath, path, hasCatalogPolicies });
  if (!document) return { basePath, page: null, pageId: "home", status: undefined, notFound: false, ...menus };
  const { page, pageId, status, notFound } = resolvePremiumStorePage(document, route.pageSlug);
  return { basePath, page, pageId, status, notFound, ...menus };
}

export type StoreMenus = ReturnType<typeof describeMenus>;

interface MenuPlace {
  basePath: string;
  /** The path of the open page. */
  path: string;
  hasCatalogPolicies: boolean;
}

/** Returns the links of the header and the footer. */
export function describeMenus(storefront: Storefront, { basePath, path, hasCatalogPolicies }: MenuPlace) {
  const { config, document } = storefront;
  const termsHref = findTerms(storefront, basePath, hasCatalogPolicies);
  if (!document) {
    const links: PageLink[] = [];
    const [homeHref, productsHref] = ["#premium-store-top", "#premium-products"];
    return { homeHref, productsHref, termsHref, headerLinks: links, footerLinks: links };
  }
  const headerLinks: PageLink[] = listPremiumHeaderLinks(document, basePath).map((link) => ({
    ...link,
    isCurrent: link.href === path,
  }));
  const footerLinks: PageLink[] = listOnce(listPremiumFooterLinks(document, basePath));
  return {
    homeHref: buildPremiumPagePath(document, "home", basePath),
    productsHref: findProducts(document, config, basePath),
    termsHref,
    headerLinks,
    footerLinks: footerLinks.length > 0 ? footerLinks : headerLinks,
  };
}

/** Returns the address of the products. The owner may have hidden the page with all of them. */
function findProducts(document: PremiumBuilder, config: Storefront["config"], basePath: string): string {
  const isShown = listPremiumPublicPages(document).some(({ id }) => id === "products");
  if (isShown) return buildPremiumPagePath(document, "products", basePath);
  const pageId = findPageWith(config, document, isPartOfType("catalog"), "home");
  return `${buildPremiumPagePath(document, pageId ?? "home", basePath)}#premium-products`;
}

/**
 * Returns the address of the store's terms, or an empty text when there are none. A section without contents doesn't
 * count, since it isn't drawn.
 */
function findTerms({ config, document }: Storefront, basePath: string, hasCatalogPolicies: boolean): string {
  const hasTerms = hasCatalogPolicies || listPremiumStorePolicies(config).length > 0;
  const saysThem = (part: PagePart) =>
    part === "policies"
      ? hasTerms
      : typeof part !== "string" && part.type === "policies" && (hasTerms || isHeaded(part));
  if (!document) return listPageParts(config, null, "home").some(saysThem) ? TERMS : "";
  const pageId = findPageWith(config, document, saysThem, "policies-page");
  return pageId ? buildPremiumPagePath(document, pageId, basePath) + TERMS : "";
}

const TERMS = "#premium-policies";

const isHeaded = ({ settings }: PremiumBuilderSection<"policies">) =>
  chooseWords("policies", settings, { eyebrow: "", title: "" }).areTyped;

/** Removes repetitions, since the links of all columns stand in one row. */
function listOnce(links: readonly PremiumShownLink[]): PremiumShownLink[] {
  const byWord = new Map(links.map((link) => [`${link.href} ${link.label}`, link]));
  return [...byWord.values()];
}

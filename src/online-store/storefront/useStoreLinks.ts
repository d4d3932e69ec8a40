import type { MouseEvent } from "react";
import type { CatalogNavigation } from "../../catalog/storefront/catalogNavigation";
import { isPlainClick } from "../../ui/controls/plainClick";
import { PAGE_START, useSectionInSight } from "./useSectionInSight";

/**
 * Opens links between the store's pages without reloading, so that the cart stays. `followLink` handles the page's
 * clicks, except those with a key held, which the browser handles as usual. `productsHref` is the address of the page
 * with the products, or of their place on this page.
 */
export function useStoreLinks(navigation: CatalogNavigation, basePath: string, productsHref: string) {
  const showSection = useSectionInSight();
  const followLink = (click: MouseEvent) => {
    const followed = readStoreLink(click, basePath);
    if (!followed) return;
    const isToProducts = followed.hash === PRODUCTS && followed.pathname === location.pathname;
    const address = isToProducts ? new URL(PRODUCTS, new URL(productsHref, location.href)) : followed;
    click.preventDefault();
    const isOtherPage = address.pathname !== location.pathname;
    navigation.follow(address.pathname + address.search + address.hash);
    if (isOtherPage || address.hash) showSection(address.hash || PAGE_START);
  };
  return { followLink, showSection };
}

/** Covers and buttons link to this anchor on every page, even on one without products. */
const PRODUCTS = "#premium-products";

function readStoreLink({ target, defaultPrevented, ...click }: MouseEvent, basePath: string): URL | undefined {
  const link = target instanceof Element ? target.closest("a") : null;
  const isPlain = click.button === 0 && isPlainClick(click);
  if (!link?.href || defaultPrevented || !isPlain || link.target === "_blank" || link.download) return undefined;
  const address = new URL(link.href);
  const isHere = address.pathname === location.pathname;
  const isInside = address.pathname === basePath || address.pathname.startsWith(`${basePath}/`);
  return address.origin === location.origin && (isHere || (basePath && isInside)) ? address : undefined;
}

import { type MouseEvent, useEffect, useRef } from "react";
import type { CatalogNavigation } from "../../catalog/storefront/catalogNavigation";
import { decodePathSegment } from "../../core/settings/storeAddresses";
import { isPlainClick } from "../../ui/controls/plainClick";

/**
 * Links from one page of the store to another don't load the page anew: whatever the buyer has in the cart stays. Gives what
 * the page does with its clicks. With a key held, the browser does with a link what it does with any other.
 * `productsHref` is the page that has the products, or their place on this one.
 */
export function useStoreLinks(navigation: CatalogNavigation, basePath: string, productsHref: string) {
  const anchor = useRef(location.hash);
  // After each drawing: a link may lead to a section that its page has yet to draw.
  useEffect(() => {
    if (anchor.current && showAnchor(anchor.current)) anchor.current = "";
  });
  return (click: MouseEvent) => {
    const followed = readStoreLink(click, basePath);
    if (!followed) return;
    const isToProducts = followed.hash === PRODUCTS && followed.pathname === location.pathname;
    const address = isToProducts ? new URL(PRODUCTS, new URL(productsHref, location.href)) : followed;
    click.preventDefault();
    const isOtherPage = address.pathname !== location.pathname;
    navigation.follow(address.pathname + address.search + address.hash);
    if (address.hash && (isOtherPage || !showAnchor(address.hash))) anchor.current = address.hash;
    if (isOtherPage) window.scrollTo({ top: 0, behavior: "instant" });
  };
}

/** Covers and buttons lead there on every page, also on one without products. */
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

function showAnchor(hash: string): boolean {
  const section = document.getElementById(decodePathSegment(hash.slice(1)));
  section?.scrollIntoView({ block: "start" });
  return section !== null;
}

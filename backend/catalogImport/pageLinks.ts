import type { WebPage } from "./readPage";

const PAGE_NUMBER = /([?&](?:page|pagina|pag|paged|p)=|\/(?:page|pagina)\/)(\d{1,5})(?=$|[/&])/i;

/**
 * Returns whether two addresses belong to the same site, with or without "www". Links to other sites aren't followed,
 * since a page could name thousands.
 */
export function isOnSameSite(address: string, other: string): boolean {
  const [site, otherSite] = [address, other].map((url) => new URL(url).host.replace(/^www\./, ""));
  return site === otherSite;
}

/** Returns the page that follows this one in a list. Empty after the last one. */
export function findNextPage({ url, links }: WebPage): string {
  const own = links.filter((link) => isOnSameSite(link.url, url));
  const named = own.find(({ isNext }) => isNext);
  if (named) return named.url;
  const next = Number(PAGE_NUMBER.exec(url)?.[2] ?? 1) + 1;
  const path = listPath(url);
  return own.find((link) => Number(PAGE_NUMBER.exec(link.url)?.[2]) === next && listPath(link.url) === path)?.url ?? "";
}

/** Returns the part of the address that all pages of a list share. */
const listPath = (url: string) => new URL(url.replace(PAGE_NUMBER, "")).pathname.replace(/\/$/, "");

/** How shops in Spanish and English name the pages of their products. */
const PRODUCT_PATH = /\/(productos?|products?|articulos?|item|platos?|p)\/[^/]+/i;

/** Finds the pages of products in a list that consists only of links. */
export function findProductPages({ url, links }: WebPage): string[] {
  const own = links.filter((link) => isOnSameSite(link.url, url)).map((link) => new URL(link.url));
  const products = own.filter(({ pathname }) => PRODUCT_PATH.test(pathname));
  // Compared by path, since some sites write the same link with "www" and without.
  const pages = new Map(products.map(({ origin, pathname }) => [pathname, origin + pathname]));
  pages.delete(new URL(url).pathname);
  return [...pages.values()];
}

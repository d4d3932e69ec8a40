import type { WebPage } from "./readPage";

const PAGE_NUMBER = /([?&](?:page|pagina|pag|paged|p)=|\/(?:page|pagina)\/)(\d{1,5})(?=$|[/&])/i;

/** With and without "www". A page has no others' pages read: it could name thousands. */
export function isOnSameSite(address: string, other: string): boolean {
  const [site, otherSite] = [address, other].map((url) => new URL(url).host.replace(/^www\./, ""));
  return site === otherSite;
}

/** The page of a list that follows this one; empty for the last. */
export function findNextPage({ url, links }: WebPage): string {
  const own = links.filter((link) => isOnSameSite(link.url, url));
  const named = own.find(({ isNext }) => isNext);
  if (named) return named.url;
  const next = Number(PAGE_NUMBER.exec(url)?.[2] ?? 1) + 1;
  const path = listPath(url);
  return own.find((link) => Number(PAGE_NUMBER.exec(link.url)?.[2]) === next && listPath(link.url) === path)?.url ?? "";
}

/** The same for all pages of a list. */
const listPath = (url: string) => new URL(url.replace(PAGE_NUMBER, "")).pathname.replace(/\/$/, "");

/** How shops in Spanish and English name the pages of their products. */
const PRODUCT_PATH = /\/(productos?|products?|articulos?|item|platos?|p)\/[^/]+/i;

/** For lists that are only made of links. */
export function findProductPages({ url, links }: WebPage): string[] {
  const own = links.filter((link) => isOnSameSite(link.url, url)).map((link) => new URL(link.url));
  const products = own.filter(({ pathname }) => PRODUCT_PATH.test(pathname));
  // By their paths: some sites write the same link with "www" and without.
  const pages = new Map(products.map(({ origin, pathname }) => [pathname, origin + pathname]));
  pages.delete(new URL(url).pathname);
  return [...pages.values()];
}

import { slugifyStoreName } from "../core/rules/codes";
import { toText } from "../core/rules/text";
import { getProductSlug } from "../core/settings/storeAddresses";

/** How products and categories are named in a catalog's address, and recognised when a buyer comes with one. */
export interface CatalogProductNames {
  id?: unknown;
  slug?: unknown;
  name?: unknown;
}

export interface CatalogCategoryNames extends CatalogProductNames {
  categoryId?: unknown;
  categoryName?: unknown;
}

export function getCatalogProductIdentity({ id, slug, name }: CatalogProductNames): string {
  return toText(id || slug || name);
}

export function getCatalogProductSlug(product: CatalogProductNames): string {
  return getProductSlug(product) || toText(product.id).trim();
}

export function getCatalogProductToken(product: CatalogProductNames): string {
  return (getCatalogProductSlug(product) || getCatalogProductIdentity(product)).trim();
}

export function getCategorySlug({ slug, name, categoryName, id, categoryId }: CatalogCategoryNames): string {
  const named = slug || name || categoryName;
  return named ? slugifyStoreName(named) : toText(id).trim() || toText(categoryId).trim();
}

export function matchesCatalogCategory(
  category: CatalogCategoryNames,
  token: unknown,
  fallbackId: unknown = "",
): boolean {
  const wanted = toText(token).trim();
  const [slug, name] = [category.slug, category.name].map((text) => toText(text).trim());
  const known = [toText(category.id || fallbackId).trim(), slug, name, ...slugifyAll([slug, name, toText(fallbackId)])];
  return wanted !== "" && [wanted, slugifyStoreName(wanted)].some((text) => known.includes(text));
}

/** An empty name's slug would be "tienda", and match a category of that name. */
function slugifyAll(texts: (string | undefined)[]): string[] {
  return texts.filter((text) => text?.trim()).map(slugifyStoreName);
}

/** What was just closed. The tap that closed it may reach the card beneath, and must not open it again. */
export interface ClosedProduct {
  productToken?: string;
  productIdentity?: string;
  categoryId?: string;
  closedAt?: number;
}

const productReopenGuardMs = 700;

export function isProductReopenGuardActive(closed: ClosedProduct | undefined, now = Date.now()): boolean {
  return Boolean(closed?.closedAt) && now - (closed?.closedAt ?? 0) <= productReopenGuardMs;
}

export function isRecentlyClosedProduct(
  closed: ClosedProduct | undefined,
  product: CatalogProductNames,
  token = "",
  now = Date.now(),
): boolean {
  if (!closed || !isProductReopenGuardActive(closed, now)) return false;
  const closedNames = withSlugs([closed.productToken, closed.productIdentity]);
  const names = withSlugs([token || getCatalogProductToken(product), getCatalogProductIdentity(product)]);
  return names.some((name) => closedNames.includes(name));
}

function withSlugs(texts: (string | undefined)[]): string[] {
  return [...texts.filter((text) => text !== undefined && text !== ""), ...slugifyAll(texts)].map(toText);
}

import { slugifyStoreName } from "../core/rules/codes";
import { toText } from "../core/rules/text";
import { getProductSlug, normalizeStoreSlug } from "../core/settings/storeAddresses";

/** The fields by which products and categories are named in a catalog's address, and found again. */
interface CatalogProductNames {
  id?: unknown;
  slug?: unknown;
  name?: unknown;
}

interface CatalogCategoryNames extends CatalogProductNames {
  categoryId?: unknown;
  categoryName?: unknown;
}

export function getCatalogProductIdentity({ id, slug, name }: CatalogProductNames): string {
  return toText(id || slug || name);
}

function getCatalogProductSlug(product: CatalogProductNames): string {
  return getProductSlug(product) || toText(product.id).trim();
}

function getCatalogProductToken(product: CatalogProductNames): string {
  return (getCatalogProductSlug(product) || getCatalogProductIdentity(product)).trim();
}

/** Finds the products of a catalog by their names in addresses. */
interface CatalogProductIndex<Product> {
  /** Returns the product's slug, or its id if several products have the same slug. */
  getToken: (product: Product) => string;
  find: (token: string) => Product | undefined;
}

/**
 * Indexes the products of a catalog. Two products can have the same name, and a buyer who taps the second must not get
 * the first.
 */
export function indexCatalogProducts<Product extends CatalogProductNames>(
  products: readonly Product[],
): CatalogProductIndex<Product> {
  const byId = new Map<string, Product>();
  const bySlug = new Map<string, Product>();
  const sharedSlugs = new Set<string>();
  for (const product of products) {
    const slug = toAddressWord(product.slug || product.name);
    const known = bySlug.get(slug);
    if (known) sharedSlugs.add(slug);
    // A renamed product keeps its slug, until another one has that name.
    if (!known || (toAddressWord(known.name) !== slug && toAddressWord(product.name) === slug))
      bySlug.set(slug, product);
    byId.set(toAddressWord(product.id), product);
  }
  return {
    getToken(product) {
      const slug = toAddressWord(product.slug || product.name);
      // If the slug is another product's id, the address would open that one.
      const isOwn = slug !== "" && !sharedSlugs.has(slug) && (byId.get(slug) ?? product).id === product.id;
      return isOwn ? slug : toText(product.id).trim() || slug;
    },
    find(token) {
      const word = toAddressWord(token);
      if (!word) return undefined;
      return (
        products.find(({ id }) => id !== undefined && id === token) ??
        byId.get(word) ??
        bySlug.get(word) ??
        // Older links contain the name, from before the product had a slug of its own.
        products.find(({ name }) => toAddressWord(name) === word)
      );
    },
  };
}

/**
 * Converts a text to the form for addresses: short, and without a dash at the end where it was cut. Most texts already
 * have this form.
 */
function toAddressWord(text: unknown): string {
  const word = toText(text).trim();
  if (word.length <= 50 && /^[a-z\d]+(-[a-z\d]+)*$/.test(word)) return word;
  return word && normalizeStoreSlug(word);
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

/** Skips empty texts. Their slug would be "tienda", which would match a category with that name. */
function slugifyAll(texts: (string | undefined)[]): string[] {
  return texts.filter((text) => text?.trim()).map(slugifyStoreName);
}

/**
 * The product that was just closed. The tap that closed it may also reach the card beneath, and must not open it again.
 */
export interface ClosedProduct {
  productToken?: string;
  productIdentity?: string;
  categoryId?: string;
  closedAt?: number;
}

const productReopenGuardMs = 700;

function isProductReopenGuardActive(closed: ClosedProduct | undefined, now = Date.now()): boolean {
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

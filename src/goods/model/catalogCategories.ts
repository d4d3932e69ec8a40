import { type Fields, isRecord, readPosition } from "../../core/rules/cloudValues";
import { drawRandomCharacters, slugifyStoreName } from "../../core/rules/codes";
import { toAmount } from "../../core/rules/recordAmounts";
import { normalizeSearchText } from "../../core/rules/search";
import { asArray, firstText, sanitizePlainText, toText } from "../../core/rules/text";

/** What a store sorts its products into. The list stands on the store's record. */
export interface CatalogCategory {
  id: string;
  name: string;
  slug: string;
  description: string;
  imageUrl: string;
  /** The file of a cover that was sent to the cloud. */
  imageAsset?: Fields;
  order: number;
  active: boolean;
  visibleInCatalog: boolean;
  color: string;
  createdAt: string;
  updatedAt: string;
}

/** Older records and imports name a product's category under other fields, or only by its name. */
interface CategorizedProduct {
  categoryId?: string;
  categoryName?: string;
  category?: string;
  categories?: readonly string[];
}

/** Each category once, in the store's order. Takes whatever the store's record holds. */
export function normalizeCatalogCategories(stored: unknown): CatalogCategory[] {
  const taken = new Map<string, string>();
  return asArray(stored)
    .map(normalizeCatalogCategory)
    .flatMap((category): CatalogCategory[] => {
      const slug = findOwnSlug(category, taken);
      if (slug) taken.set(normalizeSearchText(slug), normalizeSearchText(category.name));
      return slug ? [{ ...category, slug }] : [];
    })
    .sort((a, b) => a.order - b.order || a.name.localeCompare(b.name));
}

/**
 * A renamed category keeps its slug, which another one with that name, or one that a colleague has added at the same time,
 * may have too. Returns an empty text for a category that is there already. `taken` has the names by their slugs.
 */
function findOwnSlug({ id, name, slug }: CatalogCategory, taken: ReadonlyMap<string, string>): string {
  if (taken.get(normalizeSearchText(slug)) === normalizeSearchText(name)) return "";
  return (
    [slug, slugifyCategoryName(name), slugifyCategoryName(id)].find((text) => !taken.has(normalizeSearchText(text))) ??
    ""
  );
}

function normalizeCatalogCategory(stored: unknown, position: number): CatalogCategory {
  const fields = isRecord(stored) ? stored : { name: stored };
  const name = sanitizePlainText(firstText(fields.name, fields.label, `Categoria ${position + 1}`), 80);
  const slug = slugifyCategoryName(firstText(fields.slug, name));
  const id = sanitizePlainText(fields.id, 100) || slug;
  return {
    id,
    name,
    slug,
    description: sanitizePlainText(fields.description, 160),
    imageUrl: readImageSource(firstText(fields.imageUrl, fields.coverImage, fields.image)),
    ...(isRecord(fields.imageAsset) && { imageAsset: readCoverAsset(fields.imageAsset, id) }),
    order: readPosition(fields.order, position),
    active: fields.active !== false,
    visibleInCatalog: fields.visibleInCatalog !== false,
    color: sanitizePlainText(fields.color, 24),
    createdAt: sanitizePlainText(fields.createdAt, 40),
    updatedAt: sanitizePlainText(fields.updatedAt, 40),
  };
}

function readCoverAsset(stored: Fields, categoryId: string): Fields {
  return {
    path: sanitizePlainText(stored.path, 260),
    url: readImageSource(toText(stored.url)),
    contentType: sanitizePlainText(stored.contentType, 40) || "image/webp",
    size: toAmount(stored.size),
    kind: sanitizePlainText(stored.kind, 40) || "category",
    ownerId: sanitizePlainText(stored.ownerId, 100) || categoryId,
    visibility: stored.visibility === "verification" ? "verification" : "public",
    uploadedAt: sanitizePlainText(stored.uploadedAt, 40),
  };
}

/** Public pages show it: nothing but a picture or a page's address may stand there. */
function readImageSource(source: string): string {
  return /^(https?:\/\/|data:image\/(png|jpe?g|webp|gif);base64,)/i.test(source) ? source : "";
}

export function slugifyCategoryName(name: string): string {
  return slugifyStoreName(name || "categoria");
}

/** Empty for a product without one, or whose category is gone. */
export function resolveProductCategoryId(product: CategorizedProduct, categories: unknown): string {
  return createCategoryResolver(normalizeCatalogCategories(categories))(product);
}

/** The same for many products: the categories are read once. */
export function createCategoryResolver(
  categories: readonly Pick<CatalogCategory, "id" | "name" | "slug">[],
): (product: CategorizedProduct) => string {
  const ids = new Set(categories.map(({ id }) => id));
  const idByText = new Map<string, string>();
  for (const { id, name, slug } of categories) {
    const texts = [name, slug, id].map(normalizeSearchText);
    for (const text of texts) if (text && !idByText.has(text)) idByText.set(text, id);
  }
  return ({ categoryId, categoryName, category, categories: names }) => {
    const id = toText(categoryId).trim();
    if (ids.has(id)) return id;
    return idByText.get(normalizeSearchText(categoryName || category || names?.[0])) ?? "";
  };
}

export function getCategoryNameById(id: string, categories: unknown): string {
  return normalizeCatalogCategories(categories).find((category) => category.id === id)?.name ?? "";
}

/** The categories that buyers see. */
export function getVisibleCatalogCategories(categories: unknown): CatalogCategory[] {
  return normalizeCatalogCategories(categories).filter(({ active, visibleInCatalog }) => active && visibleInCatalog);
}

export function createCatalogCategory(givenName: string): CatalogCategory {
  const now = new Date().toISOString();
  const name = sanitizePlainText(givenName, 80) || "Nueva categoria";
  const id = `${slugifyCategoryName(name)}-${drawRandomCharacters(5)}`;
  return normalizeCatalogCategory({ id, name, order: 0, createdAt: now, updatedAt: now }, 0);
}

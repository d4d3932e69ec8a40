import { normalizeSearchText } from "../../../core/rules/search";
import type { CatalogCategory } from "../../../goods/model/catalogCategories";
import { listProductMediaUrls } from "../../../goods/model/productPhotos";
import type { InventoryProduct } from "../../../goods/model/productRecord";

/** A product that may name several categories, as in older records and imports. */
type CategorizedProduct = InventoryProduct & { categories?: readonly string[] };

interface PlacedPhoto {
  /** The place of its product in the inventory. */
  place: number;
  photo: string;
}

/**
 * The first photos of each category. The key is the name that products use for it, as `normalizeSearchText` writes it.
 */
type CategoryPhotos = ReadonlyMap<string, readonly PlacedPhoto[]>;

/** The number of photos that make up one cover. */
const PHOTOS_PER_COVER = 4;

/**
 * Groups the photos by category. It goes through the whole inventory, so call it only once, and not for each letter of
 * a new name.
 */
export function groupPhotosByCategory(inventory: readonly CategorizedProduct[]): CategoryPhotos {
  const groups = new Map<string, PlacedPhoto[]>();
  for (const [place, product] of inventory.entries()) {
    const { categoryId, categoryName, category, categories = [] } = product;
    for (const name of new Set([categoryId, categoryName, category, ...categories])) {
      if (!name) continue;
      const photos = groups.get(name) ?? [];
      groups.set(name, photos);
      if (photos.length === PHOTOS_PER_COVER) continue;
      const [photo = ""] = listProductMediaUrls(product);
      if (photo && !photos.some((known) => known.photo === photo)) photos.push({ place, photo });
    }
  }
  return mergeSpellings(groups);
}

/** Joins different spellings, such as "Café" and "cafe". */
function mergeSpellings(groups: CategoryPhotos): CategoryPhotos {
  const merged = new Map<string, PlacedPhoto[]>();
  for (const [spelling, photos] of groups) {
    const name = normalizeSearchText(spelling);
    merged.set(name, [...(merged.get(name) ?? []), ...photos]);
  }
  return merged;
}

/** Returns the photos for a category's cover while none was chosen. */
export function collectCategoryCoverImages(photos: CategoryPhotos, { id, slug, name }: CatalogCategory): string[] {
  const names = new Set([id, slug, name].map(normalizeSearchText).filter(Boolean));
  const own = [...names].flatMap((known) => photos.get(known) ?? []);
  const inOrder = own.sort((a, b) => a.place - b.place).map(({ photo }) => photo);
  return [...new Set(inOrder)].slice(0, PHOTOS_PER_COVER);
}

import { normalizeSearchText } from "../../../core/rules/search";
import type { CatalogCategory } from "../../../goods/model/catalogCategories";
import { listProductMediaUrls } from "../../../goods/model/productPhotos";
import type { InventoryProduct } from "../../../goods/model/productRecord";

/** Older records and imports name several. */
type CategorizedProduct = InventoryProduct & { categories?: readonly string[] };

interface PlacedPhoto {
  /** Its product's, in the inventory. */
  place: number;
  photo: string;
}

/** By what products call their category, as `normalizeSearchText` writes it: the first photos of each. */
type CategoryPhotos = ReadonlyMap<string, readonly PlacedPhoto[]>;

/** So many different photos fit into one cover. */
const PHOTOS_PER_COVER = 4;

/** Goes through the whole inventory: once, and not for each letter of a category's new name. */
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

/** "Café" and "cafe" are one category. */
function mergeSpellings(groups: CategoryPhotos): CategoryPhotos {
  const merged = new Map<string, PlacedPhoto[]>();
  for (const [spelling, photos] of groups) {
    const name = normalizeSearchText(spelling);
    merged.set(name, [...(merged.get(name) ?? []), ...photos]);
  }
  return merged;
}

/** What a category shows as long as nobody has chosen a cover for it. */
export function collectCategoryCoverImages(photos: CategoryPhotos, { id, slug, name }: CatalogCategory): string[] {
  const names = new Set([id, slug, name].map(normalizeSearchText).filter(Boolean));
  const own = [...names].flatMap((known) => photos.get(known) ?? []);
  const inOrder = own.sort((a, b) => a.place - b.place).map(({ photo }) => photo);
  return [...new Set(inOrder)].slice(0, PHOTOS_PER_COVER);
}

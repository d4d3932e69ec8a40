import { normalizeSearchText } from "../../../core/rules/search";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import { type CatalogCategory, getVisibleCatalogCategories } from "../../../goods/model/catalogCategories";
import { getItemThumbnailUrl } from "../../../goods/model/productImages";
import type { SnapshotCategory } from "../../snapshot/snapshotRecord";
import type { StorefrontProduct } from "../storefrontProps";

/** Values that are used in addresses in place of a category's id. */
export const ALL_PRODUCTS = "todos";
export const UNCATEGORIZED = "__uncategorized__";

export interface CategoryCardContent {
  id: string;
  name: string;
  description?: string;
  imageUrl?: string;
  /** The photos of its products, for a category without a cover. */
  collageImages?: readonly string[];
  productCount: number;
}

export interface CategoryCards {
  /** The card "Todos", and one for each category with products. Empty in a store without categories. */
  cards: readonly CategoryCardContent[];
  uncategorizedCount: number;
}

/** The number of photos that make up a cover. */
const PHOTOS_PER_COVER = 4;

/** Lists the categories that the store created, without "Todos", which we add ourselves. */
export function listOwnCategories(categories: readonly SnapshotCategory[]): CatalogCategory[] {
  return getVisibleCatalogCategories(categories).filter(
    (category) => ![category.id, category.name].some((text) => text.trim().toLowerCase() === ALL_PRODUCTS),
  );
}

type NamedCategory = Pick<CatalogCategory, "id"> & Partial<Pick<CatalogCategory, "slug" | "name">>;

const listKeys = (names: readonly (string | undefined)[]) => names.map(normalizeSearchText).filter(Boolean);
const listCategoryKeys = ({ id, slug, name }: NamedCategory) => listKeys([id, slug, name]);
/** Lists what identifies a product's category. Older catalogs have only its name, and no id. */
const listProductKeys = rememberPerRecord(({ categoryId, categoryName }: StorefrontProduct) =>
  listKeys([categoryId, categoryName]),
);

const isUncategorized = ({ categoryId = "" }: StorefrontProduct) => !categoryId.trim();

/**
 * Returns the products of a category. `selectedId` comes from the page's address. A category that no longer exists has
 * no products.
 */
export function filterByCategory(
  products: readonly StorefrontProduct[],
  selectedId: string,
  categories: readonly NamedCategory[],
): readonly StorefrontProduct[] {
  if (!selectedId || selectedId === ALL_PRODUCTS) return products;
  if (selectedId === UNCATEGORIZED) return products.filter(isUncategorized);
  const keys = listCategoryKeys(categories.find(({ id }) => id === selectedId) ?? { id: selectedId });
  return products.filter((product) => listProductKeys(product).some((key) => keys.includes(key)));
}

interface Tally {
  productCount: number;
  images: Set<string>;
}

/**
 * Makes the cards of the categories. It goes through all products, so call it only once, and not for each letter of a
 * search.
 */
export function buildCategoryCards(
  products: readonly StorefrontProduct[],
  categories: readonly CatalogCategory[],
  restaurantMode = false,
): CategoryCards {
  const uncategorizedCount = products.filter(isUncategorized).length;
  if (categories.length === 0 || products.length === 0) return { cards: [], uncategorizedCount };
  const all = createTally();
  const tallies = categories.map((category) => ({ category, ...createTally() }));
  const byKey = new Map<string, Tally[]>();
  for (const tally of tallies) {
    for (const key of new Set(listCategoryKeys(tally.category))) byKey.set(key, [...(byKey.get(key) ?? []), tally]);
  }
  for (const product of products) {
    countProduct(product, new Set([all, ...listProductKeys(product).flatMap((key) => byKey.get(key) ?? [])]));
  }
  const cards = tallies
    .filter(({ productCount }) => productCount > 0)
    .map(({ category: { id, name, description, imageUrl }, productCount, images }) => ({
      id,
      name,
      description,
      imageUrl,
      productCount,
      collageImages: [...images],
    }));
  const { productCount, images } = all;
  return {
    cards: [
      {
        id: ALL_PRODUCTS,
        name: "Todos",
        description: restaurantMode ? "Todos los platos y bebidas disponibles" : "Todos los productos disponibles",
        collageImages: [...images],
        productCount,
      },
      ...cards,
    ],
    uncategorizedCount,
  };
}

const createTally = (): Tally => ({ productCount: 0, images: new Set() });

function countProduct(product: StorefrontProduct, tallies: ReadonlySet<Tally>): void {
  const open = [...tallies].filter(({ images }) => images.size < PHOTOS_PER_COVER);
  const image = open.length > 0 && getItemThumbnailUrl(product);
  if (image) for (const { images } of open) images.add(image);
  for (const tally of tallies) tally.productCount++;
}

import { isCatalogItemSoldOut } from "../../../catalog/storefront/products/productState";
import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import { canSellWithoutStock } from "../../../core/rules/productCodes";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import { type CatalogCategory, getVisibleCatalogCategories } from "../../../goods/model/catalogCategories";
import { getItemThumbnailUrl } from "../../../goods/model/productImages";
import { toPremiumId } from "../../../store-design/documentText";
import type { PremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import { sortProductCollection } from "../../productCollection/arrangeCollection";
import { listProductTags } from "../../productCollection/collectionProducts";

/** A short label on a product's card. */
export interface PremiumProductBadge {
  id: "featured" | "new" | "sold-out" | "low-stock" | "made-to-order";
  label: string;
  tone: "dark" | "green" | "muted" | "amber" | "blue";
}

const FEW_UNITS = 5;

/** Stores mark a product as new or special with tags, such as "Etiquetas: nuevo, destacado". */
const hasTag = (product: StorefrontProduct, tags: readonly string[]) =>
  listProductTags(product).some(({ id }) => tags.includes(id));

const isFeatured = (product: StorefrontProduct) => hasTag(product, ["destacado", "destacada"]);

export const buildPremiumProductBadges = rememberPerRecord((product: StorefrontProduct): PremiumProductBadge[] => {
  const isSoldOut = isCatalogItemSoldOut(product);
  const isLow = !isSoldOut && !canSellWithoutStock(product) && product.stock <= FEW_UNITS;
  const badges: (PremiumProductBadge | false)[] = [
    isFeatured(product) && { id: "featured", label: "Destacado", tone: "dark" },
    hasTag(product, ["nuevo", "nueva"]) && { id: "new", label: "Nuevo", tone: "green" },
    isSoldOut && { id: "sold-out", label: "Agotado", tone: "muted" },
    isLow && { id: "low-stock", label: "Pocas unidades", tone: "amber" },
    product.madeToOrder && { id: "made-to-order", label: "Por encargo", tone: "blue" },
  ];
  return badges.filter((badge) => badge !== false);
});

/** Returns the chosen products in the owner's order. Those that the store no longer has are left out. */
function pickProducts(products: readonly StorefrontProduct[], references: readonly string[]): StorefrontProduct[] {
  if (references.length === 0) return [];
  const known = new Map<string, StorefrontProduct>();
  for (const product of products) {
    // The designs of online stores keep ids in a reduced alphabet, so both forms are compared.
    for (const key of [product.id, toPremiumId(product.id, ""), product.slug, product.name]) {
      if (key && !known.has(key)) known.set(key, product);
    }
  }
  return [...new Set(references)].flatMap((reference) => known.get(reference) ?? []);
}

/**
 * Returns the owner's choice, otherwise the products with the tag, otherwise the first ones, so that the shelf is never
 * empty.
 */
export function selectPremiumFeaturedProducts(
  products: readonly StorefrontProduct[],
  chosen: readonly string[],
): readonly StorefrontProduct[] {
  const picked = pickProducts(products, chosen);
  if (picked.length > 0) return picked;
  const tagged = products.filter(isFeatured);
  return tagged.length > 0 ? tagged : products;
}

type ProductSource = Pick<PremiumSectionSettings<"catalog">, "source" | "categoryId" | "productIds">;

/** Returns the products of a section, before buyers filter them. */
export function selectPremiumCollectionProducts(
  products: readonly StorefrontProduct[],
  { source, categoryId, productIds }: ProductSource,
  featuredProductIds: readonly string[],
): readonly StorefrontProduct[] {
  switch (source) {
    case "featured":
      return selectPremiumFeaturedProducts(products, featuredProductIds);
    case "category": {
      const wanted = categoryId.trim();
      return wanted
        ? products.filter((product) => product.categoryId === wanted || product.categoryName === wanted)
        : products;
    }
    case "manual":
      return pickProducts(products, productIds);
    case "recent":
      return sortProductCollection(products, "newest");
    default:
      return products;
  }
}

export interface StoreCategory extends CatalogCategory {
  productCount: number;
}

/** Lists the categories that have products. One without a picture shows that of its first product with one. */
export function listPremiumStoreCategories(
  products: readonly StorefrontProduct[],
  categories: unknown,
): StoreCategory[] {
  const counts = new Map<string, number>();
  const photos = new Map<string, string>();
  for (const product of products) {
    const { categoryId } = product;
    if (!categoryId) continue;
    counts.set(categoryId, (counts.get(categoryId) ?? 0) + 1);
    if (!photos.get(categoryId)) photos.set(categoryId, getItemThumbnailUrl(product));
  }
  return getVisibleCatalogCategories(categories)
    .map((category) => ({
      ...category,
      imageUrl: category.imageUrl || (photos.get(category.id) ?? ""),
      productCount: counts.get(category.id) ?? 0,
    }))
    .filter(({ productCount }) => productCount > 0);
}

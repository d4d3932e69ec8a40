import { toFields } from "../../core/rules/cloudValues";
import { slugifyStoreName } from "../../core/rules/codes";
import { toAmount } from "../../core/rules/recordAmounts";
import { sanitizeRichTextHtml } from "../../core/rules/richText/sanitizeRichText";
import { sanitizeRemoteUrl } from "../../core/rules/safeAddresses";
import { asArray, firstText, sanitizePlainText, toText } from "../../core/rules/text";
import { getAddonKey, getAddonPrice } from "../../goods/model/productAddons";
import { isProductHiddenInChannel } from "../../goods/model/productChannelVisibility";
import { getThumbnailUrl } from "../../goods/model/productPhotos";
import type {
  InventoryMediaRef,
  InventoryProduct,
  ProductAddon,
  ProductVariant,
} from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { getProductAttributes, getProductSubcategory } from "../publicProducts";
import { mapRestaurantMenu } from "./restaurantMenu";
import { addSaleUnit } from "./saleUnit";
import type { SnapshotAddon, SnapshotCategory, SnapshotProduct, SnapshotVariant } from "./snapshotRecord";
import { compactRecord, firstSet } from "./snapshotValues";

/** A product as the inventory holds it, or an earlier catalog. */
export interface CatalogProduct extends InventoryProduct {
  slug?: string;
  imageUrl?: string;
  imageUrls?: string[];
  thumbnail?: string;
  thumbUrl?: string;
  thumbnailUrl?: string;
  imageThumb?: string;
  catalogOriginalImages?: unknown;
  descriptionHtml?: string;
  categories?: string[];
}

export type CategoryFinder = (product: CatalogProduct) => Pick<SnapshotCategory, "id" | "name"> | undefined;

/** What a product's record takes from the catalog in which it stands. */
export interface CatalogTraits {
  findCategory: CategoryFinder;
  /** There buyers can have the newest first. */
  hasOnlineStore?: boolean;
}

/** By which the catalog's addresses name it. */
export const getPublishedSlug = ({ slug, name, id }: CatalogProduct) => slugifyStoreName(firstSet(slug, name, id));

/**
 * What buyers read of a product, with its place among the best-selling ones. Each field is copied by its name: costs, codes
 * and suppliers stay in the shop.
 */
export function mapSnapshotProduct(
  product: CatalogProduct,
  { findCategory, hasOnlineStore }: CatalogTraits,
  metaCatalogRank?: number,
): SnapshotProduct {
  const id = sanitizePlainText(product.id || slugifyStoreName(product.name), 160);
  const images = listProductImages(product);
  const isMadeToOrder = Boolean(product.madeToOrder);
  return compactRecord<SnapshotProduct>({
    id,
    slug: getPublishedSlug(product),
    name: sanitizePlainText(product.name, 180) || "Producto",
    price: toAmount(product.price),
    thumbnail: getSnapshotThumbnail(product, images),
    images,
    catalogOriginalImages: readOriginalImages(product.catalogOriginalImages),
    descriptionHtml: sanitizeRichTextHtml(product.descriptionHtml || product.description),
    ...readTaxonomy(product, findCategory(product)),
    attributes: addSaleUnit(product, getProductAttributes(product)).map((attribute) => ({
      id: sanitizePlainText(attribute.id, 80),
      name: attribute.name,
      value: attribute.value,
    })),
    orderInCategory: Number.isFinite(product.orderInCategory) ? product.orderInCategory : undefined,
    variants: getSelectableVariants(product).map(mapSnapshotVariant),
    // What one without a fixed form is, and costs, is agreed at the till.
    addons: asArray(product.addons)
      .filter(({ type }) => type !== "custom")
      .map(mapSnapshotAddon)
      .filter(({ id, name }) => id || name),
    allowMultipleAddons: product.allowMultipleAddons === true,
    wholesaleEnabled: product.wholesaleEnabled === true,
    wholesalePrice: toAmount(product.wholesalePrice),
    madeToOrder: isMadeToOrder || undefined,
    allowSaleWithoutStock: isMadeToOrder && product.allowSaleWithoutStock === false ? false : undefined,
    stock: toAmount(product.stock),
    published: product.published === false ? false : undefined,
    visibleInMetaCatalog: isProductHiddenInChannel(product, "whatsapp") ? false : undefined,
    metaCatalogRank,
    createdAt: hasOnlineStore ? readDay(product.createdAt) : undefined,
    visibleInGoogleMerchant: isProductHiddenInChannel(product, "google-merchant") ? false : undefined,
    restaurantSoldOut: product.restaurantSoldOut === true || undefined,
    restaurantMenu: product.restaurantMenu && mapRestaurantMenu(toFields(product.restaurantMenu)),
  });
}

/** As it is written there, so that every device reads the same one. */
const readDay = (moment: unknown) => /^\d{4}-\d\d-\d\d/.exec(toText(moment))?.[0];

function readTaxonomy(product: CatalogProduct, category: ReturnType<CategoryFinder>) {
  const { category: categoryText, categories } = product;
  const subcategory = category && getProductSubcategory(product);
  return {
    categoryId: category?.id,
    categoryName: sanitizePlainText(firstText(category?.name, product.categoryName, categoryText), 120),
    category: sanitizePlainText(categoryText, 120),
    categories: asArray(categories)
      .map((name) => sanitizePlainText(name, 120))
      .filter(Boolean),
    subcategoryId: sanitizePlainText(subcategory?.id, 100),
    subcategoryName: subcategory?.name,
  };
}

function mapSnapshotVariant(variant: ProductVariant & { hasOwnPrice?: boolean }): SnapshotVariant {
  return compactRecord<SnapshotVariant>({
    id: sanitizePlainText(getVariantKey(variant), 120),
    name: sanitizePlainText(variant.name, 160),
    hasOwnPrice: variant.hasDifferentCost === true || variant.hasOwnPrice === true || undefined,
    price: toAmount(variant.price),
    stock: toAmount(variant.stock),
    image: sanitizeRemoteUrl(variant.image),
    images: asArray(variant.images).map(sanitizeRemoteUrl).filter(Boolean),
  });
}

/** What an extra costs the store and what it earns stay there: buyers read their sum. */
function mapSnapshotAddon(addon: ProductAddon): SnapshotAddon {
  const images = listRemoteImages([addon.image, ...asArray(addon.images)]);
  return compactRecord<SnapshotAddon>({
    id: sanitizePlainText(getAddonKey(addon), 120),
    name: sanitizePlainText(addon.name, 180),
    price: toAmount(getAddonPrice(addon)),
    image: sanitizeRemoteUrl(addon.image) || images[0],
    images,
  });
}

/** Those that are on the net, each once. */
export function listRemoteImages(sources: readonly unknown[]): string[] {
  return [...new Set([...new Set(sources)].map(sanitizeRemoteUrl))].filter(Boolean);
}

export function readOriginalImages(stored: unknown): { imageUrl: string; originalUrl: string }[] {
  return asArray(stored)
    .map(toFields)
    .map(({ imageUrl, originalUrl }) => ({
      imageUrl: sanitizeRemoteUrl(imageUrl),
      originalUrl: sanitizeRemoteUrl(originalUrl),
    }))
    .filter(({ imageUrl, originalUrl }) => imageUrl && originalUrl);
}

function listOwnFiles({ inventoryMediaStorage }: CatalogProduct): InventoryMediaRef[] {
  const files = asArray(inventoryMediaStorage?.refs).filter(({ scope = "product" }) => scope === "product");
  return files.length > 1 ? files.sort((one, other) => (one.index || 0) - (other.index || 0)) : files;
}

/**
 * Those that the shop sees itself. Files stand in for a list that is missing, and never add to one: a photo that somebody has
 * taken away still has its file noted.
 */
export function listProductImages(product: CatalogProduct): string[] {
  const { image, imageUrl, images, imageUrls } = product;
  const listed = listRemoteImages([image || imageUrl, ...asArray(images), ...asArray(imageUrls)]);
  if (listed.length > 0 || images?.length === 0) return listed;
  return listRemoteImages(listOwnFiles(product).flatMap(({ url, downloadUrl }) => [url, downloadUrl]));
}

/** The small copy of the main photo; of a product whose photos are older than their files, the one that it names. */
function getSnapshotThumbnail(product: CatalogProduct, images: readonly string[]): string {
  const [mainImage = ""] = images;
  const files = listOwnFiles(product).filter((file) => isFileOf(file, images));
  const file = files.find((one) => isFileOf(one, [mainImage]));
  if (file) return sanitizeRemoteUrl(getThumbnailUrl(file));
  const { thumbnail, thumbUrl, thumbnailUrl, imageThumb } = product;
  return sanitizeRemoteUrl(firstText(thumbnail, thumbUrl, thumbnailUrl, imageThumb, ...files.map(getThumbnailUrl)));
}

const isFileOf = ({ url, downloadUrl }: InventoryMediaRef, images: readonly string[]) =>
  [url, downloadUrl].some((address) => address && images.includes(address));

import { toFields } from "../../core/rules/cloudValues";
import { slugifyStoreName } from "../../core/rules/codes";
import { toAmount } from "../../core/rules/recordAmounts";
import { sanitizeRichTextHtml } from "../../core/rules/richText/sanitizeRichText";
import { sanitizeRemoteUrl } from "../../core/rules/safeAddresses";
import { asArray, firstText, sanitizePlainText, toText } from "../../core/rules/text";
import type { PublishedPrices } from "../../goods/menu/menuAvailability";
import type { RestaurantMenuData } from "../../goods/menu/menuData";
import { readOwnPrice } from "../../goods/menu/sizePrices";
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
import { saysOwnAmounts } from "../../goods/model/variantAmount";
import { isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import { getCampaignCategory } from "../../pos/promotions/promotionLine";
import { getProductAttributes, getProductSubcategory } from "../publicProducts";
import { readDishMenu } from "./restaurantMenu";
import { addSaleUnit } from "./saleUnit";
import type { SnapshotAddon, SnapshotCategory, SnapshotProduct, SnapshotVariant } from "./snapshotRecord";
import { compactRecord, firstSet } from "./snapshotValues";

/** A product from the inventory, or from an earlier catalog. */
export interface CatalogProduct extends InventoryProduct {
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

/** What a published product takes from its catalog. */
export interface CatalogTraits {
  findCategory: CategoryFinder;
  /** True for online stores, where buyers can sort by the newest products. */
  hasOnlineStore?: boolean;
}

/** Returns the product's name in the catalog's addresses. */
export const getPublishedSlug = ({ slug, name, id }: CatalogProduct) => slugifyStoreName(firstSet(slug, name, id));

/**
 * Returns what buyers read about a product, with its place among the best-selling ones. Each field is copied by name,
 * so that costs, codes and suppliers never leave the shop.
 */
export function mapSnapshotProduct(
  product: CatalogProduct,
  { findCategory, hasOnlineStore }: CatalogTraits,
  metaCatalogRank?: number,
): SnapshotProduct {
  const id = sanitizePlainText(product.id || slugifyStoreName(product.name), 160);
  const images = listProductImages(product);
  const isMadeToOrder = Boolean(product.madeToOrder);
  const addons = listPublishedAddons(product);
  const menu = readDishMenu(product, addons);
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
    addons,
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
    restaurantMenu: menu && compactRecord<Partial<RestaurantMenuData>>(menu),
    // The compiler asks for every field of a published product, but for the marked photo, which comes later.
  } satisfies SnapshotProduct & Record<Exclude<keyof SnapshotProduct, "image">, unknown>);
}

/** Copies the day as it is written in the record, so that every device reads the same one. */
const readDay = (moment: unknown) => /^\d{4}-\d\d-\d\d/.exec(toText(moment))?.[0];

/** Written where campaigns know of no category, since an empty text isn't published. */
const NO_CATEGORY = "-";

function readTaxonomy(product: CatalogProduct, category: ReturnType<CategoryFinder>) {
  const { category: categoryText, categories } = product;
  const subcategory = category && getProductSubcategory(product);
  const published = {
    categoryId: category?.id,
    categoryName: sanitizePlainText(firstText(category?.name, product.categoryName, categoryText), 120),
    category: sanitizePlainText(categoryText, 120),
  };
  const campaignCategoryId = getCampaignCategory(product);
  const isSame = campaignCategoryId === getCampaignCategory(published);
  return {
    ...published,
    campaignCategoryId: isSame ? undefined : campaignCategoryId || NO_CATEGORY,
    categories: asArray(categories)
      .map((name) => sanitizePlainText(name, 120))
      .filter(Boolean),
    subcategoryId: sanitizePlainText(subcategory?.id, 100),
    subcategoryName: subcategory?.name,
  };
}

/**
 * Lists the add-ons that buyers are offered. Custom ones are left out, because their content and price are agreed at the
 * till. So are those of weighed goods that cost something: an add-on is charged once for each weighing, and buyers would
 * pay it for each gram.
 */
export const listPublishedAddons = (product: InventoryProduct): SnapshotAddon[] =>
  asArray(product.addons)
    .filter(({ type }) => type !== "custom")
    .map(mapSnapshotAddon)
    .filter(({ id, name }) => id || name)
    .filter(({ price }) => !price || !isWeightPricedProduct(product));

/** What a product, its sizes and its extras cost, as `mapSnapshotProduct` publishes it. */
export const listPublishedPrices = (product: InventoryProduct): PublishedPrices => ({
  price: toAmount(product.price),
  variants: getSelectableVariants(product).map((variant) => {
    const { id, price, hasOwnPrice } = mapSnapshotVariant(variant);
    return { id, price, hasOwnPrice };
  }),
  addons: asArray(product.addons).map((addon) => {
    const { id, price } = mapSnapshotAddon(addon);
    return { id, price };
  }),
});

function mapSnapshotVariant(variant: ProductVariant): SnapshotVariant {
  const price = readOwnPrice(variant);
  return compactRecord<SnapshotVariant>({
    id: sanitizePlainText(getVariantKey(variant), 120),
    name: sanitizePlainText(variant.name, 160),
    hasOwnPrice: (price !== undefined && saysOwnAmounts(variant)) || undefined,
    price: price ?? 0,
    stock: toAmount(variant.stock),
    image: sanitizeRemoteUrl(variant.image),
    images: asArray(variant.images).map(sanitizeRemoteUrl).filter(Boolean),
  });
}

/** Returns an add-on with its price. Its cost and profit, from which the price is calculated, stay in the shop. */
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

/** Lists the images that are online, each one once. */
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
 * Lists the photos that the shop itself sees. The file records are only used if there is no list of photos. They never
 * add to the list, because the file of a removed photo is still recorded.
 */
export function listProductImages(product: CatalogProduct): string[] {
  const { image, imageUrl, images, imageUrls } = product;
  const listed = listRemoteImages([image || imageUrl, ...asArray(images), ...asArray(imageUrls)]);
  if (listed.length > 0 || images?.length === 0) return listed;
  return listRemoteImages(listOwnFiles(product).flatMap(({ url, downloadUrl }) => [url, downloadUrl]));
}

/**
 * Returns the small copy of the main photo. If its file isn't recorded, as for older photos, it is the one that the
 * product names.
 */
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

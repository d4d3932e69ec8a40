import { parseNonNegative } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { PHOTO_LIMITS } from "../../goods/model/photoLimits";
import type { InventoryProduct, ProductAddon, ProductVariant, ShippingPackage } from "../../goods/model/productRecord";
import { collectItemImages, isUsableImageReference, listImageReferences } from "./importImages";
import type { CatalogImportAddon, CatalogImportReviewItem, CatalogImportVariant } from "./importResult";
import { collapseText, createImportId } from "./importText";
import { matchImportCategory } from "./matchCategory";

/** An amount in the form. An empty text is a field that was left open. */
type Amount = number | "";

/**
 * A product that was found elsewhere, with the fields of the form in which somebody completes and saves it. Nothing that an
 * import finds is saved without that.
 */
export interface CatalogImportProductDraft
  extends Omit<InventoryProduct, "id" | "price" | "cost" | keyof ShippingPackage> {
  price: Amount;
  cost: Amount;
  /**
   * The id of the store's category, if it has a similar one. Without an id, the name is that of a category that could
   * be created.
   */
  categoryId: string;
  categoryName: string;
  variants: ProductVariant[];
  addons: ProductAddon[];
  shippingPackageEnabled: boolean;
  shippingWeightKg: Amount;
  shippingLengthCm: Amount;
  shippingWidthCm: Amount;
  shippingHeightCm: Amount;
}

interface DraftedStore {
  categories: readonly { id: string; name: string }[];
  /** The store's currency, such as "COP". Prices in another currency stay empty, since a dollar isn't a peso. */
  currency: string;
}

export function buildCatalogImportProductDraft(
  item: CatalogImportReviewItem,
  { categories, currency }: DraftedStore,
): CatalogImportProductDraft {
  const productPrice = parseNonNegative(item.price);
  const isPriced = item.currency === currency;
  const images = collectItemImages(item, PHOTO_LIMITS.product);
  const category = matchImportCategory(item.category, categories);
  const addons = item.addons.filter(hasName).map((addon) => buildAddon(addon, isPriced));
  return {
    name: collapseText(item.name, 180),
    barcode: collapseText(item.barcode, 32),
    barcodes: [],
    internalQrEnabled: false,
    internalQrCode: "",
    price: isPriced ? productPrice : "",
    cost: "",
    stock: parseNonNegative(item.stock),
    image: images[0] ?? "",
    images,
    description: htmlToPlainText(item.description),
    categoryId: category?.id ?? "",
    categoryName: category?.name ?? collapseText(item.category, 120),
    primarySupplierId: "",
    supplierIds: [],
    supplierNameSnapshot: "",
    variants: item.variants.filter(hasName).map((variant) => buildVariant(variant, productPrice, isPriced)),
    addons,
    allowMultipleAddons: addons.length > 1,
    madeToOrder: false,
    allowSaleWithoutStock: true,
    madeToOrderChecklist: [],
    ...(item.shippingPackageEnabled === true ? readPackage(item) : noPackage),
    inventoryItemType: "product",
    componentItems: [],
    componentStockEnabled: false,
    componentGroupId: "",
    componentGroupIds: [],
    componentRequirements: [],
  };
}

const hasName = ({ name }: { name: string }) => collapseText(name, 100) !== "";

/**
 * Converts a variant. If it has a price of its own in another currency, it is marked as having one, and the price stays
 * empty until somebody types it.
 */
function buildVariant(variant: CatalogImportVariant, productPrice: number, isPriced: boolean): ProductVariant {
  const price = getVariantPrice(variant, productPrice);
  const hasDifferentCost = price !== productPrice;
  const images = listPictures(variant, PHOTO_LIMITS.variant);
  return {
    id: variant.id || createImportId("variant"),
    type: collapseText(variant.type, 80) || "Presentacion",
    name: collapseText(variant.name, 100),
    stock: parseNonNegative(variant.stock),
    internalQrEnabled: false,
    internalQrCode: "",
    hasDifferentCost,
    cost: hasDifferentCost ? 0 : "",
    price: hasDifferentCost && isPriced ? price : "",
    barcode: collapseText(variant.barcode || variant.sku, 80),
    barcodes: [],
    image: images[0] ?? "",
    images,
    componentRequirements: [],
    ...readPackage(variant),
  };
}

function getVariantPrice({ price, priceMode }: CatalogImportVariant, productPrice: number): number {
  const own = parseNonNegative(price);
  return priceMode === "adjustment" ? productPrice + own : own || productPrice;
}

function buildAddon(addon: CatalogImportAddon, isPriced: boolean): ProductAddon {
  const price = parseNonNegative(addon.price);
  const images = listPictures(addon, PHOTO_LIMITS.variant);
  return {
    id: addon.id || createImportId("addon"),
    name: collapseText(addon.name, 100),
    type: "fixed",
    cost: 0,
    capital: 0,
    ...(isPriced && { price, profit: price }),
    image: images[0] ?? "",
    images,
  };
}

function listPictures({ image, images }: CatalogImportVariant | CatalogImportAddon, limit: number): string[] {
  return (images?.length ? images : [image ?? ""]).filter(Boolean).slice(0, limit);
}

function readPackage(item: ShippingPackage) {
  return {
    shippingPackageEnabled: item.shippingPackageEnabled === true,
    shippingWeightKg: parseNonNegative(item.shippingWeightKg),
    shippingLengthCm: parseNonNegative(item.shippingLengthCm),
    shippingWidthCm: parseNonNegative(item.shippingWidthCm),
    shippingHeightCm: parseNonNegative(item.shippingHeightCm),
  };
}

const noPackage = {
  shippingPackageEnabled: false,
  shippingWeightKg: "",
  shippingLengthCm: "",
  shippingWidthCm: "",
  shippingHeightCm: "",
} as const;

/** Turns HTML into text with the lines that a page shows, and with at most one empty line between two others. */
export function htmlToPlainText(html: unknown, maxLength = 5_000): string {
  const lines = toText(html)
    .replace(/<br\s*\/?>|<\/(p|div|li|h[1-6])\s*>|\r\n?/gi, "\n")
    .replace(/<[^>]*>|&nbsp;|\u00a0/gi, " ")
    .split("\n")
    .map((line) => line.replace(/[ \t]+/g, " ").trim());
  return lines
    .filter((line, index) => line || lines[index - 1])
    .join("\n")
    .trim()
    .slice(0, maxLength);
}

/**
 * Replaces the addresses in an item by the pictures that could be copied. `resolved` has the item's own pictures, and
 * the map has a picture for every address. What couldn't be copied is left out.
 */
export function applyResolvedImages(
  item: CatalogImportReviewItem,
  resolved: readonly string[],
  resolvedByAddress: ReadonlyMap<string, string>,
): CatalogImportReviewItem {
  const replace = <Part extends CatalogImportVariant | CatalogImportAddon>(part: Part): Part => {
    const references = listImageReferences(part).map((address) => resolvedByAddress.get(address));
    const images = references.filter(isUsableImageReference);
    return { ...part, images, image: images[0] ?? "" };
  };
  const images = [...new Set(resolved.filter(isUsableImageReference))];
  return {
    ...item,
    images,
    image: images[0] ?? "",
    variants: item.variants.map(replace),
    addons: item.addons.map(replace),
  };
}

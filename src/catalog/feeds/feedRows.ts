import { toFields } from "../../core/rules/cloudValues";
import type { CurrencySettings } from "../../core/rules/money";
import { canSellWithoutStock, getProductBarcodeEntries } from "../../core/rules/productCodes";
import { asArray, digitsOnly, firstText } from "../../core/rules/text";
import { localBackend } from "../../core/settings/backendSettings";
import { getProductPriceRange } from "../../goods/menu/productPrices";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import { getProductTotalStock, roundStock } from "../../goods/stock/availableStock";
import { getWeightUnit, isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import {
  type CatalogProduct,
  getPublishedSlug,
  listProductImages,
  listRemoteImages,
} from "../snapshot/snapshotProducts";
import { buildFeedDescription } from "./feedDescription";
import { cleanFeedText } from "./feedText";

/** The columns in Meta's order. Some stay empty, because the inventory has no such data. */
export const META_CATALOG_FEED_COLUMNS = [
  "id",
  "title",
  "description",
  "availability",
  "condition",
  "price",
  "link",
  "image_link",
  "additional_image_link",
  "brand",
  "google_product_category",
  "fb_product_category",
  "product_type",
  "quantity_to_sell_on_facebook",
  "sale_price",
  "sale_price_effective_date",
  "item_group_id",
  "gender",
  "color",
  "size",
  "age_group",
  "material",
  "pattern",
  "shipping",
  "shipping_weight",
  "offer_disclaimer",
  "offer_disclaimer_url",
  "video[0].url",
  "video[0].tag[0]",
  "gtin",
  "product_tags[0]",
  "product_tags[1]",
  "style[0]",
] as const;

/** A row of the feed. Missing cells are empty. */
export type MetaCatalogFeedRow = Partial<Record<(typeof META_CATALOG_FEED_COLUMNS)[number], string>>;

/** A product of the store's catalog with its row for both feeds. The row is null if the networks would refuse it. */
export interface FeedBaseRow {
  product: CatalogProduct;
  row: MetaCatalogFeedRow | null;
  /** The names of the missing fields for which the networks would refuse the product. */
  missing: readonly string[];
  /**
   * The photos for Google. They have no watermark if the store has chosen that. Otherwise they are the same as for
   * Meta.
   */
  googleImages: readonly string[];
  /**
   * True for products from a published catalog. It doesn't contain codes, so it is unknown whether the product has one.
   */
  hasUnknownCodes?: boolean;
}

/** The data in a product's row that aren't part of its record. */
interface ProductSurroundings {
  storeName: string;
  currency: CurrencySettings;
  categoryName: string;
  /** The address of the product for buyers. */
  link: string;
  images: readonly string[];
  /**
   * True when the product is made to order. The dishes of a menu don't count as such, although they are also made when
   * ordered.
   */
  isMadeToOrder: boolean;
}

const REQUIRED_LABELS = {
  id: "código",
  title: "nombre",
  description: "descripción",
  price: "precio",
  link: "enlace",
  image_link: "foto en internet (HTTPS)",
};

const MOST_IMAGES = 21;
const GTIN_LENGTHS = [8, 12, 13, 14];

/** Builds the row for Meta. Takes the product as buyers see it, with the stock that its components allow. */
export function buildMetaCatalogFeedRow(
  product: CatalogProduct,
  { storeName, currency, categoryName, link, images, isMadeToOrder }: ProductSurroundings,
): Pick<FeedBaseRow, "row" | "missing"> {
  const price = getUsualPrice(product);
  const stock = roundStock(getProductTotalStock(product));
  const { id, sku, code, barcode } = product;
  const required = {
    id: cleanFeedText(firstText(id, sku, code, barcode, getPublishedSlug(product)), 100),
    title: writeTitle(product),
    description: buildFeedDescription(product, currency),
    price: price > 0 ? `${price.toFixed(2)} ${currency.currencyCode}` : "",
    link,
    image_link: images[0] ?? "",
  };
  const missing = Object.entries(REQUIRED_LABELS)
    .filter(([column]) => !required[column as keyof typeof required])
    .map(([, label]) => label);
  if (missing.length > 0) return { row: null, missing };
  const row = {
    ...required,
    ...writeImageCells(images),
    availability: stock > 0 || canSellWithoutStock(product) ? "in stock" : "out of stock",
    condition: "new",
    brand: cleanFeedText(storeName, 100) || "Quorvi",
    product_type: cleanFeedText(categoryName, 120),
    quantity_to_sell_on_facebook: stock > 0 ? String(stock) : "",
    gtin: readGtin(product),
    "product_tags[0]": cleanFeedText(categoryName, 110),
    "product_tags[1]": isMadeToOrder ? "por encargo" : "",
  };
  return { row, missing };
}

const LONGEST_TITLE = 200;

/**
 * Writes the title with the unit of weight, such as "Queso (por kg)", because networks show only the title beside the
 * price.
 */
function writeTitle(product: CatalogProduct): string {
  const isWeighed = isWeightPricedProduct(product);
  const unit = isWeighed ? ` (por ${getWeightUnit(product.weightPricingUnit).shortLabel})` : "";
  const name = cleanFeedText(product.name, LONGEST_TITLE - unit.length);
  return name && name + unit;
}

/**
 * Returns the price without a restaurant's offers for certain hours. Networks show a price for hours or a day, when
 * such an offer would no longer apply.
 */
function getUsualPrice({ restaurantMenu, ...product }: CatalogProduct): number {
  const menu = restaurantMenu && { ...restaurantMenu, schedulePrices: [] };
  return getProductPriceRange({ ...product, restaurantMenu: menu }).price;
}

/** Writes the images' cells. Commas within addresses are escaped, because they separate the addresses in the list. */
export function writeImageCells([image = "", ...others]: readonly string[]) {
  const additional_image_link = others.map((address) => address.replaceAll(",", "%2C")).join(",");
  return { image_link: image, additional_image_link };
}

/** Lists the product's photos. Its own come first, and thumbnails are only used if there is nothing larger. */
export function listFeedImages(product: CatalogProduct): string[] {
  const choices = [...getSelectableVariants(product), ...asArray(product.addons)];
  const chosen = listRemoteImages(choices.flatMap(({ image, images }) => [image, ...asArray(images)]));
  const images = [...listProductImages(product), ...chosen].filter(isLoadedByNetworks);
  const { thumbnailUrl, thumbUrl } = product;
  const shown = images.length > 0 ? images : listRemoteImages([thumbnailUrl, thumbUrl]).filter(isLoadedByNetworks);
  return keepFirstOfEach(shown).slice(0, MOST_IMAGES);
}

/** Removes duplicates. Some stores have an address twice, with different capitalization. */
function keepFirstOfEach(addresses: readonly string[]): string[] {
  const kept = new Map<string, string>();
  for (const address of addresses) {
    const key = address.toLowerCase();
    if (!kept.has(key)) kept.set(key, address);
  }
  return [...kept.values()];
}

/**
 * Returns whether networks can load the picture. They only accept HTTPS. In development, the local backend is allowed
 * too.
 */
const isLoadedByNetworks = (address: string) =>
  address.startsWith("https://") || (localBackend !== undefined && address.startsWith(localBackend.origin));

/** Returns the product's international trade number. A store's own codes don't count. */
function readGtin(product: CatalogProduct): string {
  const [written] = asArray<unknown>(product.barcodes);
  const [entry] = getProductBarcodeEntries(product);
  // In some records, the code is a plain text instead of an entry.
  const listed = typeof written === "string" ? written : entry?.code;
  const digits = digitsOnly(firstText(toFields(product).gtin, product.barcode, listed));
  return GTIN_LENGTHS.includes(digits.length) ? digits : "";
}

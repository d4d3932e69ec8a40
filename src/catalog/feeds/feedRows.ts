import { toFields } from "../../core/rules/cloudValues";
import type { CurrencySettings } from "../../core/rules/money";
import { canSellWithoutStock, countProductStock, getProductBarcodeEntries } from "../../core/rules/productCodes";
import { asArray, digitsOnly, firstText } from "../../core/rules/text";
import { localBackend } from "../../core/settings/backendSettings";
import { getProductPriceRange } from "../../goods/menu/productPrices";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import { roundStock } from "../../goods/stock/availableStock";
import { getWeightUnit, isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import {
  type CatalogProduct,
  getPublishedSlug,
  listProductImages,
  listRemoteImages,
} from "../snapshot/snapshotProducts";
import { buildFeedDescription } from "./feedDescription";
import { cleanFeedText } from "./feedText";

/** As Meta lists them. Some say what no inventory knows, and stay empty. */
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

/** What is missing is empty. */
export type MetaCatalogFeedRow = Partial<Record<(typeof META_CATALOG_FEED_COLUMNS)[number], string>>;

/** A product of the store's catalog, and what both feeds say of it: null where they would refuse it. */
export interface FeedBaseRow {
  product: CatalogProduct;
  row: MetaCatalogFeedRow | null;
  /** What they would refuse it for, for people. */
  missing: readonly string[];
  /** Its photos without the store's mark, where the store sends Google those; else as Meta gets them. */
  googleImages: readonly string[];
  /** Codes stay in the shop: of a published product nobody else can say whether it has one. */
  hasUnknownCodes?: boolean;
}

/** What a feed says of a product that doesn't stand in its record. */
interface ProductSurroundings {
  storeName: string;
  currency: CurrencySettings;
  categoryName: string;
  /** Where buyers find it. */
  link: string;
  images: readonly string[];
  /** Somebody has to ask for it first. A menu's dishes are made when they are ordered too, and are no such thing. */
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

/** Takes the product as buyers see it, with the stock of what it is made of. */
export function buildMetaCatalogFeedRow(
  product: CatalogProduct,
  { storeName, currency, categoryName, link, images, isMadeToOrder }: ProductSurroundings,
): Pick<FeedBaseRow, "row" | "missing"> {
  const price = getUsualPrice(product);
  const stock = roundStock(countProductStock(product));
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

/** Beside a price the networks show the title alone: "Queso (por kg)". */
function writeTitle(product: CatalogProduct): string {
  const isWeighed = isWeightPricedProduct(product);
  const unit = isWeighed ? ` (por ${getWeightUnit(product.weightPricingUnit).shortLabel})` : "";
  const name = cleanFeedText(product.name, LONGEST_TITLE - unit.length);
  return name && name + unit;
}

/** Networks show it for hours, or a day: what a restaurant takes less at this hour wouldn't hold by then. */
function getUsualPrice({ restaurantMenu, ...product }: CatalogProduct): number {
  const menu = restaurantMenu && { ...restaurantMenu, schedulePrices: [] };
  return getProductPriceRange({ ...product, restaurantMenu: menu }).price;
}

/** A comma ends an address in the list of the others. */
export function writeImageCells([image = "", ...others]: readonly string[]) {
  const additional_image_link = others.map((address) => address.replaceAll(",", "%2C")).join(",");
  return { image_link: image, additional_image_link };
}

/** The product's own come first, and small copies only where there is nothing larger. */
export function listFeedImages(product: CatalogProduct): string[] {
  const choices = [...getSelectableVariants(product), ...asArray(product.addons)];
  const chosen = listRemoteImages(choices.flatMap(({ image, images }) => [image, ...asArray(images)]));
  const images = [...listProductImages(product), ...chosen].filter(isLoadedByNetworks);
  const { thumbnailUrl, thumbUrl } = product;
  const shown = images.length > 0 ? images : listRemoteImages([thumbnailUrl, thumbUrl]).filter(isLoadedByNetworks);
  return keepFirstOfEach(shown).slice(0, MOST_IMAGES);
}

/** Some stores write an address twice, once with capitals. */
function keepFirstOfEach(addresses: readonly string[]): string[] {
  const kept = new Map<string, string>();
  for (const address of addresses) {
    const key = address.toLowerCase();
    if (!kept.has(key)) kept.set(key, address);
  }
  return [...kept.values()];
}

/** They take pictures from safe addresses alone. In development the local backend stands for one. */
const isLoadedByNetworks = (address: string) =>
  address.startsWith("https://") || (localBackend !== undefined && address.startsWith(localBackend.origin));

/** The number under which the whole trade knows the product. A store's own codes are no such number. */
function readGtin(product: CatalogProduct): string {
  const [written] = asArray<unknown>(product.barcodes);
  const [entry] = getProductBarcodeEntries(product);
  // In some records a code is a plain text.
  const listed = typeof written === "string" ? written : entry?.code;
  const digits = digitsOnly(firstText(toFields(product).gtin, product.barcode, listed));
  return GTIN_LENGTHS.includes(digits.length) ? digits : "";
}

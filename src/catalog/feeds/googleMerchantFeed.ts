import { toFields } from "../../core/rules/cloudValues";
import { firstText, sanitizePlainText } from "../../core/rules/text";
import { getWeightUnit, isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import { buildFeedUrl } from "./feedAddress";
import { buildFeedCsv } from "./feedCsv";
import { type FeedBaseRow, writeImageCells } from "./feedRows";
import {
  type FeedExcludedProduct,
  type FeedSummary,
  listExcludedProducts,
  listPublishableRows,
  type PublishableRow,
  summarizeFeed,
} from "./feedSelection";

const GOOGLE_MERCHANT_FEED_COLUMNS = [
  "id",
  "title",
  "description",
  "link",
  "image_link",
  "additional_image_link",
  "availability",
  "price",
  "condition",
  "brand",
  "product_type",
  "gtin",
  "mpn",
  "identifier_exists",
] as const;

/** Only in the files of stores that weigh goods. */
const UNIT_PRICE_COLUMNS = ["unit_pricing_measure", "unit_pricing_base_measure"] as const;

type GoogleColumn = (typeof GOOGLE_MERCHANT_FEED_COLUMNS | typeof UNIT_PRICE_COLUMNS)[number];
type GoogleMerchantFeedRow = Partial<Record<GoogleColumn, string>>;

/** How much the price is for, and of how much Google shows it so that buyers can compare. */
const UNIT_MEASURES = {
  kg: ["1 kg", "1 kg"],
  g: ["1 g", "100 g"],
  lb500: ["500 g", "1 kg"],
  oz: ["1 oz", "1 oz"],
} as const;

/** Besides the first. It refuses a product that has more. */
const MOST_OTHER_IMAGES = 10;

/** Google wants to know of each product whether its maker or the trade has a number for it. */
function buildGoogleMerchantFeedRow(publishable: PublishableRow): GoogleMerchantFeedRow {
  const { product, row, googleImages, hasUnknownCodes } = publishable;
  const { mpn: number, manufacturerPartNumber } = toFields(product);
  const mpn = sanitizePlainText(firstText(number, manufacturerPartNumber), 70);
  const gtin = isTradeNumber(row.gtin) ? row.gtin : "";
  const images = writeImageCells(googleImages.slice(0, 1 + MOST_OTHER_IMAGES));
  const withoutCode = hasUnknownCodes ? "" : "no";
  const codes = { gtin, mpn, identifier_exists: gtin || mpn ? "yes" : withoutCode };
  if (!isWeightPricedProduct(product)) return { ...row, ...images, ...codes };
  const [measure, base] = UNIT_MEASURES[getWeightUnit(product.weightPricingUnit).id];
  return { ...row, ...images, ...codes, unit_pricing_measure: measure, unit_pricing_base_measure: base };
}

/**
 * Shops number with the first two what has no code, and coupons have the others. A row of zeros stands for no code at all. Google
 * refuses a product with any of them.
 */
const RESERVED_NUMBERS = /^(0?2|04|05|98|99|0{13}$)/;

/** One that was misread or made up doesn't add up to its last digit. */
function isTradeNumber(gtin = ""): boolean {
  const digits = [...gtin].reverse().map(Number);
  const sum = digits.reduce((total, digit, place) => total + digit * (place % 2 ? 3 : 1), 0);
  // Of 14 digits the first says how many are in the box.
  const isReserved = RESERVED_NUMBERS.test(gtin.padStart(14, "0").slice(1));
  return digits.length > 0 && sum % 10 === 0 && !isReserved;
}

export const summarizeGoogleMerchantFeed = (baseRows: readonly FeedBaseRow[]): FeedSummary =>
  summarizeFeed(baseRows, "google-merchant");

export const listGoogleMerchantExcludedProducts = (baseRows: readonly FeedBaseRow[]): FeedExcludedProduct[] =>
  listExcludedProducts(baseRows, "google-merchant");

export function buildGoogleMerchantCsv(baseRows: readonly FeedBaseRow[]): string {
  const rows = listPublishableRows(baseRows, "google-merchant").map(buildGoogleMerchantFeedRow);
  const hasWeighedGoods = rows.some((row) => row.unit_pricing_measure);
  const columns = [...GOOGLE_MERCHANT_FEED_COLUMNS, ...(hasWeighedGoods ? UNIT_PRICE_COLUMNS : [])];
  return buildFeedCsv(columns, rows);
}

/** Where Google fetches what the store has published. */
export const getGoogleMerchantFeedUrl = (storeId: string) => buildFeedUrl("google", storeId);

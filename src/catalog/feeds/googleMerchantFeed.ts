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

/** The columns that are only added for stores with goods sold by weight. */
const UNIT_PRICE_COLUMNS = ["unit_pricing_measure", "unit_pricing_base_measure"] as const;

type GoogleColumn = (typeof GOOGLE_MERCHANT_FEED_COLUMNS | typeof UNIT_PRICE_COLUMNS)[number];
type GoogleMerchantFeedRow = Partial<Record<GoogleColumn, string>>;

/** The amount that the price is for, and the amount for which Google shows it so that buyers can compare. */
const UNIT_MEASURES = {
  kg: ["1 kg", "1 kg"],
  g: ["1 g", "100 g"],
  lb500: ["500 g", "1 kg"],
  oz: ["1 oz", "1 oz"],
} as const;

/** The most images besides the first. Google refuses a product with more. */
const MOST_OTHER_IMAGES = 10;

/** Builds the row for Google. It has to say for each product whether there is a number from its maker or the trade. */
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
 * Numbers that don't identify a product. Shops themselves assign those that begin with 2, 02 or 04, and coupons have
 * those with 05, 98 or 99. Only zeros mean that there is no number. Google refuses a product with any of them.
 */
const RESERVED_NUMBERS = /^(0?2|04|05|98|99|0{13}$)/;

/** Checks the last digit, which reveals numbers that were misread or made up. */
function isTradeNumber(gtin = ""): boolean {
  const digits = [...gtin].reverse().map(Number);
  const sum = digits.reduce((total, digit, place) => total + digit * (place % 2 ? 3 : 1), 0);
  // With 14 digits, the first one only says how many units are in a box.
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

/** Returns the address from which Google loads the published products. */
export const getGoogleMerchantFeedUrl = (storeId: string) => buildFeedUrl("google", storeId);

import { toFields } from "../../core/rules/cloudValues";
import { firstText, sanitizePlainText } from "../../core/rules/text";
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

type GoogleMerchantFeedRow = Partial<Record<(typeof GOOGLE_MERCHANT_FEED_COLUMNS)[number], string>>;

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
  return { ...row, ...images, gtin, mpn, identifier_exists: gtin || mpn ? "yes" : withoutCode };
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
  return buildFeedCsv(
    GOOGLE_MERCHANT_FEED_COLUMNS,
    listPublishableRows(baseRows, "google-merchant").map(buildGoogleMerchantFeedRow),
  );
}

/** Where Google fetches what the store has published. */
export const getGoogleMerchantFeedUrl = (storeId: string) => buildFeedUrl("google", storeId);

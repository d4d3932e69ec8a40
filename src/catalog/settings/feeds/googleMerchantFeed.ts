/*
 * Turns the shared feed rows into the CSV file for Google Merchant and into a summary of it. The
 * file and the summary build their rows with the same function, so a product that is dropped there
 * is missing from both. The base row supplies the values, except `mpn` and `identifier_exists`,
 * which are worked out here.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { firstText } from "../../../core/rules/text";
import { isProductHiddenInChannel } from "../../../goods/model/productChannelVisibility";
import { buildFeedCsv, type FeedSummary, summarizeFeed } from "./feedCsv";
import { buildFeedUrl } from "./feedFiles";
import { cleanFeedText } from "./feedText";
import type { FeedBaseRow } from "./metaFeed";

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

/** Google wants to know of each product whether its maker or the trade has a number for it. */
function buildGoogleMerchantFeedRow({ product, row }: FeedBaseRow): GoogleMerchantFeedRow | null {
  // Null means that the product stays out of the feed, and the list below filters it out.
  if (!row || isProductHiddenInChannel(product, "google-merchant")) return null;
  const { mpn: number, manufacturerPartNumber } = toFields(product);
  const mpn = cleanFeedText(firstText(number, manufacturerPartNumber), 70);
  // These fields stand after the spread, so they replace any of the same name in the base row. The
  // test uses the cleaned `mpn`: a number of which cleaning leaves nothing counts as missing.
  // Without a `gtin`, an `mpn` of "AB-1" gives "yes" and an empty one gives "no".
  return { ...row, mpn, identifier_exists: row.gtin || mpn ? "yes" : "no" };
}

const listGoogleMerchantFeedRows = (baseRows: readonly FeedBaseRow[]) =>
  baseRows.map(buildGoogleMerchantFeedRow).filter((row) => row !== null);

export function summarizeGoogleMerchantFeed(baseRows: readonly FeedBaseRow[]): FeedSummary {
  return summarizeFeed(baseRows, listGoogleMerchantFeedRows(baseRows));
}

export function buildGoogleMerchantCsv(baseRows: readonly FeedBaseRow[]): string {
  return buildFeedCsv(GOOGLE_MERCHANT_FEED_COLUMNS, listGoogleMerchantFeedRows(baseRows));
}

/** Where Google fetches what the store has published. */
export const getGoogleMerchantFeedUrl = (storeId: string) => buildFeedUrl("google", storeId);

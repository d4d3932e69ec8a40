import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { CatalogProduct } from "../snapshot/snapshotProducts";
import { buildFeedCsv } from "./feedCsv";
import { buildFeedUrl } from "./feedFiles";
import type { FeedBaseRow, MetaCatalogFeedRow } from "./feedRows";
import {
  type FeedExcludedProduct,
  type FeedSummary,
  listExcludedProducts,
  listPublishableRows,
  summarizeFeed,
} from "./feedSelection";
import { cleanFeedText } from "./feedText";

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
function buildGoogleMerchantFeedRow(product: CatalogProduct, row: MetaCatalogFeedRow): GoogleMerchantFeedRow {
  const { mpn: number, manufacturerPartNumber } = toFields(product);
  const mpn = cleanFeedText(firstText(number, manufacturerPartNumber), 70);
  return { ...row, mpn, identifier_exists: row.gtin || mpn ? "yes" : "no" };
}

export const summarizeGoogleMerchantFeed = (baseRows: readonly FeedBaseRow[]): FeedSummary =>
  summarizeFeed(baseRows, "google-merchant");

export const listGoogleMerchantExcludedProducts = (baseRows: readonly FeedBaseRow[]): FeedExcludedProduct[] =>
  listExcludedProducts(baseRows, "google-merchant");

export function buildGoogleMerchantCsv(baseRows: readonly FeedBaseRow[]): string {
  return buildFeedCsv(
    GOOGLE_MERCHANT_FEED_COLUMNS,
    listPublishableRows(baseRows, "google-merchant").map(({ product, row }) =>
      buildGoogleMerchantFeedRow(product, row),
    ),
  );
}

/** Where Google fetches what the store has published. */
export const getGoogleMerchantFeedUrl = (storeId: string) => buildFeedUrl("google", storeId);

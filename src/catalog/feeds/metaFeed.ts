/*
 * Derives a summary, the list of excluded products and the CSV text from the feeds' base rows.
 * These three pass the same channel, "whatsapp", so they ask for one and the same selection. The
 * feed's address depends on the store's id alone.
 */
import { buildFeedUrl } from "./feedAddress";
import { buildFeedCsv } from "./feedCsv";
import { type FeedBaseRow, META_CATALOG_FEED_COLUMNS } from "./feedRows";
import {
  type FeedExcludedProduct,
  type FeedSummary,
  listExcludedProducts,
  listPublishableRows,
  summarizeFeed,
} from "./feedSelection";

export const summarizeMetaCatalogFeed = (baseRows: readonly FeedBaseRow[]): FeedSummary =>
  summarizeFeed(baseRows, "whatsapp");

export const listMetaCatalogExcludedProducts = (baseRows: readonly FeedBaseRow[]): FeedExcludedProduct[] =>
  listExcludedProducts(baseRows, "whatsapp");

export function buildMetaCatalogCsv(baseRows: readonly FeedBaseRow[]): string {
  // Just the cells in row go on to the CSV; what else an entry holds, such as its product, stays
  // behind.
  return buildFeedCsv(
    META_CATALOG_FEED_COLUMNS,
    listPublishableRows(baseRows, "whatsapp").map(({ row }) => row),
  );
}

/** Returns the address from which Meta loads the published products. */
export const getMetaCatalogFeedUrl = (storeId: string) => buildFeedUrl("meta", storeId);

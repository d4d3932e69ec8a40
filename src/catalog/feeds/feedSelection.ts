/*
 * Decides which of the calculated rows go into one network's feed and explains why the others stay
 * out. The list of rows, the counts and the reasons rest on the same test: the row isn't null, and
 * the product isn't hidden in the network's channel. Because of that, the numbers in a summary
 * match the rows that the feed contains.
 */
import { firstText, sanitizePlainText } from "../../core/rules/text";
import {
  isProductHiddenInChannel,
  PRODUCT_VISIBILITY_CHANNEL_OPTIONS,
  type VisibilityChannel,
} from "../../goods/model/productChannelVisibility";
import type { FeedBaseRow, MetaCatalogFeedRow } from "./feedRows";

/** The numbers of products that a feed contains and leaves out. */
export interface FeedSummary {
  totalProducts: number;
  publishableProducts: number;
  skippedProducts: number;
}

/** A product of the catalog that a feed leaves out. */
export interface FeedExcludedProduct {
  id: string;
  name: string;
  reason: string;
}

/**
 * Narrows the row to one that isn't null, so that code writing a feed can read its cells without
 * checking again.
 */
export interface PublishableRow extends FeedBaseRow {
  row: MetaCatalogFeedRow;
}

/** Lists the products for a network: all that it accepts and that the store doesn't hide there. */
export function listPublishableRows(baseRows: readonly FeedBaseRow[], channel: VisibilityChannel): PublishableRow[] {
  return baseRows.filter((baseRow): baseRow is PublishableRow => isPublishable(baseRow, channel));
}

const isPublishable = ({ product, row }: FeedBaseRow, channel: VisibilityChannel) =>
  row !== null && !isProductHiddenInChannel(product, channel);

export function summarizeFeed(baseRows: readonly FeedBaseRow[], channel: VisibilityChannel): FeedSummary {
  const totalProducts = baseRows.length;
  const publishableProducts = listPublishableRows(baseRows, channel).length;
  return { totalProducts, publishableProducts, skippedProducts: totalProducts - publishableProducts };
}

export function listExcludedProducts(
  baseRows: readonly FeedBaseRow[],
  channel: VisibilityChannel,
): FeedExcludedProduct[] {
  const { label } = PRODUCT_VISIBILITY_CHANNEL_OPTIONS.find(({ id }) => id === channel) ?? { label: channel };
  // Being hidden wins over missing data: a hidden product without a price is only reported as
  // hidden. Otherwise the row is null, and then at least one missing field is listed.
  return baseRows
    .filter((baseRow) => !isPublishable(baseRow, channel))
    .map(({ product, missing }) => ({
      id: firstText(product.id, product.sku, product.barcode),
      name: sanitizePlainText(product.name, 120) || "Producto sin nombre",
      reason: isProductHiddenInChannel(product, channel) ? `Oculto en ${label}` : `Falta: ${missing.join(", ")}`,
    }));
}

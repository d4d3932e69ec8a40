import type { FeedBaseRow } from "../../catalog/feeds/feedRows";
import type { FeedExcludedProduct, FeedSummary } from "../../catalog/feeds/feedSelection";
import {
  buildGoogleMerchantCsv,
  getGoogleMerchantFeedUrl,
  listGoogleMerchantExcludedProducts,
  summarizeGoogleMerchantFeed,
} from "../../catalog/feeds/googleMerchantFeed";
import {
  buildMetaCatalogCsv,
  getMetaCatalogFeedUrl,
  listMetaCatalogExcludedProducts,
  summarizeMetaCatalogFeed,
} from "../../catalog/feeds/metaFeed";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { formatDateAndTime } from "../../core/rules/dateTexts";
import { type FeedChannelId, isFeedChannel, type SalesChannel } from "./salesChannels";

export interface ChannelFeed {
  label: string;
  getAddress: (storeId: string) => string;
  summarize: (rows: readonly FeedBaseRow[]) => FeedSummary;
  listExcluded: (rows: readonly FeedBaseRow[]) => FeedExcludedProduct[];
  buildCsv: (rows: readonly FeedBaseRow[]) => string;
  /** True when the products that sell best come first in the file. */
  isSortedBySales: boolean;
}

export const channelFeeds: Readonly<Record<FeedChannelId, ChannelFeed>> = {
  meta: {
    label: "Meta",
    getAddress: getMetaCatalogFeedUrl,
    summarize: summarizeMetaCatalogFeed,
    listExcluded: listMetaCatalogExcludedProducts,
    buildCsv: buildMetaCatalogCsv,
    isSortedBySales: true,
  },
  "google-merchant": {
    label: "Google Merchant",
    getAddress: getGoogleMerchantFeedUrl,
    summarize: summarizeGoogleMerchantFeed,
    listExcluded: listGoogleMerchantExcludedProducts,
    buildCsv: buildGoogleMerchantCsv,
    isSortedBySales: false,
  },
};

/**
 * Returns when the data that the networks read now were published. Returns an empty value before the store's first
 * publication.
 */
export const getPublicationTime = ({ catalogPublishedAt, publishedAt }: StoreRecord): unknown =>
  catalogPublishedAt || publishedAt;

export const formatFeedPublishedAt = (moment: unknown): string =>
  formatDateAndTime(moment, "Sin publicacion registrada");

/** Describes the state of a channel on its card. `summary` is missing until the products are counted. */
export function describeSalesChannelStatus(
  { id, canOpen, isLocked }: SalesChannel,
  store: StoreRecord,
  summary: FeedSummary | undefined,
): string {
  if (isLocked) return "Acceso bloqueado: este canal todavía no está abierto para publicar.";
  if (!canOpen) return "";
  if (!isFeedChannel(id)) return "Abre el canal para comprobar conexion y ultima sincronizacion.";
  if (!store.catalogEnabled) return "Catalogo desactivado: el feed no puede publicarse.";
  const publishedAt = getPublicationTime(store);
  if (!publishedAt) return "Pendiente: publica el catalogo para activar la URL.";
  if (!summary) return "Contando productos...";
  const { publishableProducts, skippedProducts } = summary;
  if (skippedProducts > 0) return `${publishableProducts} listos · ${skippedProducts} requieren revision.`;
  // The time can end in "p. m.", which already has a full stop.
  return `${publishableProducts} productos listos · publicado ${formatFeedPublishedAt(publishedAt).replace(/\.$/, "")}.`;
}

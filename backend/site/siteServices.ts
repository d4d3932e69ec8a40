import { FEED_PATH } from "../../src/catalog/feeds/feedAddress";
import { SUBDOMAIN_MANIFEST } from "../../src/catalog/installation/catalogManifest";
import { createNoticeReceiver, NOTICES_PATH, type NoticeReader } from "../catalogPayments/gatewayNotices";
import type { RunChange } from "../draft";
import type { Service } from "../exchange";
import type { ReadFile } from "../files/readFile";
import {
  createMarketplaceReceiver,
  MARKETPLACE_CALLS_PATH,
  type MarketplaceCalls,
} from "../mercadoLibre/marketplaceCalls";
import { CATALOG_FILES_PATH, createCatalogFiles } from "./catalogFiles";
import { createCatalogManifest } from "./catalogManifest";

interface SiteSurroundings extends NoticeReader, MarketplaceCalls {
  readFile: ReadFile;
}

/** Lists what the site's own addresses serve besides its files, here and on a project. Everybody may read all of it. */
export const listSiteServices = ({ readFile, ...reader }: SiteSurroundings): [path: RegExp, service: Service][] => [
  [new RegExp(`^${CATALOG_FILES_PATH}`), createCatalogFiles(readFile)],
  [new RegExp(`^${SUBDOMAIN_MANIFEST}$`), createCatalogManifest(reader.change, readFile)],
  [FEED_PATH, loadFeeds(reader.change, readFile)],
  [new RegExp(`^${NOTICES_PATH}/`), createNoticeReceiver(reader)],
  [new RegExp(`^${MARKETPLACE_CALLS_PATH}/`), createMarketplaceReceiver(reader)],
];

/**
 * Loads the feeds when they are first requested. Only advertising networks need them, and they contain the rules of all
 * products: starting the backend shouldn't have to wait for those.
 */
const loadFeeds = (change: RunChange, readFile: ReadFile): Service => ({
  async handle(exchange) {
    const { createCatalogFeeds } = await import("./catalogFeeds");
    await createCatalogFeeds(change, readFile).handle(exchange);
  },
});

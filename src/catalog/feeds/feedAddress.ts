import { slugifyStoreName } from "../../core/rules/codes";
import { hostingDomain } from "../../core/settings/deploymentSettings";

export type FeedNetwork = "meta" | "google";

export function buildFeedUrl(network: FeedNetwork, storeId: string): string {
  const key = slugifyStoreName(storeId);
  return `https://${hostingDomain}/${network}/${key}/catalogo:${key}:.csv`;
}

/** Where networks fetch the files, by the network and the store's id. */
export const FEED_PATH = /^\/(meta|google)\/([a-z\d-]+)\/[^/]+\.csv$/;

/** Which store's products are asked for there; its id in small letters, as new stores have it. */
export function readFeedPath(path: string): { network: FeedNetwork; storeId: string } | undefined {
  const [, network, storeId = ""] = FEED_PATH.exec(path) ?? [];
  return network ? { network: network as FeedNetwork, storeId } : undefined;
}

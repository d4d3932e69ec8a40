import { slugifyStoreName } from "../../core/rules/codes";
import { hostingDomain } from "../../core/settings/deploymentSettings";

export type FeedNetwork = "meta" | "google";

export function buildFeedUrl(network: FeedNetwork, storeId: string): string {
  const key = slugifyStoreName(storeId);
  return `https://${hostingDomain}/${network}/${key}/catalogo:${key}:.csv`;
}

/** The paths from which networks load the files. They contain the network and the store's id. */
export const FEED_PATH = /^\/(meta|google)\/([a-z\d-]+)\/[^/]+\.csv$/;

/** Returns the network and the store in a path. The store's id is in lower case, like the ids of new stores. */
export function readFeedPath(path: string): { network: FeedNetwork; storeId: string } | undefined {
  const [, network, storeId = ""] = FEED_PATH.exec(path) ?? [];
  return network ? { network: network as FeedNetwork, storeId } : undefined;
}

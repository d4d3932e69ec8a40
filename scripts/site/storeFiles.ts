import type { ProxyOptions } from "vite";
import { CATALOG_FILES_PATH } from "../../backend/site/catalogFiles";
import { FEED_PATH } from "../../src/catalog/feeds/feedAddress";
import { SUBDOMAIN_MANIFEST } from "../../src/catalog/installation/catalogManifest";

/** Passes requests for stores' files on to the backend, which learns from the host which store is meant. */
export function passOnStoreFiles(target: string): Record<string, ProxyOptions> {
  return {
    [CATALOG_FILES_PATH]: { target },
    [SUBDOMAIN_MANIFEST]: { target },
    [FEED_PATH.source]: { target },
  };
}

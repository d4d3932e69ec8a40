import { useInsertionEffect } from "react";
import { limitForeignScripts } from "../../core/runtime/limitForeignScripts";
import {
  appCheckScripts,
  gatewayScripts,
  googleTagScripts,
  metaTagScripts,
  tiktokTagScripts,
} from "../../core/settings/foreignScripts";
import { normalizeCatalogMarketingIntegrations } from "../analytics/marketingTags";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";

/**
 * Allows an advertiser's scripts only in the catalog of a store that has its tag. This waits for the cloud's answer,
 * because the device's own copy may be older than the tag.
 */
export function useStoreScripts(catalog: StorefrontCatalog | null, isCurrent: boolean): void {
  const sources = catalog && isCurrent ? listStoreScripts(catalog).join(" ") : null;
  useInsertionEffect(() => {
    if (sources !== null) limitForeignScripts(sources.split(" "));
  }, [sources]);
}

function listStoreScripts(catalog: StorefrontCatalog): string[] {
  const { googleAdsTagId, metaPixelId, tiktokPixelId } = normalizeCatalogMarketingIntegrations(catalog);
  return [
    ...appCheckScripts,
    ...gatewayScripts,
    ...(googleAdsTagId ? googleTagScripts : []),
    ...(metaPixelId ? metaTagScripts : []),
    ...(tiktokPixelId ? tiktokTagScripts : []),
  ];
}

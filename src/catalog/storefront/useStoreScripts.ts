import { useInsertionEffect } from "react";
import { limitForeignScripts } from "../../core/runtime/limitForeignScripts";
import { appCheckScripts, gatewayScripts } from "../../core/settings/foreignScripts";
import { hasCatalogMarketingIntegrations } from "../analytics/marketingTags";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";

/**
 * Advertisers' scripts may run only in the catalog of a store that has a tag. What the cloud says now decides: the device's own
 * copy may be older than the tag.
 */
export function useStoreScripts(catalog: StorefrontCatalog | null, isCurrent: boolean): void {
  const isWithoutTags = catalog !== null && isCurrent && !hasCatalogMarketingIntegrations(catalog);
  useInsertionEffect(() => {
    if (isWithoutTags) limitForeignScripts([...appCheckScripts, ...gatewayScripts]);
  }, [isWithoutTags]);
}

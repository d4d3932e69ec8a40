import type { RepublishCatalog } from "../../admin/settings/publicChanges";
import { getPublicationTexts } from "../../catalog/publish/publicationTexts";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { useCatalogState } from "../state/catalog";
import { useCollections } from "../state/collections";
import { settleOutbox } from "../sync/outboxSync";
import { describePublicationFailure, republishStoreCatalog } from "./catalogPublication";

/** Publishes the catalog when a store's name or settings change in the administration. */
export const republishSavedStore: RepublishCatalog = async (storeId, patch, onProgress) => {
  const stopTelling = useCatalogState.subscribe(({ progress }) => progress && onProgress?.(progress));
  try {
    const republication = await republishStoreCatalog(patch, storeId);
    // Otherwise changes of a store that isn't open would wait here until the next start.
    await settleOutbox(storeId).catch(() => {});
    return republication;
  } catch (error) {
    const store = useCollections.getState().stores.find(({ id }) => id === storeId);
    const texts = getPublicationTexts(isRestaurantModeEnabled(store));
    throw new Error(describePublicationFailure(error, texts), { cause: error });
  } finally {
    stopTelling();
  }
};

import { writeCatalogPublishSuppression } from "../../catalog/publish/signatureMemory";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { withTimeout } from "../../core/runtime/timeLimits";
import { createCampaignSaver } from "../../pos/promotions/saveCampaigns";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";
import { updateStoreInState } from "./record";

export const saveStorePromotionCampaigns = createCampaignSaver({
  getStore: () => getActiveStore(useSession.getState(), useCollections.getState()),
  onCampaignsSaved: (storeId, promotions) => updateStoreInState(storeId, (store) => ({ ...store, ...promotions })),
  announceChange: (storeId) => void touchLocalSyncMarkers(["settings"], { storeId, reason: "promotion-campaigns" }),
  publishCampaigns,
  keepFromBuyers,
  showNotification,
});

async function publishCampaigns(storeId: string): Promise<boolean> {
  // Loaded only here, since the till does without this code.
  const isPublished = await Promise.all([import("../../catalog/panel/catalogShell"), import("../catalog/catalogPanel")])
    .then(([{ showToBuyers }, { catalogShell }]) => showToBuyers(storeId, catalogShell))
    .catch(() => false);
  const store = useCollections.getState().stores.find(({ id }) => id === storeId);
  if (!isPublished && store) void keepFromBuyers(store);
  return isPublished;
}

const COMPARISON_LIMIT_MS = 2_000;

/** The store as it is now isn't published by itself, only once its products change. */
async function keepFromBuyers(store: StoreRecord): Promise<void> {
  const comparing = import("../catalog/followCatalog").then(async ({ describePresentCatalog }) => {
    const { current } = await describePresentCatalog(store, AbortSignal.timeout(COMPARISON_LIMIT_MS));
    writeCatalogPublishSuppression(store.id, current);
  });
  await withTimeout(comparing, COMPARISON_LIMIT_MS).catch(() => {});
}

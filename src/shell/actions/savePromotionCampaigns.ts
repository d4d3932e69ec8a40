import { writeCatalogPublishSuppression } from "../../catalog/publish/signatureMemory";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import { withTimeout } from "../../core/runtime/timeLimits";
import {
  normalizePromotionCampaigns,
  normalizePromotionOffersTitle,
  type PromotionCampaign,
  readStorePromotions,
  type StorePromotions,
} from "../../pos/promotions/promotionCampaigns";
import { layChanges } from "../../store-settings/layChanges";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";
import { updateStoreInState } from "./record";

interface SaveOptions {
  /** Buyers are to see it at once. */
  publishCatalog: boolean;
  offersTitle: string;
}

/**
 * The store's campaigns as they are to be. Rejects when the cloud didn't take them, or when they don't go together with
 * what another device changed; then the cloud holds what it held.
 */
export async function saveStorePromotionCampaigns(
  campaigns: readonly PromotionCampaign[],
  { publishCatalog, offersTitle }: SaveOptions,
): Promise<void> {
  const store = getActiveStore(useSession.getState(), useCollections.getState());
  const chosen: StorePromotions = {
    promotionCampaigns: [...campaigns],
    promotionOffersTitle: normalizePromotionOffersTitle(offersTitle),
  };
  const hasCatalog = store?.catalogEnabled === true;
  try {
    if (!store) throw new Error();
    const { held, isSaved } = await awaitCloudWrite(() => writeOntoCloud(store, chosen));
    if (hasCatalog && !publishCatalog) await keepFromBuyers({ ...store, ...held });
    updateStoreInState(store.id, (current) => ({ ...current, ...held }));
    if (!isSaved) throw new Error("Las campañas cambiaron en otro dispositivo. Revísalas y guarda otra vez.");
  } catch (error) {
    showNotification("No se pudieron actualizar las campañas.", "error");
    throw error;
  }
  void touchLocalSyncMarkers(["settings"], { storeId: store.id, reason: "promotion-campaigns" });
  if (hasCatalog && publishCatalog) void publishCampaigns(store.id);
  else showNotification("Campañas guardadas.");
}

/** Nobody waits for it: a large catalog takes a while. */
async function publishCampaigns(storeId: string): Promise<void> {
  // Its code is none of the till's.
  const isPublished = await Promise.all([import("../../catalog/panel/catalogShell"), import("../catalog/catalogPanel")])
    .then(([{ showToBuyers }, { catalogShell }]) => showToBuyers(storeId, catalogShell))
    .catch(() => false);
  if (isPublished) return showNotification("Campañas guardadas y catálogo actualizado.");
  showNotification("Campañas guardadas. La actualización del catálogo quedó pendiente.", "error");
  const store = useCollections.getState().stores.find(({ id }) => id === storeId);
  if (store) await keepFromBuyers(store);
}

const COMPARISON_LIMIT_MS = 2_000;

/**
 * Buyers see these campaigns when somebody publishes them: the store as it is now isn't published by itself, only once its
 * products change.
 */
async function keepFromBuyers(store: StoreRecord): Promise<void> {
  const comparing = import("../catalog/followCatalog").then(async ({ describePresentCatalog }) => {
    const { current } = await describePresentCatalog(store, AbortSignal.timeout(COMPARISON_LIMIT_MS));
    writeCatalogPublishSuppression(store.id, current);
  });
  await withTimeout(comparing, COMPARISON_LIMIT_MS).catch(() => {});
}

/** Only what was changed here: of two people with a campaign each, both keep theirs. */
function writeOntoCloud(
  store: StoreRecord,
  chosen: StorePromotions,
): Promise<{ held: StorePromotions; isSaved: boolean }> {
  const place = accountDoc("stores", store.id);
  const before = readStorePromotions(store);
  return runCloudTransaction(backendDb, async (transaction) => {
    const current = readStorePromotions((await transaction.get(place)).data() ?? {});
    const laid = layChanges(chosen, before, current);
    if (!hasPlaceForAll(laid, chosen, before)) return { held: current, isSaved: false };
    const saved = sanitizeForCloudWrite({
      ...laid,
      promotionCampaigns: normalizePromotionCampaigns(laid.promotionCampaigns),
    });
    transaction.update(place, { ...saved, updatedAt: new Date().toISOString() });
    return { held: saved, isSaved: true };
  });
}

/** Others may have taken the last place or a campaign's code meanwhile, or deleted what was changed here. */
function hasPlaceForAll(laid: StorePromotions, chosen: StorePromotions, before: StorePromotions): boolean {
  const kept = normalizePromotionCampaigns(laid.promotionCampaigns);
  const changed = chosen.promotionCampaigns.filter(
    (campaign) => !before.promotionCampaigns.some((known) => hasSameContent(known, campaign)),
  );
  return (
    kept.length === laid.promotionCampaigns.length &&
    changed.every(({ id }) => kept.some((campaign) => campaign.id === id))
  );
}

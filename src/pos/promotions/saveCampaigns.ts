import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendDb } from "../../core/backend/backendDb";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import { layChanges } from "../../store-settings/layChanges";
import {
  normalizePromotionCampaigns,
  normalizePromotionOffersTitle,
  type PromotionCampaign,
  readStorePromotions,
  type StorePromotions,
} from "./promotionCampaigns";

/** What this needs of the application. */
interface CampaignShell {
  /** The open one. */
  getStore(): StoreRecord | null;
  /** Shows on every page what the store has by now. */
  onCampaignsSaved(storeId: string, promotions: StorePromotions): void;
  /** Tells the store's other devices to read its settings again. */
  announceChange(storeId: string): void;
  /** The catalog with the store's campaigns. False where buyers don't see them yet. */
  publishCampaigns(storeId: string): Promise<boolean>;
  /** The catalog doesn't follow these campaigns by itself: buyers see them when somebody publishes it. */
  keepFromBuyers(store: StoreRecord): Promise<void>;
  showNotification(text: string, type?: "success" | "error"): void;
}

interface SaveOptions {
  /** Buyers are to see it at once. */
  publishCatalog: boolean;
  offersTitle: string;
}

export function createCampaignSaver(shell: CampaignShell) {
  /**
   * The store's campaigns as they are to be. Rejects when the cloud didn't take them, or when they don't go together with
   * what another device changed; then the cloud holds what it held.
   */
  return async function saveStorePromotionCampaigns(
    campaigns: readonly PromotionCampaign[],
    { publishCatalog, offersTitle }: SaveOptions,
  ): Promise<void> {
    const store = shell.getStore();
    const chosen: StorePromotions = {
      promotionCampaigns: [...campaigns],
      promotionOffersTitle: normalizePromotionOffersTitle(offersTitle),
    };
    const hasCatalog = store?.catalogEnabled === true;
    try {
      if (!store) throw new Error();
      const { held, isSaved } = await awaitCloudWrite(() => writeOntoCloud(store, chosen));
      if (hasCatalog && !publishCatalog) await shell.keepFromBuyers({ ...store, ...held });
      shell.onCampaignsSaved(store.id, held);
      if (!isSaved) throw new Error("Las campañas cambiaron en otro dispositivo. Revísalas y guarda otra vez.");
    } catch (error) {
      shell.showNotification("No se pudieron actualizar las campañas.", "error");
      throw error;
    }
    shell.announceChange(store.id);
    if (hasCatalog && publishCatalog) void publish(store.id, shell);
    else shell.showNotification("Campañas guardadas.");
  };
}

/** Publishes the catalog. Nobody waits for it, since a large one takes a while. */
async function publish(storeId: string, { publishCampaigns, showNotification }: CampaignShell): Promise<void> {
  if (await publishCampaigns(storeId)) showNotification("Campañas guardadas y catálogo actualizado.");
  else showNotification("Campañas guardadas. La actualización del catálogo quedó pendiente.", "error");
}

/**
 * Applies only the changes made here to the cloud's list, so that two people who each add a campaign both keep theirs.
 */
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

/**
 * Whether there is still room. Others may have taken the last place or a campaign's code meanwhile, or deleted what was
 * changed here.
 */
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

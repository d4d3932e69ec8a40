import type { StoreRecord } from "../../core/rules/accountRecords";
import type { Fields } from "../../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { showNotification } from "../services/notices";
import { useCatalogState } from "../state/catalog";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";

/** What a publication writes onto the store's record. */
export interface CatalogPublishPatch {
  catalogPublishedSignature: string;
  catalogPublishedAt: string;
  updatedAt: string;
  /** Another account's store has the short address. */
  catalogSlugTaken: boolean;
}

export type Republication =
  | { published: true; skipped?: false; catalogPublishPatch: CatalogPublishPatch }
  | { published?: false; skipped: true; reason: "catalog_disabled" | "catalog_blocked" | "inventory_loading" };

const getOpenStore = () => getActiveStore(useSession.getState(), useCollections.getState());

/** For a person who asks for it, and is told what came of it. */
export async function publishStoreCatalog(): Promise<void> {
  if (useCatalogState.getState().isPublishing) return;
  const isRestaurant = isRestaurantModeEnabled(getOpenStore());
  showNotification(
    isRestaurant ? "No se pudo actualizar el menú digital." : "No se pudo actualizar el catalogo.",
    "error",
  );
}

/**
 * After a change of the store's record: its catalog as it is with the patch, which the caller saves. Waits for publications
 * that began before. Rejects when it couldn't be published; then buyers see what they saw.
 */
export async function republishStoreCatalog(patch: Partial<StoreRecord> = {}): Promise<Republication> {
  const store: Fields = { ...getOpenStore(), ...patch };
  if (store.catalogEnabled !== true) return { skipped: true, reason: "catalog_disabled" };
  if (isCatalogBlocked(store) || store.catalogIdentityRequired) return { skipped: true, reason: "catalog_blocked" };
  throw new Error("No se pudo publicar el snapshot JSON.");
}

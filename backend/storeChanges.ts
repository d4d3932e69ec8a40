import type { StoreCollection } from "../src/core/rules/storeCollections";
import {
  buildLocalSyncMarkerPatch,
  listLocalSyncModules,
  nameUnpublishedChange,
} from "../src/local-first/sync/moduleMarkers";
import type { PlainDocuments } from "./plainDocuments";

/** Tells a store's devices that a function has changed these collections, so that they read them again. */
export function tellDevices(
  account: PlainDocuments,
  storeId: string,
  collections: readonly StoreCollection[],
  { now, reason }: { now: string; reason: string },
): void {
  const news = { now, reason: nameUnpublishedChange(reason) };
  const { patch } = buildLocalSyncMarkerPatch(listLocalSyncModules(collections), news);
  account.merge("stores", storeId, { ...patch });
}

/**
 * Tells a store's devices that its team has changed, which belongs to the settings. A device that was removed locks
 * itself when it hears of this: the cloud checks who may follow a record only when the record changes.
 */
export function tellTeamChange(account: PlainDocuments, storeId: string): void {
  const { patch } = buildLocalSyncMarkerPatch(["settings"], { reason: "team" });
  account.merge("stores", storeId, { ...patch });
}

import type { StoreCollection } from "../src/core/rules/storeCollections";
import { buildLocalSyncMarkerPatch, listLocalSyncModules } from "../src/local-first/sync/moduleMarkers";
import type { PlainDocuments } from "./plainDocuments";

/** What a function changed by itself no device knows of: each reads these collections again. */
export function tellDevices(
  account: PlainDocuments,
  storeId: string,
  collections: readonly StoreCollection[],
  { now, reason }: { now: string; reason: string },
): void {
  const { patch } = buildLocalSyncMarkerPatch(listLocalSyncModules(collections), { now, reason });
  account.merge("stores", storeId, { ...patch });
}

/**
 * Who works in a store belongs to its settings. A device that was put out locks by this: the cloud judges anew who may follow
 * a record only when the record changes.
 */
export function tellTeamChange(account: PlainDocuments, storeId: string): void {
  const { patch } = buildLocalSyncMarkerPatch(["settings"], { reason: "team" });
  account.merge("stores", storeId, { ...patch });
}

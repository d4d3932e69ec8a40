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

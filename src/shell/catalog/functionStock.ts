import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields, toStableFingerprintValue } from "../../core/rules/cloudValues";
import { fingerprintPayload } from "../../core/rules/fingerprint";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { isMadeByFunction, readLocalSyncModuleMarkers } from "../../local-first/sync/moduleMarkers";
import { awaitToldChanges } from "../loading/remoteChanges";
import { createStoreMemory } from "../state/storeMemory";

/*
 * Functions take stock for buyers and for marketplaces, but can't publish a catalog. The store's open devices do:
 *
 *   a function takes the last unit ──> each device reads it, and waits for its turn
 *                                  ──> the first one publishes ──> the others find it done
 */

/** Time for a publication on a slow line, so that the next device rarely begins before it is done. */
const [FIRST_TURN_MS, LAST_TURN_MS] = [5_000, 65_000];

const getMemory = createStoreMemory(() => ({ lastMove: "", hasMoved: false, turnAt: 0 }));

const getSeenKey = (storeId: string) => `quorvi-catalog-seen-v1:${storeId}`;

/**
 * Returns true when functions have moved stock since buyers last saw everything, and the store's settings are still those
 * that they saw. Nobody is there to decide whether changed settings may go out with the stock.
 */
export async function findFunctionStock(store: StoreRecord): Promise<boolean> {
  await awaitToldChanges();
  const { inventory } = await readLocalSyncModuleMarkers(store.id);
  const seen = toFields(readStoredJson(getSeenKey(store.id)));
  const memory = getMemory(store.id);
  memory.lastMove = inventory?.version ?? "";
  // The next sale of a till replaces the mark.
  memory.hasMoved ||= isMadeByFunction(inventory) && memory.lastMove !== seen.lastMove;
  return memory.hasMoved && seen.settings === signSettings(store);
}

/** Call it whenever buyers see everything. */
export function settleFunctionStock(store: StoreRecord): void {
  const memory = getMemory(store.id);
  Object.assign(memory, { hasMoved: false, turnAt: 0 });
  writeStored(getSeenKey(store.id), JSON.stringify({ lastMove: memory.lastMove, settings: signSettings(store) }));
}

/** Returns how long this device leaves the publication to the others. */
export function countTimeToTurn(storeId: string): number {
  const memory = getMemory(storeId);
  memory.turnAt ||= Date.now() + FIRST_TURN_MS + Math.random() * (LAST_TURN_MS - FIRST_TURN_MS);
  return Math.max(0, memory.turnAt - Date.now());
}

/** Signs the store's record without what each publication and each change of the store's data writes there. */
const signSettings = rememberPerRecord((store: StoreRecord) => {
  const {
    catalogPublishedSignature,
    catalogPublishedAt,
    publicSlug,
    catalogSlugTaken,
    updatedAt,
    localSync,
    ...settings
  } = store;
  return fingerprintPayload(toStableFingerprintValue(settings));
});

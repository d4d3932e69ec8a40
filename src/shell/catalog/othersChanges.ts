import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { isUnpublishedChange, readLocalSyncModuleMarkers } from "../../local-first/sync/moduleMarkers";
import { awaitToldChanges } from "../loading/remoteChanges";
import { createStoreMemory } from "../state/storeMemory";

/*
 * Functions take stock for buyers and for marketplaces, and tills sell whose profile may not publish. The store's other
 * open devices show it to buyers:
 *
 *   somebody takes the last unit ──> each device reads it, and waits for its turn
 *                                ──> the first one publishes ──> the others find it done
 */

/** Time for a publication on a slow line, so that the next device rarely begins before it is done. */
const [FIRST_TURN_MS, LAST_TURN_MS] = [5_000, 65_000];

const getMemory = createStoreMemory(() => ({ lastChange: "", isFound: false, turnAt: 0 }));

const getSeenKey = (storeId: string) => `quorvi-catalog-seen-v1:${storeId}`;

/** Returns true when the inventory was changed by somebody who can't publish it, since buyers last saw everything. */
export async function findOthersChange(storeId: string): Promise<boolean> {
  await awaitToldChanges();
  const { inventory } = await readLocalSyncModuleMarkers(storeId);
  const memory = getMemory(storeId);
  memory.lastChange = inventory?.version ?? "";
  // The next sale of another till replaces the mark.
  memory.isFound ||= isUnpublishedChange(inventory) && memory.lastChange !== readStored(getSeenKey(storeId));
  return memory.isFound;
}

/** Call it whenever buyers see everything. */
export function settleOthersChanges(storeId: string): void {
  const memory = getMemory(storeId);
  Object.assign(memory, { isFound: false, turnAt: 0 });
  writeStored(getSeenKey(storeId), memory.lastChange);
}

/** Returns how long this device leaves the publication to the others. */
export function countTimeToTurn(storeId: string): number {
  const memory = getMemory(storeId);
  memory.turnAt ||= Date.now() + FIRST_TURN_MS + Math.random() * (LAST_TURN_MS - FIRST_TURN_MS);
  return Math.max(0, memory.turnAt - Date.now());
}

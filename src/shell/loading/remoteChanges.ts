import { type SyncedCollection, syncedCollections } from "../../core/backend/collectionSettings";
import {
  type LocalSyncModule,
  type LocalSyncModuleMarkers,
  listChangedLocalSyncModules,
  listLocalSyncCollections,
  normalizeLocalSyncMarkers,
  readLocalSyncModuleMarkers,
  saveLocalSyncModuleMarkers,
} from "../../local-first/sync/moduleMarkers";
import { noteImportChange } from "../state/importChanges";
import { refreshCollections } from "./refreshCollections";
import { loadProfiles } from "./teamProfiles";

interface KnownMarkers {
  storeId: string;
  markers: LocalSyncModuleMarkers;
}

/** Long enough for what a till changes at once. */
const SETTLE_MS = 250;

let told: KnownMarkers | null = null;
let lastSync = Promise.resolve();

/** What this page is telling the other devices. */
let ownTelling = Promise.resolve();

/**
 * The store's record brings the page's own change back to it, on a busy phone long before the page knows that it was told. Until
 * then nothing is compared, or each sale would be read again by the till that made it.
 */
export function awaitOwnTelling(telling: Promise<unknown>): void {
  const earlier = ownTelling;
  const waitForEarlier = () => earlier;
  ownTelling = telling.then(waitForEarlier, waitForEarlier);
}

/**
 * Reads again what other devices say they changed, given the markers of the store's record. Of many sales in a row, one
 * reading brings them all.
 */
export function syncRemoteChanges(storeId: string, remoteMarkers: unknown): Promise<void> {
  const isWaiting = told !== null;
  told = { storeId, markers: normalizeLocalSyncMarkers(remoteMarkers) };
  if (!isWaiting) lastSync = lastSync.then(readToldChanges);
  return lastSync;
}

/** Ends when this page has read all changes that it was told of. */
export const awaitToldChanges = (): Promise<void> => lastSync;

/** The markers that this page has caught up with. Another window of the device can be ahead of it, or behind. */
let known: KnownMarkers = { storeId: "", markers: {} };

async function readToldChanges(): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
  await ownTelling;
  if (!told) return;
  const { storeId, markers } = told;
  told = null;
  if (known.storeId !== storeId) known = { storeId, markers: await readLocalSyncModuleMarkers(storeId) };
  const changed = listChangedLocalSyncModules(markers, known.markers);
  if (changed.length === 0) return;
  const changedAt = changed.map((module) => markers[module]?.updatedAt ?? "").sort()[0];
  // A part that couldn't be read keeps its old marker, so that it is read the next time.
  const isRead = await refreshCollections(storeId, listCollections(changed), changedAt);
  if (!isRead || (changed.includes("settings") && !(await loadProfiles(storeId)))) return;
  if (changed.includes("imports")) noteImportChange();
  const caughtUp = Object.fromEntries(changed.map((module) => [module, markers[module]]));
  keepMarkers(storeId, caughtUp);
  await saveLocalSyncModuleMarkers(storeId, { ...(await readLocalSyncModuleMarkers(storeId)), ...caughtUp });
}

/** Takes over markers of changes that this page has sent or read itself. */
export function keepMarkers(storeId: string, markers: LocalSyncModuleMarkers): void {
  if (known.storeId === storeId) known = { storeId, markers: { ...known.markers, ...markers } };
}

function listCollections(modules: readonly LocalSyncModule[]): SyncedCollection[] {
  const names: readonly string[] = listLocalSyncCollections(modules);
  return syncedCollections.filter((name) => names.includes(name));
}

import { judgeCatalogFreshness } from "../../catalog/publish/freshness";
import { matchesLegacySignature } from "../../catalog/publish/legacySignatures";
import { isPublicationUnfinished, readCatalogPublishSuppression } from "../../catalog/publish/signatureMemory";
import { signPresentCatalog } from "../../catalog/snapshot/snapshotSignature";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { toText } from "../../core/rules/text";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { workBetweenRests } from "../../core/runtime/slices";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { useCatalogState } from "../state/catalog";
import { mayPublishCatalog } from "../state/catalogRight";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useFullReadings } from "../state/fullReadings";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { createStoreMemory } from "../state/storeMemory";
import { republishCatalogPause, republishStoreCatalog } from "./catalogPublication";
import { countTimeToTurn, findOthersChange, settleOthersChanges } from "./othersChanges";
import { listProducts } from "./publicationRecords";
import { findPublishedSignature, hearAgain } from "./publishedSignature";
import { readRanking } from "./rankingSales";

/** A price that is changed and changed back within it reaches nobody. */
const REST_MS = 1_200;

const getMemory = createStoreMemory(() => ({ handledChanges: 0, attempted: "" }));

/**
 * Compares what buyers see with what the store has, until the returned function is called:
 *
 *   something changes ──> a rest ──> the signature, while the page is idle ──> up to date
 *                                                                         └──> outdated ──> published, if changed or begun here
 *
 * What others changed who can't publish goes out when this device's turn comes, if no other one has done it by then.
 */
export function followCatalog(storeId: string): () => void {
  let look = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const lookIn = (restMs: number) => {
    look.abort();
    look = new AbortController();
    const { signal } = look;
    clearTimeout(timer);
    timer = setTimeout(() => {
      compareCatalog(storeId, signal, lookIn).catch((error) => {
        if (!signal.aborted) console.warn("The catalog could not be compared with the store:", error);
      });
    }, restMs);
  };
  const lookSoon = () => lookIn(REST_MS);
  let isConnected = canReachCloud();
  const followConnection = () => {
    if (canReachCloud() === isConnected) return;
    isConnected = !isConnected;
    lookSoon();
  };
  const stops = [
    useCollections.subscribe((now, before) => {
      if (now.inventory !== before.inventory || findStore(storeId, now) !== findStore(storeId, before)) lookSoon();
    }),
    useSession.subscribe(followConnection),
    useInvite.subscribe(followConnection),
    useCatalogState.subscribe((now, before) => {
      if (now.isPublishing !== before.isPublishing || now.inventoryChanges !== before.inventoryChanges) lookSoon();
    }),
    // A device that is new to the store gets to know it page by page.
    useFullReadings.subscribe(lookSoon),
  ];
  lookSoon();
  return () => {
    look.abort();
    clearTimeout(timer);
    for (const stop of stops) stop();
  };
}

const findStore = (storeId: string, { stores } = useCollections.getState()) => stores.find(({ id }) => id === storeId);

async function compareCatalog(storeId: string, signal: AbortSignal, lookIn: (restMs: number) => void): Promise<void> {
  const store = findStore(storeId);
  // While a publication runs, the result is checked afterwards.
  if (!store || useCatalogState.getState().isPublishing) return;
  const isOpen = !isCatalogBlocked(toFields(store)) && !store.catalogIdentityRequired;
  const { count, storeId: countedId } = useCatalogState.getState().inventoryChanges;
  const present = isOpen ? await describePresentCatalog(store, signal) : unknownCatalog;
  const heard = await findPublishedSignature(store, signal);
  const hasOthersChange = await findOthersChange(storeId);
  if (signal.aborted) return;

  const memory = getMemory(storeId);
  const isUnfinished = isPublicationUnfinished(storeId);
  const changes = countedId === storeId ? count : 0;
  const { isCurrent, isOutdated, step, isPublishedByItself, isSharedTask, isPauseMissed } = judgeCatalogFreshness({
    ...present,
    ...memory,
    heard,
    hasOthersChange,
    stored: toText(store.catalogPublishedSignature).trim(),
    changes,
    isUnfinished,
    suppressed: readCatalogPublishSuppression(storeId),
  });
  // A device that doesn't have all of the store can't tell.
  useCatalogState.setState({ isOutdated: present.current ? isOutdated : undefined });
  if (isCurrent) {
    memory.handledChanges = changes;
    settleOthersChanges(storeId);
  }
  if (!isPublishedByItself || !canReachCloud() || !mayPublishCatalog()) return;
  const timeToTurn = isSharedTask ? await findTimeToTurn(store) : 0;
  if (signal.aborted) return;
  if (timeToTurn > 0) return lookIn(timeToTurn);
  memory.attempted = step;
  // Other differences are looked for once the pause is published.
  if (isPauseMissed) return void (await republishCatalogPause(storeId));
  memory.handledChanges = changes;
  try {
    await republishStoreCatalog();
  } catch (error) {
    // Buyers may see a pause that nobody has saved: at least that is put right, whatever else the store has to mend first.
    if (!isUnfinished) throw error;
    await republishCatalogPause(storeId);
  }
}

/** A phone may have slept until long after its turn, and then looks once more whether another device has published. */
const findTimeToTurn = async (store: StoreRecord) =>
  countTimeToTurn(store.id) || ((await hearAgain(store)) ? REST_MS : 0);

const IDLE_PAGE = { limitMs: 5_000, fallbackMs: 20 };

const unknownCatalog = { current: "", isAsStored: false };

/** Unknown while the device doesn't have all of the store's products: it would compare, and publish, half a catalog. */
export async function describePresentCatalog(store: StoreRecord, signal: AbortSignal): Promise<typeof unknownCatalog> {
  const inventory = await readCollectionSyncState(store.id, "inventory");
  const ranking = inventory?.baselineComplete && (await readRanking(store));
  if (!ranking) return unknownCatalog;
  const input = { uid: getAccountDataOwner(), store, inventoryItems: listProducts(store.id), ...ranking };
  const rest = async () => {
    await waitForIdlePage(IDLE_PAGE);
    signal.throwIfAborted();
  };
  return {
    current: await signPresentCatalog(input, (work) => workBetweenRests(work, rest)),
    isAsStored: await workBetweenRests(matchesLegacySignature(input), rest),
  };
}

import { useEffect } from "react";
import type { SyncedCollection } from "../../core/backend/collectionSettings";
import { logBootDebug } from "../../core/diagnostics/supportSwitches";
import { refreshesOrdersByHand } from "../../core/rules/restaurantMode";
import { noteFirstScreen } from "../../core/runtime/idlePage";
import type { TabId } from "../settings/tabIds";
import { useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId } from "../state/storeViews";
import { countCopyRead, listHeldRows, readCopyAge } from "./deviceCopies";
import { showDeviceList } from "./deviceLists";
import { followNewestRows, readWalletConfigurations } from "./newestRows";
import { readUntilDone } from "./readUntilDone";
import { awaitReading, readInPairs, readInTurn } from "./refreshCollections";
import { waitForRestingPage } from "./restingPage";
import { getTabCollections, isFollowedLive } from "./tabCollections";

/**
 * Loads what the open page shows:
 *
 *   what the device holds ──> the page rests ──> what the cloud has besides ──> what changes under people's eyes
 */
export function useTabCollections(): void {
  useCollectionsOfTab(useNavigation((navigation) => navigation.activeTab));
}

/** Reads the collections of a page that lies open over another one. */
export function useCollectionsOfTab(tab: TabId): void {
  const storeId = useSession(getActiveStoreId);
  const canRead = useCanReachCloud();
  const followsOrders = useCollections(
    (collections) => !refreshesOrdersByHand(getActiveStore(useSession.getState(), collections)),
  );
  useEffect(() => {
    if (storeId) return openTab({ tab, storeId, canRead, followsOrders });
  }, [tab, storeId, canRead, followsOrders]);
}

interface OpenTab {
  tab: TabId;
  storeId: string;
  canRead: boolean;
  followsOrders: boolean;
}

/**
 * Begins to read a page's collections, and returns what ends it. Readings under way still finish: the device keeps
 * their result for the next time.
 */
function openTab({ tab, storeId, canRead, followsOrders }: OpenTab): () => void {
  const stops = new Map<SyncedCollection, () => void>();
  let isOpen = true;

  const readFromCloud = async (name: SyncedCollection) => {
    if (!isOpen) return false;
    const isLive = isFollowedLive(name, followsOrders);
    // The page itself asks for what it has to list.
    await awaitReading(name);
    if (name === "finances") await readWalletConfigurations(storeId);
    const isFresh = !isLive && (await readCopyAge(name, storeId)).isFresh;
    if (!isOpen) return false;
    if (isFresh) logBootDebug("feature remote skipped by fresh local cache", { collection: name });
    const isRead = isFresh || (await readInTurn(name, storeId));
    if (isLive && isOpen && !stops.has(name)) stops.set(name, followNewestRows(name, storeId));
    return isRead;
  };

  const load = async () => {
    const unread = new Set(getTabCollections(tab));
    logBootDebug("feature local-first loading", { tab, collections: [...unread] });
    for (const name of unread) {
      if (!isOpen) return;
      await showDeviceList(name, storeId);
      noteFirstScreen();
      await countCopyRead(name, storeId);
    }
    // Some pages have no list.
    noteFirstScreen();
    const hasRows = [...unread].some((name) => listHeldRows({ name, storeId }).length > 0);
    logBootDebug("feature local-first hydrated before remote refresh", { tab, collections: unread.size, hasRows });
    if (!canRead) return;
    // An empty page has nothing to answer a touch with: its records come first.
    if (hasRows) await waitForRestingPage();
    const read = async (name: SyncedCollection) => (await readFromCloud(name)) && unread.delete(name);
    await readUntilDone(
      () => readInPairs([...unread], read),
      () => isOpen,
    );
  };
  void load();
  return () => {
    isOpen = false;
    for (const stop of stops.values()) stop();
    logBootDebug("feature local-first cleanup", { tab });
  };
}

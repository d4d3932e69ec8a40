import { onSnapshot } from "firebase/firestore";
import { useEffect } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { operationSignalDoc } from "../../core/backend/accountPaths";
import { isOwnRequest } from "../../core/backend/ownRequests";
import { countFirestoreListener } from "../../core/diagnostics/firestoreDebug/listenerTrackers";
import { playOperationBeep } from "../../core/runtime/sounds";
import {
  compareSignals,
  nameOperationSignal,
  type OperationSignal,
  readOperationSignal,
} from "../../restaurant/operations/operationNews";
import { getOperationCapabilities } from "../../restaurant/staff/operationCapabilities";
import type { Notification } from "../../ui/feedback/notification";
import { offerAskingTable } from "../actions/openAskingTable";
import { refreshRestaurantOperations } from "../actions/restaurantOperations";
import { openTab } from "../actions/selectTab";
import { refreshCatalogOrders } from "../loading/buyersInbox";
import { useIsCloudSessionReady } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useOpenStore } from "../state/openStore";
import { useRestaurantOperations } from "../state/restaurant";
import { useSession } from "../state/session";
import { getActiveStoreId, getEffectiveProfile } from "../state/storeViews";
import { useTablesNews } from "../state/tablesNews";
import { showNews } from "./notices";

/**
 * Says what happened elsewhere in the restaurant: aloud where somebody has to do something now, and with a mark on the board for the
 * rest. Whoever wants to see it reads the orders again.
 */
export function useOperationSignal(): void {
  const storeId = useSession(getActiveStoreId);
  const toldId = useRestaurantOperations(({ operations }) => operations.operationSignalId);
  // Waiters never read the whole board, and have to hear what is ready all the same.
  const signalId = toldId || nameOperationSignal(getAccountDataOwner(), storeId);
  const isReady = useIsCloudSessionReady();
  useEffect(() => {
    if (isReady && storeId) return followSignal(signalId);
  }, [isReady, storeId, signalId]);
}

function followSignal(signalId: string): () => void {
  const listener = countFirestoreListener({
    key: `operation-signal:${signalId}`,
    module: "restaurants",
    collectionPath: "restaurant_operation_signals",
  });
  let known: OperationSignal | undefined;
  const stop = onSnapshot(
    operationSignalDoc(signalId),
    (snapshot) => {
      listener.countSnapshot(1);
      const signal = readOperationSignal(snapshot.data());
      if (known) tellNews(known, signal);
      // If nothing has ever happened, the first order is news. A device without a network can't know that.
      if (signal.nonce || !snapshot.metadata.fromCache) known = signal;
    },
    // Without the signal, the orders can still be read by hand.
    () => {},
  );
  return () => {
    stop();
    listener.close();
  };
}

function tellNews(before: OperationSignal, now: OperationSignal): void {
  const { operations, areCapabilitiesKnown } = useRestaurantOperations.getState();
  const [session, collections] = [useSession.getState(), useCollections.getState()];
  const profile = getEffectiveProfile(session, collections);
  const capabilities = areCapabilitiesKnown ? operations.capabilities : getOperationCapabilities(profile);
  const { hasNews, haveGuestsChanged, aloud, isWarning, isInInbox, tableId } = compareSignals(before, now, {
    capabilities,
    isOwn: isOwnRequest,
  });
  // This device is told nothing of an order that it made itself, as for an event: its board reads it when it opens.
  const { order } = now.news;
  if (order.nonce !== before.news.order.nonce && isOwnRequest(order.actionId)) {
    useTablesNews.setState({ isBoardOutdated: true });
  }
  if (haveGuestsChanged) useTablesNews.setState(({ guestChanges }) => ({ guestChanges: guestChanges + 1 }));
  if (hasNews) useRestaurantOperations.setState(({ unreadCount }) => ({ unreadCount: unreadCount + 1 }));
  if (aloud.length === 0) return;
  // The sale screen names the inbox only once there is something in it.
  if (isInInbox) void refreshCatalogOrders().catch(() => {});
  sayAloud(aloud.join(" "), offerPlace(tableId, isInInbox), isWarning ? "warning" : "info");
  // The telephone may be in a pocket while the notice is shown.
  if (!useOpenStore.getState().flags.canUseOperations) useTablesNews.setState({ haveTablesNews: true });
}

/** The notice's button leads to where somebody has to act now, if they may go there. */
function offerPlace(tableId: string, isInInbox: boolean): Notification["action"] {
  const { canUseOperations, canCreateOrders } = useOpenStore.getState().flags;
  if (tableId) return offerAskingTable(tableId);
  if (isInInbox && canCreateOrders) {
    return { label: "Abrir", onClick: () => void openTab("pos", { tillDialog: "catalog-orders" }) };
  }
  return canUseOperations ? { label: "Actualizar", onClick: () => void refreshRestaurantOperations() } : undefined;
}

/** Tells of something that somebody has to act on now, with a sound. */
export function sayAloud(text: string, action?: Notification["action"], type: Notification["type"] = "info"): void {
  showNews(text, type, action);
  playOperationBeep();
}

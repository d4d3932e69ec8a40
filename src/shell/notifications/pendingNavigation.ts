import { useEffect } from "react";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { toLowerText } from "../../core/rules/text";
import { NOTIFICATION_NAVIGATION_PENDING_EVENT } from "../../core/startup/nativeNotificationTaps";
import {
  clearPendingNotificationNavigation,
  type PendingNotificationNavigation,
  readPendingNotificationNavigation,
} from "../../core/startup/notificationIntent";
import { refreshStores } from "../actions/accountStores";
import { switchActiveStore } from "../actions/switchStore";
import { showNotification } from "../services/notices";
import { canReachCloud, useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/**
 * Follows a tapped notice, for as long as a store is open:
 *
 *   about the open store ──► opens what it tells of ──► done
 *   about another one ─────► that store opens first, with whatever stands before it, and the notice waits for it
 *
 * One that leads nowhere yet waits too: the profile or the store's settings may still be on their way.
 */
export function usePendingNavigation(): void {
  const { store, profile, flags } = useOpenStore();
  const stores = useCollections((collections) => collections.stores);
  const canRead = useCanReachCloud();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them can make the way free
  useEffect(() => {
    void followPendingNotice();
    window.addEventListener(NOTIFICATION_NAVIGATION_PENDING_EVENT, followPendingNotice);
    return () => window.removeEventListener(NOTIFICATION_NAVIGATION_PENDING_EVENT, followPendingNotice);
  }, [store, profile, flags, stores, canRead]);
}

let lastTurn = Promise.resolve();

/** One after the other: looking for a store changes what makes somebody look again. */
export function followPendingNotice(): Promise<void> {
  lastTurn = lastTurn.then(follow).catch((error) => console.warn("El aviso queda pendiente de abrir:", error));
  return lastTurn;
}

async function follow(): Promise<void> {
  const intent = readPendingNotificationNavigation();
  if (!intent) return;
  const { navigateFromNotification } = await import("./navigateFromNotification");
  const { id, route, data } = intent;
  if (data.storeId && data.storeId !== getActiveStoreId(useSession.getState())) await openStoreOf(intent);
  else if (isOvertaken(intent) || navigateFromNotification({ url: route, data }))
    clearPendingNotificationNavigation(id);
}

/** It only opens the sale screen, and the person has gone on from there. */
function isOvertaken({ data }: PendingNotificationNavigation): boolean {
  const { open, panel, type, eventType, sourceModule, entityId } = data;
  const isSaleScreen = ["pos", "ventas", "cart", "carrito"].includes(toLowerText(open));
  const isAboutSomething = [panel, type, eventType, sourceModule, entityId].some(Boolean);
  return isSaleScreen && !isAboutSomething && useNavigation.getState().hasUserNavigated;
}

async function openStoreOf({ id, data: { storeId } }: PendingNotificationNavigation): Promise<void> {
  const find = () => useCollections.getState().stores.find((store) => store.id === storeId);
  if (!find()) {
    // A device that has just started knows the store that it opens, and not yet the others.
    if (!canReachCloud()) return;
    await refreshStores();
  }
  const store = find();
  if (store && isStoreInUse(store) && switchActiveStore(store)) return;
  clearPendingNotificationNavigation(id);
  // Whoever may not go there has read so.
  if (!store || !isStoreInUse(store)) {
    showNotification("La tienda de esta notificacion no esta activa o ya no esta autorizada.", "error");
  }
}

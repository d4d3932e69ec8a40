import { useEffect } from "react";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { toLowerText } from "../../core/rules/text";
import { NOTIFICATION_NAVIGATION_PENDING_EVENT } from "../../core/startup/nativeNotificationTaps";
import {
  clearPendingNotificationNavigation,
  type PendingNotificationNavigation,
  readPendingNotificationNavigation,
  reservePendingNotificationNavigation,
} from "../../core/startup/notificationIntent";
import { refreshStores } from "../actions/accountStores";
import { switchActiveStore } from "../actions/switchStore";
import { showNotification } from "../services/notices";
import { canReachCloud, useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId, getEffectiveProfile } from "../state/storeViews";

/**
 * Follows a tapped notice, or a link from outside, for as long as a store is open:
 *
 *   nobody's profile open ─► waits for the next one that opens
 *   about the open store ──► opens what it tells of, or says who can ──► done
 *   about another one ─────► that store opens first, with whatever stands before it, and the notice waits for it
 *
 * Where it has to wait while somebody works, it is theirs: it takes nobody else away from a sale.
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

/** Follows a tapped notice, one run at a time: looking for its store changes what triggers this. */
export function followPendingNotice(): Promise<void> {
  lastTurn = lastTurn.then(follow).catch((error) => console.warn("El aviso queda pendiente de abrir:", error));
  return lastTurn;
}

async function follow(): Promise<void> {
  const intent = readPendingNotificationNavigation();
  if (!intent) return;
  const { navigateFromNotification } = await import("./navigateFromNotification");
  const { id, profileId, route, data } = intent;
  const [session, collections] = [useSession.getState(), useCollections.getState()];
  if (!getEffectiveProfile(session, collections) || !getActiveStore(session, collections)) return;
  const isSomebodyElses = profileId !== "" && profileId !== session.selectedProfile?.id;
  if (!isSomebodyElses && data.storeId && data.storeId !== getActiveStoreId(session)) {
    await openStoreOf(intent);
    return;
  }
  clearPendingNotificationNavigation(id);
  if (!isSomebodyElses && !isOvertaken(intent)) navigateFromNotification({ url: route, data });
}

/** Whether the person has moved on. The notice would only open the sale screen. */
function isOvertaken({ data }: PendingNotificationNavigation): boolean {
  const { open, panel, type, eventType, sourceModule, entityId } = data;
  const isSaleScreen = ["pos", "ventas", "cart", "carrito"].includes(toLowerText(open));
  const isAboutSomething = [panel, type, eventType, sourceModule, entityId].some(Boolean);
  return isSaleScreen && !isAboutSomething && useNavigation.getState().hasUserNavigated;
}

async function openStoreOf(intent: PendingNotificationNavigation): Promise<void> {
  const { storeId } = intent.data;
  const find = () => useCollections.getState().stores.find((store) => store.id === storeId);
  if (!find()) {
    // A device that has just started knows the store that it opens, and not yet the others.
    if (!canReachCloud()) {
      reservePendingNotificationNavigation(intent, useSession.getState().selectedProfile?.id);
      return;
    }
    await refreshStores();
  }
  const store = find();
  if (store && isStoreInUse(store) && switchActiveStore(store)) {
    // The same person has another profile there.
    reservePendingNotificationNavigation(intent);
    return;
  }
  clearPendingNotificationNavigation(intent.id);
  // Somebody who may not go there has been told so.
  if (!store || !isStoreInUse(store)) {
    showNotification("La tienda de esta notificacion no esta activa o ya no esta autorizada.", "error");
  }
}

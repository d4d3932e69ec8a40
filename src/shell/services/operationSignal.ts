import { onSnapshot } from "firebase/firestore";
import { useEffect } from "react";
import { operationSignalDoc } from "../../core/backend/accountPaths";
import { isOwnRequest } from "../../core/backend/ownRequests";
import { countFirestoreListener } from "../../core/diagnostics/firestoreDebug/listenerTrackers";
import { playOperationBeep } from "../../core/runtime/sounds";
import { compareSignals, type OperationSignal, readOperationSignal } from "../../restaurant/operations/operationNews";
import { refreshRestaurantOperations } from "../actions/restaurantOperations";
import { useRestaurantOperations } from "../state/restaurant";
import { useSession } from "../state/session";
import { showNews } from "./notices";

/**
 * Says what happened elsewhere in the restaurant: aloud where somebody has to do something now, and with a mark on the board for the
 * rest. Whoever wants to see it reads the orders again.
 */
export function useOperationSignal(): void {
  const signalId = useRestaurantOperations(({ operations }) => operations.operationSignalId);
  const uid = useSession(({ authUser }) => authUser?.uid);
  useEffect(() => {
    if (signalId && uid) return followSignal(signalId);
  }, [signalId, uid]);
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
      if (signal.nonce) known = signal;
    },
    // Without it the orders can be read all the same.
    () => {},
  );
  return () => {
    stop();
    listener.close();
  };
}

function tellNews(before: OperationSignal, now: OperationSignal): void {
  const { capabilities } = useRestaurantOperations.getState().operations;
  const { hasNews, aloud } = compareSignals(before, now, { capabilities, isOwn: isOwnRequest });
  if (hasNews) useRestaurantOperations.setState(({ unreadCount }) => ({ unreadCount: unreadCount + 1 }));
  if (aloud.length === 0) return;
  showNews(aloud.join(" "), "info", { label: "Actualizar", onClick: () => void refreshRestaurantOperations() });
  playOperationBeep();
}

import { onSnapshot } from "firebase/firestore";
import { useEffect } from "react";
import { operationSignalDoc } from "../../core/backend/accountPaths";
import { countFirestoreListener } from "../../core/diagnostics/firestoreDebug/listenerTrackers";
import { toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { playOperationBeep } from "../../core/runtime/sounds";
import { isOwnAction } from "../../restaurant/operations/ownActions";
import { refreshRestaurantOperations } from "../actions/restaurantOperations";
import { useRestaurantOperations } from "../state/restaurant";
import { useSession } from "../state/session";
import { showNews } from "./notices";

/** Says aloud when something happened in the restaurant. Whoever wants to see it presses the notice's button. */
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
  let knownNonce = "";
  const stop = onSnapshot(
    operationSignalDoc(signalId),
    (snapshot) => {
      listener.countSnapshot(1);
      const { signalNonce, updatedAt, actionId } = toFields(snapshot.data());
      const nonce = firstText(signalNonce, updatedAt).trim();
      const isNews = knownNonce !== "" && nonce !== "" && nonce !== knownNonce;
      knownNonce = nonce || knownNonce;
      if (isNews && !isOwnAction(toText(actionId))) tellNews();
    },
    // Without it the orders can be read all the same.
    () => {},
  );
  return () => {
    stop();
    listener.close();
  };
}

function tellNews(): void {
  showNews("Hay novedades en el restaurante. Pulsa “Actualizar pedidos” para leerlas.", "info", {
    label: "Actualizar",
    onClick: () => void refreshRestaurantOperations(),
  });
  playOperationBeep();
}

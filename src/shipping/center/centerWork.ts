/*
 * Holds the state behind the screen of carriers: the loaded connectors and the one running action.
 * Each hook pairs a React state, from which the screen is drawn, with a ref that is up to date
 * even before the next render. The ref decides which answer or action counts. Failed work ends in
 * a notification, not in a rejected promise.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import type { ShowNotification } from "../../ui/feedback/notification";
import { cleanShippingErrorMessage } from "./shippingTexts";
import { listStoreConnectors, type ShippingScope, type StoreConnector } from "./storeConnectors";

interface ConnectorList {
  connectors: readonly StoreConnector[];
  isLoading: boolean;
  /** Why the list couldn't be loaded. */
  error: string;
}

/** Loads the connectors from the cloud when the screen opens, and whenever `refresh` is called. */
export function useStoreConnectors(scope: ShippingScope, countryCode: string, showNotification: ShowNotification) {
  const { ownerUid, storeId, profileId } = scope;
  const [list, setList] = useState<ConnectorList>({ connectors: [], isLoading: true, error: "" });
  // The number of the newest request. If request 1 is answered after request 2 has started, the
  // numbers differ and the late answer is dropped.
  const lastRequest = useRef(0);
  const refresh = useCallback(async () => {
    lastRequest.current += 1;
    const request = lastRequest.current;
    setList((current) => ({ ...current, isLoading: true }));
    try {
      const connectors = await listStoreConnectors({ ownerUid, storeId, profileId }, countryCode);
      if (request === lastRequest.current) setList({ connectors, isLoading: false, error: "" });
    } catch (failure) {
      if (request !== lastRequest.current) return;
      const error = cleanShippingErrorMessage(failure);
      // Connectors from an earlier load stay, so a failed reload doesn't empty the screen.
      setList((current) => ({ ...current, isLoading: false, error }));
      showNotification(error, "error");
    }
  }, [ownerUid, storeId, profileId, countryCode, showNotification]);
  useEffect(() => {
    void refresh();
    return () => {
      // Outdates a pending request, so its answer is ignored after the screen has closed or the
      // ids have changed.
      lastRequest.current += 1;
    };
  }, [refresh]);
  return { ...list, refresh };
}

/**
 * Runs one action at a time. Others that are started meanwhile are ignored. Resolves to true when the action succeeded.
 */
export function useOneAction(showNotification: ShowNotification) {
  const [runningKey, setRunningKey] = useState("");
  // A ref, because two quick presses could both still read an empty `runningKey` before the next
  // render.
  const isRunning = useRef(false);
  const run = async (key: string, work: () => Promise<unknown>): Promise<boolean> => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setRunningKey(key);
    try {
      await work();
      return true;
    } catch (error) {
      showNotification(cleanShippingErrorMessage(error), "error");
      return false;
    } finally {
      isRunning.current = false;
      setRunningKey("");
    }
  };
  return { runningKey, run };
}

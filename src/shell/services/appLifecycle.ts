import { useEffect } from "react";
import { subscribeNativeAppState } from "../../core/native/appState";
import { RELEASE_RESOURCES_EVENT, RESTORE_RESOURCES_EVENT } from "../../core/runtime/transientResources";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { requestOutboxSync } from "../sync/outboxSync";

/** What the open store does when people turn to another application, and when they come back. */
export function useAppLifecycle(): void {
  const isStoreOpen = useSession((session) => session.authUser !== null && getActiveStoreId(session) !== "");
  useEffect(() => (isStoreOpen ? watchAppLifecycle() : undefined), [isStoreOpen]);
}

function watchAppLifecycle(): () => void {
  const subscription = subscribeNativeAppState(({ state, source }) => {
    if (state === "inactive") tellScreens(RELEASE_RESOURCES_EVENT, "background");
    else tellScreens(RESTORE_RESOURCES_EVENT, source);
    // The phone may end the application while nobody looks, or may have slept through a retry.
    requestOutboxSync();
  });
  const saveMemory = () => tellScreens(RELEASE_RESOURCES_EVENT, "memory-pressure");
  window.addEventListener("quorvi:native-memory-pressure", saveMemory);
  return () => {
    void subscription.then((unsubscribe) => unsubscribe());
    window.removeEventListener("quorvi:native-memory-pressure", saveMemory);
  };
}

/** Tells the screens, which keep what they show. */
function tellScreens(event: string, reason: string): void {
  window.dispatchEvent(new CustomEvent(event, { detail: { reason, preserveVisualState: true } }));
}

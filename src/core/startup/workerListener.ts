import { type ForwardedPush, NOTICE_TAPPED, WINDOW_QUESTION, type WindowDuty } from "../runtime/workerMessages";
import { queueNotificationNavigation } from "./nativeNotificationTaps";

const pushListeners = new Set<(push: ForwardedPush) => void>();

/** Answers the offline worker from the first moment on: a tap can be what opened this window. */
export function listenToOfflineWorker({ runsShell }: Pick<WindowDuty, "runsShell">): void {
  const workers = navigator.serviceWorker;
  workers?.addEventListener("message", ({ data, ports }) => {
    if (data?.type === WINDOW_QUESTION) {
      ports[0]?.postMessage({ runsShell, hearsPushes: pushListeners.size > 0 } satisfies WindowDuty);
    } else if (data?.type === NOTICE_TAPPED) {
      queueNotificationNavigation({ url: data.url, data: data.data });
    } else if (data?.isFirebaseMessaging) {
      for (const listener of pushListeners) listener(data);
      ports[0]?.postMessage(pushListeners.size > 0);
    }
  });
  // Otherwise messages would wait until the page is read to its end.
  workers?.startMessages();
}

/**
 * The pushes that come while this window is in view. As long as nobody listens, the system shows them. Gives back how to
 * stop.
 */
export function subscribeForwardedPushes(listener: (push: ForwardedPush) => void): () => void {
  pushListeners.add(listener);
  return () => pushListeners.delete(listener);
}

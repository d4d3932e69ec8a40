import { trackNotificationDispatch } from "../diagnostics/firestoreDebug/panelTrackers";
import { callableClientSettings } from "./callableClientSettings";
import { createNotificationDispatchClient } from "./notificationDispatchClient";

/** Stands apart from the clients that the sale screen loads: nobody is notified before somebody has done something. */
export const notificationDispatchClient = createNotificationDispatchClient({
  ...callableClientSettings,
  onDispatchResult: trackNotificationDispatch,
});

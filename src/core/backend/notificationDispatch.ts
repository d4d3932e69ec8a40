import { trackNotificationDispatch } from "../diagnostics/firestoreDebug/panelTrackers";
import { callableClientSettings } from "./backendClients";
import { createNotificationDispatchClient } from "./notificationDispatchClient";

/** Apart from the other clients, which every start loads: nobody is notified before somebody has done something. */
export const notificationDispatchClient = createNotificationDispatchClient({
  ...callableClientSettings,
  onDispatchResult: trackNotificationDispatch,
});

import { useShellAlerts } from "./alerts";
import { useCustomOrderTimers } from "./customOrderTimers";
import { usePushRegistrationRefresh } from "./registrationRefresh";

/** What has to do with notices, once the store is open and its page answers. */
export default function NotificationServices() {
  usePushRegistrationRefresh();
  useShellAlerts();
  useCustomOrderTimers();
  return null;
}

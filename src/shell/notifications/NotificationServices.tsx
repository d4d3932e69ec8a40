import { useShellAlerts } from "./alerts";
import { useCustomOrderTimers } from "./customOrderTimers";
import { useCountedWork } from "./pendingCounts";
import { usePushRegistrationRefresh } from "./registrationRefresh";

/** Who hears of what, and what waits for somebody, once the store is open and its page answers. */
export default function NotificationServices() {
  usePushRegistrationRefresh();
  useShellAlerts();
  useCustomOrderTimers();
  useCountedWork();
  return null;
}

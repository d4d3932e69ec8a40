import type { ReactNode } from "react";
import { useStoreCredit } from "../loading/useStoreCredit";
import { useShellAlerts } from "./alerts";
import { useCustomOrderTimers } from "./customOrderTimers";
import { NotificationPrompts } from "./NotificationPrompts";
import { useNativeCreditReminders } from "./nativeCreditReminders";
import { useNativeCustomOrderReminders } from "./nativeCustomOrderReminders";
import { useCountedWork } from "./pendingCounts";
import { usePushRegistrationRefresh } from "./registrationRefresh";
import { useRequestAnswers } from "./requestAnswers";

/** Who hears of what, and what waits for somebody, once the store is open and its page answers. */
export function NotificationServices(): ReactNode {
  usePushRegistrationRefresh();
  useShellAlerts();
  useRequestAnswers();
  useCustomOrderTimers();
  useStoreCredit();
  useNativeCreditReminders();
  useNativeCustomOrderReminders();
  useCountedWork();
  return <NotificationPrompts />;
}

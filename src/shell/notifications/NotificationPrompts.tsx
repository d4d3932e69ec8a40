import { useGate } from "../gates/useGate";
import { useDeviceScope } from "../state/deviceScope";
import { useChatTabsPrompt } from "./chatTabsPrompt";
import { FirstRunCard } from "./FirstRunCard";

/** What offers notices to somebody who hasn't decided about them. Nothing here asks the system before a tap. */
export function NotificationPrompts() {
  const isStoreOpen = useGate() === "open";
  useChatTabsPrompt(isStoreOpen);
  const { identity, storeId } = useDeviceScope();
  return isStoreOpen ? <FirstRunCard key={`${identity}:${storeId}`} /> : null;
}

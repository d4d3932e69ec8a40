import { useGate } from "../gates/useGate";
import { useDeviceScope } from "../state/deviceScope";
import { useChatTabsPrompt } from "./chatTabsPrompt";
import { CreditNotices } from "./DueCreditsDialog";
import { FirstRunCard } from "./FirstRunCard";

/** What opens by itself over an open store. Nothing here asks the system for notices before a tap. */
export function NotificationPrompts() {
  const isStoreOpen = useGate() === "open";
  useChatTabsPrompt(isStoreOpen);
  const { identity, storeId } = useDeviceScope();
  if (!isStoreOpen) return null;
  return (
    <>
      <FirstRunCard key={`${identity}:${storeId}`} />
      <CreditNotices />
    </>
  );
}

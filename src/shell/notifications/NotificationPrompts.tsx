import { useGate } from "../gates/useGate";
import { useDeviceScope } from "../state/deviceScope";
import { useChatTabsPrompt } from "./chatTabsPrompt";
import { CreditNotices } from "./DueCreditsDialog";
import { FirstRunCard } from "./FirstRunCard";

/** What opens by itself over an open store. Nothing here asks the system for notices before a tap. */
export function NotificationPrompts() {
  const isStoreOpen = useGate() === "open";
  const { identity, storeId } = useDeviceScope();
  if (!isStoreOpen) return null;
  return (
    <>
      <ChatTabsPrompt />
      <FirstRunCard key={`${identity}:${storeId}`} />
      <CreditNotices />
    </>
  );
}

/** By itself, so that a change of page draws nothing else again. */
function ChatTabsPrompt() {
  useChatTabsPrompt();
  return null;
}

import { useGate } from "../gates/useGate";
import { useDeviceScope } from "../state/deviceScope";
import { useChatTabsPrompt } from "./chatTabsPrompt";
import { CreditNotices } from "./DueCreditsDialog";
import { FirstRunCard } from "./FirstRunCard";

/** Prompts that open by themselves over an open store. None asks for the system's permission before a tap. */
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

/** A component of its own, so that a change of page redraws nothing else. */
function ChatTabsPrompt() {
  useChatTabsPrompt();
  return null;
}

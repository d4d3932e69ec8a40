import { CalendarSearch, EllipsisVertical, Search } from "lucide-react";
import { useRef } from "react";
import { useMenuKeys } from "../../ui/gestures/useMenuKeys";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { MenuEntries } from "../../ui/menu/MenuEntries";
import { placeUnderButton } from "../../ui/menu/placeUnderButton";
import { ChatButton } from "../app/ChatButton";
import { type ChatStore, closeOverlays, openOverlay, useChat, useChatStore } from "../app/chatState";
import { toChatDateKey } from "../records/chatDays";
import type { ChatThread } from "../records/chatThread";

const LABEL = "Opciones del chat";

/** What else one can do with the open conversation. A host may put its own there. */
export function ConversationMenu({ thread }: { thread: ChatThread }) {
  const store = useChatStore();
  const isOpen = useChat(({ overlays }) => "activeChatMenu" in overlays);
  const box = useRef<HTMLDivElement>(null);
  useMenuKeys(box, isOpen);
  const closeMenu = () => closeOverlays(store, "activeChatMenu");
  return (
    <div ref={box} data-quorvi-context-menu="true" className="shrink-0">
      <ChatButton
        label={LABEL}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => (isOpen ? closeMenu() : openOverlay(store, "activeChatMenu", true))}
      >
        <EllipsisVertical size={20} aria-hidden />
      </ChatButton>
      {isOpen && (
        <FloatingMenu aria-label={LABEL} place={placeUnderButton} className="w-64">
          <MenuContent thread={thread} closeMenu={closeMenu} />
        </FloatingMenu>
      )}
    </div>
  );
}

function MenuContent({ thread, closeMenu }: { thread: ChatThread; closeMenu: () => void }) {
  const store = useChatStore();
  const renderOwn = useChat(({ host }) => host.renderActiveChatMenuActions);
  if (renderOwn) return renderOwn({ activeChat: thread, closeMenu });
  const entries = [
    { label: "Buscar en chat", icon: Search, open: () => openMessageSearch(store) },
    { label: "Buscar por fecha", icon: CalendarSearch, open: () => openDateSearch(store) },
  ];
  return <MenuEntries entries={entries} onClose={closeMenu} />;
}

/** Also where it is open already: then at its first hit again. */
export function openMessageSearch(store: ChatStore): void {
  const { query = "" } = store.getState().overlays.messageSearch ?? {};
  openOverlay(store, "messageSearch", { query, position: 0 });
  requestAnimationFrame(() =>
    document.querySelector<HTMLElement>("[data-quorvi-chat-message-search='true'] input")?.focus(),
  );
}

const openDateSearch = (store: ChatStore): void =>
  openOverlay(store, "messageDateSearch", { date: toChatDateKey(Date.now()) });

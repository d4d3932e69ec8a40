/*
 * Offers two ways to search the open conversation, by text or by date, unless the host renders its
 * own entries. Both ways only open an overlay in the store, and other components draw it. The
 * search by text is also exported, so that other controls can start it.
 */
import { CalendarSearch, Search } from "lucide-react";
import { MenuEntries } from "../../ui/menu/MenuEntries";
import { ChatMenu } from "../app/ChatMenu";
import { type ChatStore, openOverlay, useChat, useChatStore } from "../app/chatState";
import { toChatDateKey } from "../records/chatDays";
import type { ChatThread } from "../records/chatThread";

/** The menu with further actions for the open conversation. The host can replace its entries. */
export const ConversationMenu = ({ thread }: { thread: ChatThread }) => (
  <ChatMenu name="activeChatMenu" label="Opciones del chat">
    {(closeMenu) => <MenuContent thread={thread} closeMenu={closeMenu} />}
  </ChatMenu>
);

function MenuContent({ thread, closeMenu }: { thread: ChatThread; closeMenu: () => void }) {
  const store = useChatStore();
  const renderOwn = useChat(({ host }) => host.renderActiveChatMenuActions);
  // The host's entries receive closeMenu and have to call it themselves, since MenuEntries isn't
  // used for them.
  if (renderOwn) return renderOwn({ activeChat: thread, closeMenu });
  const entries = [
    { label: "Buscar en chat", icon: Search, open: () => openMessageSearch(store) },
    { label: "Buscar por fecha", icon: CalendarSearch, open: () => openDateSearch(store) },
  ];
  return <MenuEntries entries={entries} onClose={closeMenu} />;
}

/** Opens the search. If it is already open, it goes back to its first result. */
export function openMessageSearch(store: ChatStore): void {
  const { query = "" } = store.getState().overlays.messageSearch ?? {};
  // Keeps the words already typed and resets only the position. With "hola" at position 4, the
  // search stays at "hola" and returns to position 0.
  openOverlay(store, "messageSearch", { query, position: 0 });
  // The field may not exist until React has rendered the overlay, so the focus waits for the next
  // frame. If there is no field by then, nothing happens.
  requestAnimationFrame(() =>
    document.querySelector<HTMLElement>("[data-quorvi-chat-message-search='true'] input")?.focus(),
  );
}

const openDateSearch = (store: ChatStore): void =>
  openOverlay(store, "messageDateSearch", { date: toChatDateKey(Date.now()) });

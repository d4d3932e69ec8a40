/*
 * Builds the bar above the conversations: a way back, the current person, a button for a new chat
 * and a menu. The host's settings decide whether the way back and the new chat button appear. The
 * buttons don't hold any state of their own but open overlays in the chat's store, where the
 * dialogs find their mode or person.
 */
import { SquarePen, UserRoundPen, X } from "lucide-react";
import { BackButton } from "../../ui/controls/BackButton";
import { MenuEntries } from "../../ui/menu/MenuEntries";
import { ChatButton } from "../app/ChatButton";
import { ChatMenu } from "../app/ChatMenu";
import { openOverlay, useChat, useChatStore } from "../app/chatState";
import { ChatAvatar } from "./ChatAvatar";

/** Shows the current person, with buttons for a new conversation and for their own details. */
export function ThreadListHeader() {
  const store = useChatStore();
  const onBack = useChat(({ host }) => host.onBack);
  const mayBegin = useChat(({ host }) => host.enableNewChats);
  return (
    <header className="flex items-center gap-1 px-4 py-2">
      {onBack && <BackButton label="Volver" onClick={onBack} className="mr-0" />}
      <CurrentUserButton />
      {mayBegin && (
        <ChatButton label="Nuevo chat" onClick={() => openOverlay(store, "newChatModal", "direct")} className="-mr-2">
          <SquarePen size={20} strokeWidth={1.8} aria-hidden />
        </ChatButton>
      )}
      <MainMenu />
    </header>
  );
}

/**
 * Opens the person's details for viewing, whereas the menu opens the same "profile" overlay for
 * editing. Without a current user only this button is missing, and the rest of the header stays.
 */
function CurrentUserButton() {
  const store = useChatStore();
  const title = useChat(({ host }) => host.title);
  const currentUser = useChat((state) => state.currentUser);
  if (!currentUser) return null;
  return (
    <button
      type="button"
      onClick={() => openOverlay(store, "profile", { user: currentUser, isEditing: false })}
      className="flex min-h-13 min-w-0 flex-1 items-center gap-3 rounded-control text-left"
    >
      <ChatAvatar name={currentUser.name} picture={currentUser.avatar} />
      <span className="min-w-0">
        <span className="block truncate font-semibold text-input">{currentUser.name}</span>
        <span className="block truncate text-muted text-small">{title}</span>
      </span>
    </button>
  );
}

function MainMenu() {
  const store = useChatStore();
  // The user is read from the store at the moment of the click, so the menu needn't render again
  // when the person changes, and the overlay still gets the latest details. Without a current user
  // the entry does nothing.
  const editOwnProfile = () => {
    const { currentUser } = store.getState();
    if (currentUser) openOverlay(store, "profile", { user: currentUser, isEditing: true });
  };
  // The last entry has an empty action, since its only purpose is to close the menu. The closing
  // itself is left to `MenuEntries`, which receives `close`.
  return (
    <ChatMenu name="mainMenu" label="Menú" className="-mr-2">
      {(close) => (
        <MenuEntries
          onClose={close}
          entries={[
            { label: "Ajustes de perfil", icon: UserRoundPen, open: editOwnProfile },
            { label: "Cerrar menu", icon: X, open: () => {}, startsGroup: true },
          ]}
        />
      )}
    </ChatMenu>
  );
}

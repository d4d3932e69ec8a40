/*
 * Draws the bar above the messages, with the way back, the other side's name and status, and the
 * menu. The thread, the users and the current user come from the chat store, and names and status
 * are derived from them on each render. A press on the middle goes to showDetails, which lets the
 * host answer first, while a long press goes to the same search that the menu opens. Closing the
 * thread empties the selection, after which the header renders nothing.
 */
import { ArrowLeft } from "lucide-react";
import { armGhostClickGuard } from "../../ui/gestures/ghostClickGuard";
import { useLongPress } from "../../ui/gestures/useLongPress";
import { type ChatStore, closeThread, getOpenThread, openOverlay, useChat, useChatStore } from "../app/chatState";
import type { ChatThread } from "../records/chatThread";
import { ThreadAvatar } from "../threads/ChatAvatar";
import { describeMembers, getOtherPerson, getThreadName, isSomebodyTyping } from "../threads/threadRules";
import { usePresence } from "../threads/usePresence";
import { ConversationMenu, openMessageSearch } from "./ConversationMenu";

const HOLD_MS = 500;
const HOLD_CANCEL_PX = 32;

/** Shows who the conversation is with. Pressing it opens more information, and holding it opens the search. */
export function ConversationHeader() {
  const store = useChatStore();
  const thread = useChat(getOpenThread);
  const users = useChat((state) => state.users);
  const currentUser = useChat((state) => state.currentUser);
  const { getLongPressProps } = useLongPress({
    source: "chatHeaderLongPress",
    delay: HOLD_MS,
    cancelDistance: HOLD_CANCEL_PX,
    getVisualTarget: () => "[data-quorvi-chat-message-search]",
    onLongPress: () => openMessageSearch(store),
  });
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // on each render, with or without a thread.
  if (!thread) return null;
  return (
    <header
      data-quorvi-chat-conversation-header="true"
      className="flex min-h-16 shrink-0 items-center border-line border-b bg-surface pr-2 pl-1 md:pl-3"
    >
      <BackArrow />
      <button
        type="button"
        {...getLongPressProps({ context: "chat-header", id: thread.id })}
        data-quorvi-chat-header-button="true"
        data-quorvi-long-press-context="chat-header"
        onClick={() => showDetails(store, thread)}
        className="-outline-offset-2 flex min-w-0 flex-1 items-center gap-3 self-stretch rounded-control px-1 text-left"
      >
        <ThreadAvatar thread={thread} className="size-10" />
        <span className="min-w-0 flex-1">
          <span className="block truncate font-semibold text-input">
            {getThreadName(thread, { users, currentUser })}
          </span>
          <StatusLine thread={thread} />
        </span>
      </button>
      <ConversationMenu thread={thread} />
    </header>
  );
}

/**
 * The arrow on phones. It reacts to the first touch, because the keyboard may be closing and would move it away from
 * the finger.
 */
function BackArrow() {
  const store = useChatStore();
  // One press can set off several of the handlers below, first the pointer, then touch, mouse and
  // click. Closing must therefore be harmless when it is repeated.
  const close = () => closeThread(store);
  return (
    <button
      type="button"
      aria-label="Volver a los chats"
      data-quorvi-chat-mobile-back="true"
      onPointerDown={({ nativeEvent }) => {
        // The click that follows would press what is below.
        armGhostClickGuard(nativeEvent);
        close();
      }}
      onTouchStart={(event) => {
        event.stopPropagation();
        close();
      }}
      onMouseDown={(event) => {
        event.stopPropagation();
        close();
      }}
      onClick={(event) => {
        // A press by the keyboard sends a click without any pointer event, so the button needs
        // this handler too. Like the touch and mouse handlers, it keeps the event from the
        // elements around the button.
        event.stopPropagation();
        close();
      }}
      className="grid h-11 w-10 shrink-0 place-items-center rounded-control md:hidden"
    >
      <ArrowLeft size={21} aria-hidden />
    </button>
  );
}

/**
 * Picks one line in a fixed order: typing comes before everything else, then a group describes its
 * members, and a direct chat shows the other person's presence. If that presence is empty, the
 * line reads "Disponible".
 */
function StatusLine({ thread }: { thread: ChatThread }) {
  const users = useChat((state) => state.users);
  const currentUser = useChat((state) => state.currentUser);
  const person = getOtherPerson(thread, { users, currentUser });
  // Read before the check for typing, although that case doesn't use it, because a hook may not be
  // skipped by an early return.
  const presence = usePresence(person);
  if (isSomebodyTyping(thread, { currentUser })) {
    return <span className="block truncate text-good text-small">escribiendo...</span>;
  }
  const isGroup = thread.type === "group";
  // Of somebody who has left nothing is said.
  const status = isGroup ? describeMembers(thread, users) : person && (presence || "Disponible");
  return <span className="block truncate text-muted text-small">{status}</span>;
}

function showDetails(store: ChatStore, thread: ChatThread): void {
  // Reads the store at the moment of the press, so a handler that the host has replaced since the
  // last render is still the one that is called.
  const state = store.getState();
  const { onConversationHeaderClick } = state.host;
  // A handler from the host replaces the chat's own panel entirely. The participant it receives
  // may be missing, for example when the other person is no longer known.
  if (onConversationHeaderClick)
    onConversationHeaderClick({ chat: thread, participant: getOtherPerson(thread, state) });
  else openOverlay(store, "chatInfo", { tab: "media" });
}

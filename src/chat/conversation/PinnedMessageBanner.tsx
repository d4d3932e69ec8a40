/*
 * Shows one of the open thread's pinned messages and steps through them by a turn counter that the
 * chat store keeps for each thread. A press highlights the current message and stores the next
 * turn, and the changed state then renders the following message. It renders nothing without an
 * open thread or a pinned message that can be found.
 */
import { Pin, X } from "lucide-react";
import { ChatButton } from "../app/ChatButton";
import { getOpenThread, useChat, useChatStore } from "../app/chatState";
import { highlightMessage } from "../messages/highlightMessage";
import { pinMessage } from "../messages/messageActions";
import { listPinned } from "../messages/messageChanges";
import { describeChatMessage } from "../records/chatMessage";

/**
 * Shows the messages that this person has pinned, one at a time. Each press scrolls to the message and moves on to the
 * next.
 */
export function PinnedMessageBanner() {
  const store = useChatStore();
  const thread = useChat(getOpenThread);
  const userId = useChat(({ currentUser }) => currentUser?.id ?? "");
  const turn = useChat(({ pinTurns, openThreadId }) => pinTurns[openThreadId] ?? 0);
  if (!thread) return null;
  const pinnedIds = listPinned(thread, userId);
  // Drops pinned ids that have no message in the thread, so the count in the label covers only
  // what can be shown.
  const pinned = pinnedIds.flatMap((id) => thread.messages.find((message) => message.id === id) ?? []);
  // The stored turn may equal or exceed the length, after the last message or an unpinning: with
  // three pinned, turn 3 gives position 0. With none pinned the result is NaN, which finds no
  // message, so the banner disappears.
  const position = turn % pinned.length;
  const message = pinned[position];
  if (!message) return null;
  const showNext = () => {
    highlightMessage(store, message.id);
    store.setState(({ pinTurns }) => ({ pinTurns: { ...pinTurns, [thread.id]: position + 1 } }));
  };
  return (
    <div className="flex shrink-0 items-center border-line border-b bg-surface pr-2">
      <button
        type="button"
        onClick={showNext}
        className="flex min-h-12 min-w-0 flex-1 items-center gap-3 px-4 text-left"
      >
        <Pin size={16} aria-hidden className="shrink-0 text-muted" />
        <span className="min-w-0 flex-1">
          <span className="block font-semibold text-caption">
            Mensaje anclado{pinned.length > 1 && ` (${position + 1}/${pinned.length})`}
          </span>
          <span className="block truncate text-muted text-small">{describeChatMessage(message)}</span>
        </span>
      </button>
      <ChatButton label="Desanclar mensaje" onClick={() => pinMessage(store, message)}>
        <X size={18} aria-hidden />
      </ChatButton>
    </div>
  );
}

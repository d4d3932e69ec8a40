/*
 * Filters the conversation's messages down to those the current user has saved and lists them as
 * buttons with author, time and a short description. Saving is personal, so two people can see
 * different lists for the same conversation. The list is worked out anew on each render and keeps
 * the order of the messages, so it has no state to be kept in step.
 */
import { Star } from "lucide-react";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { closeOverlays, useChat, useChatStore } from "../app/chatState";
import { nameAuthor } from "../composer/sendChatMessage";
import { highlightMessage } from "../messages/highlightMessage";
import { isSavedBy } from "../messages/messageChanges";
import { type ChatMessage, describeChatMessage, formatChatTime } from "../records/chatMessage";

/** Lists the messages that this person has saved in the conversation. Pressing one scrolls to it. */
export function SavedMessages({ messages }: { messages: readonly ChatMessage[] }) {
  const store = useChatStore();
  const users = useChat((state) => state.users);
  const ownId = useChat(({ currentUser }) => currentUser?.id ?? "");
  const saved = messages.filter((message) => isSavedBy(message, ownId));
  if (!saved.length) return <EmptyPlace text="No hay mensajes guardados" />;
  // The panel is closed before the message is highlighted, as it would otherwise cover the
  // conversation, wholly so on small screens.
  const show = (messageId: string) => {
    closeOverlays(store, "chatInfo");
    highlightMessage(store, messageId);
  };
  return (
    <ul className="divide-y divide-line">
      {saved.map((message) => (
        <li key={message.id}>
          <button
            type="button"
            onClick={() => show(message.id)}
            className="flex min-h-14 w-full items-center gap-3 py-2 text-left"
          >
            <Star size={18} strokeWidth={1.8} aria-hidden className="shrink-0 fill-current text-warn" />
            <span className="min-w-0 flex-1">
              <span className="flex gap-2 text-muted text-small">
                <span className="min-w-0 flex-1 truncate">{nameAuthor(message, users)}</span>
                <span className="shrink-0 tabular-nums">{formatChatTime(message.createdAt)}</span>
              </span>
              <span className="line-clamp-2">{describeChatMessage(message)}</span>
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
}

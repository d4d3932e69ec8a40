/*
 * Shows the author and a summary of the message in the store's reply overlay, and a button that
 * drops it. Both texts come from the helpers that quoteReply uses, so the bar matches the quote
 * that is sent.
 */
import { X } from "lucide-react";
import { ChatButton } from "../app/ChatButton";
import { closeOverlays, useChat, useChatStore } from "../app/chatState";
import { describeChatMessage } from "../records/chatMessage";
import { nameAuthor } from "./sendChatMessage";

/** Shows the message that the next one replies to. */
export function ReplyBar() {
  const store = useChatStore();
  const reply = useChat(({ overlays }) => overlays.reply);
  const users = useChat((state) => state.users);
  // Sending closes the overlay as well, which makes the bar disappear.
  if (!reply) return null;
  return (
    <div className="flex items-center gap-2 border-line border-b py-1 pr-2 pl-4">
      <div className="min-w-0 flex-1 border-(--chat-primary-color) border-l-4 pl-2 text-small">
        <p className="truncate font-semibold">Respondiendo a {nameAuthor(reply, users)}</p>
        <p className="truncate text-muted">{describeChatMessage(reply)}</p>
      </div>
      <ChatButton label="Quitar respuesta" keepsKeyboard onClick={() => closeOverlays(store, "reply")}>
        <X size={18} aria-hidden />
      </ChatButton>
    </div>
  );
}

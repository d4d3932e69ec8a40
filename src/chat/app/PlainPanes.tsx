/*
 * Renders up to the last 50 messages of the open conversation as plain paragraphs.
 */
import { describeChatMessage } from "../records/chatMessage";
import { getOpenThread, useChat } from "./chatState";

export function PlainConversation() {
  const thread = useChat(getOpenThread);
  return thread?.messages.slice(-50).map((message) => <p key={message.id}>{describeChatMessage(message)}</p>);
}

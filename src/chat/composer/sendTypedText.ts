import { type ChatStore, getOpenThread } from "../app/chatState";
import { sendChatMessage } from "./sendChatMessage";

export function sendTypedText(store: ChatStore): void {
  const state = store.getState();
  const thread = getOpenThread(state);
  const text = state.composerText.trim();
  if (!text || !thread) return;
  store.setState({ composerText: "" });
  sendChatMessage(store, thread.id, { type: "text", text });
}

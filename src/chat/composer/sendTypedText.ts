import { type ChatStore, getOpenThread, showChatToast } from "../app/chatState";
import { sendChatMessage } from "./sendChatMessage";

/** Many pages. A pasted file would fill the record that holds all chats, and hold up whatever is written after it. */
const LONGEST_TEXT = 20_000;

/** Whether a message may be so long; else the chat says why not. */
export function acceptText(store: ChatStore, text: string): boolean {
  if (text.length <= LONGEST_TEXT) return true;
  showChatToast(store, "El mensaje es muy largo. Envíalo como documento o en partes.");
  return false;
}

export function sendTypedText(store: ChatStore): void {
  const state = store.getState();
  const thread = getOpenThread(state);
  const text = state.composerText.trim();
  if (!text || !thread || !acceptText(store, text)) return;
  store.setState({ composerText: "" });
  sendChatMessage(store, thread.id, { type: "text", text });
}

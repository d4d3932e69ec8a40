import { type ChatStore, getOpenThread, showChatToast } from "../app/chatState";
import { sendChatMessage } from "./sendChatMessage";

/**
 * This is enough for several pages. A pasted file would fill the record that contains all chats, and hold back all
 * later messages.
 */
const LONGEST_TEXT = 20_000;

/** Returns false when the text is too long, after telling the person. */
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

import { type ChatStore, getOpenThread } from "../app/chatState";

const HIGHLIGHT_MS = 1_500;

/**
 * Scrolls to a message of the open conversation and highlights it for a moment. Does nothing when the message doesn't
 * exist.
 */
export function highlightMessage(store: ChatStore, id: string, ms = HIGHLIGHT_MS): void {
  if (!getOpenThread(store.getState())?.messages.some((message) => message.id === id)) return;
  const highlighted = { id };
  store.setState({ highlighted });
  setTimeout(() => {
    if (store.getState().highlighted === highlighted) store.setState({ highlighted: null });
  }, ms);
}

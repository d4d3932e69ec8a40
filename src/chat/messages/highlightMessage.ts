import { type ChatStore, getOpenThread } from "../app/chatState";

const HIGHLIGHT_MS = 1_500;

/** Brings a message of the open conversation into sight, however far above, and tints it. What isn't there does nothing. */
export function highlightMessage(store: ChatStore, id: string, ms = HIGHLIGHT_MS): void {
  if (!getOpenThread(store.getState())?.messages.some((message) => message.id === id)) return;
  const highlighted = { id };
  store.setState({ highlighted });
  setTimeout(() => {
    if (store.getState().highlighted === highlighted) store.setState({ highlighted: null });
  }, ms);
}

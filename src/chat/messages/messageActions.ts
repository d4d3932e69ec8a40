import type { PressPoint } from "../../ui/gestures/longPressInput";
import {
  type ChatStore,
  changeMessage,
  changeThread,
  getOpenThread,
  openOverlay,
  SILENTLY,
  showChatToast,
} from "../app/chatState";
import type { ChatMessage } from "../records/chatMessage";
import { noteView, togglePinned, toggleReaction, toggleSaved } from "./messageChanges";

/** The actions for a message of the open conversation. */

export const findMessage = (store: ChatStore, id: string): ChatMessage | undefined =>
  getOpenThread(store.getState())?.messages.find((message) => message.id === id);

/** The space that the menu needs to the right of and below the point where it opens. */
const MENU_ROOM_PX = { width: 250, height: 430 };
const EDGE_PX = 10;

/** Opens the menu at the point that was pressed, moved as far as needed to fit into the window. */
export function openMessageMenu(store: ChatStore, id: string, { x, y }: PressPoint): void {
  const message = findMessage(store, id);
  if (!message) return;
  const keepIn = (place: number, farthest: number) => Math.max(EDGE_PX, Math.min(place, farthest));
  openOverlay(store, "messageContextMenu", {
    message,
    x: keepIn(x, innerWidth - MENU_ROOM_PX.width),
    y: keepIn(y, innerHeight - MENU_ROOM_PX.height),
  });
}

export function reactToMessage(store: ChatStore, message: ChatMessage, emoji: string): void {
  const userId = getUserId(store);
  void changeMessage(store, locate(store, message), (current) => toggleReaction(current, userId, emoji));
}

export async function saveMessage(store: ChatStore, message: ChatMessage): Promise<void> {
  const userId = getUserId(store);
  const failure = "No se pudo guardar el mensaje";
  const place = locate(store, message);
  if (await changeMessage(store, place, (current) => toggleSaved(current, userId), failure)) {
    showChatToast(store, "Estado de guardado cambiado");
  }
}

export async function pinMessage(store: ChatStore, message: ChatMessage): Promise<void> {
  const userId = getUserId(store);
  const { threadId, messageId } = locate(store, message);
  const pin = () =>
    changeThread(store, threadId, (thread) => togglePinned(thread, userId, messageId), "No se pudo anclar");
  if (await pin()) showChatToast(store, "Mensaje anclado actualizado");
}

/** Shows a photo that each person can see only once, and records that this person has seen it. */
export function openOnce(store: ChatStore, message: ChatMessage): void {
  const userId = getUserId(store);
  openOverlay(store, "viewOnceImage", message.fileUrl);
  void changeMessage(store, locate(store, message), (current) => noteView(current, userId), SILENTLY);
}

const getUserId = (store: ChatStore): string => store.getState().currentUser?.id ?? "";

const locate = (store: ChatStore, { id }: ChatMessage) => ({
  threadId: store.getState().openThreadId,
  messageId: id,
});

/*
 * Checks the room for a picked file, reads it and hands it to sendChatMessage, which measures the
 * finished data URL again. The first check spares reading a file that can't fit.
 */
import { type ChatStore, closeOverlays, showChatToast } from "../app/chatState";
import {
  describeFullChat,
  measureAttachmentRoom,
  PHOTO_BYTES,
  readFileAsDataUrl,
  readPhoto,
  toAddressLength,
} from "./attachments";
import { quoteReply, sendChatMessage } from "./sendChatMessage";

export type PickedKind = "photo" | "viewOncePhoto" | "document";

/** Sends a file to the conversation where it was chosen, even if another one is open when the file has been read. */
export async function sendFile(store: ChatStore, file: File, kind: PickedKind): Promise<void> {
  const state = store.getState();
  const { openThreadId } = state;
  const type = kind === "document" ? "file" : "image";
  const room = measureAttachmentRoom(state, openThreadId);
  const length = type === "image" ? PHOTO_BYTES : toAddressLength(file.size);
  if (length > room) return showChatToast(store, describeFullChat(type, room));
  // The reply is taken before the slow read, when it still belongs to this conversation. Passing
  // it on, even as null, keeps sendChatMessage from closing a reply that was begun meanwhile.
  const replyTo = quoteReply(state);
  closeOverlays(store, "reply");
  try {
    const fileUrl = type === "image" ? await readPhoto(file) : await readFileAsDataUrl(file);
    const viewOnce = kind === "viewOncePhoto";
    await sendChatMessage(store, openThreadId, { type, fileUrl, fileName: file.name, viewOnce, viewedBy: [], replyTo });
  } catch {
    showChatToast(store, type === "image" ? "No se pudo leer la foto" : "No se pudo leer el documento");
  }
}

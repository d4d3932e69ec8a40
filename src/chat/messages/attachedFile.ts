/*
 * Turns the data URL of a message into a blob, then saves it to the device or shares it. Failures
 * of either step that follows the decoding end in a toast.
 */
import { readBase64AsBlob } from "../../core/native/fileContents";
import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";
import { shareFile } from "../../core/native/shareFile";
import { type ChatStore, showChatToast } from "../app/chatState";
import type { ChatMessage } from "../records/chatMessage";

type Attachment = Pick<ChatMessage, "fileUrl" | "fileName">;

/** Returns the photo, document or sound of a message as a file. */
function readAttachedFile({ fileUrl }: Pick<Attachment, "fileUrl">): Blob {
  // For "data:text/plain;base64,QUJD", `head` is "text/plain;base64" and `content` is "QUJD". A
  // URL of another form leaves both empty, which gives an empty blob.
  const [, head = "", content = ""] = /^data:([^,]*),(.*)$/is.exec(fileUrl) ?? [];
  const type = head.replace(/;base64$/i, "");
  // The two differ only if ";base64" was cut off. Other content is percent-encoded text.
  if (type !== head) return readBase64AsBlob(content, type) ?? new Blob([], { type });
  return new Blob([decodeURIComponent(content)], { type });
}

export async function saveToDevice(store: ChatStore, message: Attachment): Promise<void> {
  const blob = readAttachedFile(message);
  const file = { filename: nameFile(message), blob, mimeType: blob.type };
  // A rejection counts as not saved, so both kinds of failure lead to the same toast.
  const isSaved = await saveBlobFileToDownloads(file).then(
    ({ saved }) => saved,
    () => false,
  );
  if (!isSaved) showChatToast(store, "No se pudo guardar el archivo");
}

const nameFile = ({ fileName }: Attachment): string => fileName || `archivo_${Date.now()}`;

/** Shares the file itself, because browsers can't share a data URL. */
export async function shareAttachedFile(store: ChatStore, message: Attachment): Promise<void> {
  const title = message.fileName || "Compartir";
  const text = "Compartido desde Quorvi";
  const file = readAttachedFile(message);
  const shared = { file, filename: nameFile(message), title, text, dialogTitle: "Compartir" };
  // A rejection becomes "failed", which gets the general toast below. After "shared" there is
  // none.
  const outcome = await shareFile(shared).catch(() => "failed");
  if (outcome === "unavailable") showChatToast(store, "Tu navegador no soporta compartir nativo");
  else if (outcome !== "shared") showChatToast(store, "No se pudo compartir el archivo");
}

import {
  Copy,
  Download,
  Forward,
  type LucideProps,
  MessageCircleReply,
  Pencil,
  Pin,
  Reply,
  Share2,
  Star,
  TextSelect,
} from "lucide-react";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { type ChatStore, getOpenThread, openOverlay, showChatToast } from "../app/chatState";
import { type ChatMessage, isTextMessage } from "../records/chatMessage";
import { openDirectChat } from "../threads/newChats";
import { saveToDevice, shareAttachedFile } from "./attachedFile";
import { pinMessage, saveMessage } from "./messageActions";
import { isEditable, isSavedBy, listPinned } from "./messageChanges";

const FilledStar = (props: LucideProps) => <Star {...props} fill="currentColor" />;
const FilledPin = (props: LucideProps) => <Pin {...props} fill="currentColor" />;

/** Lists what this person can do with a message of the open conversation, besides reacting to it. */
export function listMessageEntries(store: ChatStore, message: ChatMessage): MenuEntry[] {
  const state = store.getState();
  const thread = getOpenThread(state);
  const { features, currentUser } = state;
  if (!thread || !currentUser) return [];
  const { type, text } = message;
  const isSaved = isSavedBy(message, currentUser.id);
  const isPinned = listPinned(thread, currentUser.id).includes(message.id);
  const isText = isTextMessage(message);
  // The address is empty when it wasn't one that a chat may open.
  const hasContent = isText || message.fileUrl !== "";
  const isFile = !isText && hasContent && !message.viewOnce;
  const author = thread.type === "group" && message.senderId !== currentUser.id && state.users.get(message.senderId);
  const copy = () => {
    writeClipboardText(text).catch(() => {});
    showChatToast(store, "Mensaje copiado");
  };
  const entries: (MenuEntry | false | undefined)[] = [
    { label: "Responder", icon: Reply, open: () => openOverlay(store, "reply", message) },
    author && {
      label: "Responder en privado",
      icon: MessageCircleReply,
      open: () => {
        void openDirectChat(store, author);
        openOverlay(store, "reply", message);
      },
    },
    hasContent && { label: "Reenviar", icon: Forward, open: () => openOverlay(store, "forwardedMessage", message) },
    type === "text" && { label: "Copiar", icon: Copy, open: copy },
    isText && {
      label: "Seleccionar texto",
      icon: TextSelect,
      open: () => openOverlay(store, "selectableMessage", message),
    },
    features.enableSaving && {
      label: isSaved ? "Quitar guardado" : "Guardar mensaje",
      icon: isSaved ? FilledStar : Star,
      open: () => saveMessage(store, message),
    },
    features.enablePinning && {
      label: isPinned ? "Desanclar mensaje" : "Anclar mensaje",
      icon: isPinned ? FilledPin : Pin,
      open: () => pinMessage(store, message),
    },
    features.enableMessageEditing &&
      isEditable(message, thread, currentUser.id) && {
        label: "Editar",
        icon: Pencil,
        open: () => openOverlay(store, "editMessage", message),
      },
    isFile && {
      label: "Guardar dispositivo",
      icon: Download,
      startsGroup: true,
      open: () => void saveToDevice(store, message),
    },
    isFile && { label: "Compartir...", icon: Share2, open: () => void shareAttachedFile(store, message) },
  ];
  return entries.filter((entry) => typeof entry === "object");
}

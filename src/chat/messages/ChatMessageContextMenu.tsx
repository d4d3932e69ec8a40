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
import { type RefObject, type SyntheticEvent, useEffect, useRef } from "react";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import { OverlayPortal } from "../../ui/feedback/OverlayPortal";
import { armGhostClickGuard } from "../../ui/gestures/ghostClickGuard";
import { matchesMedia } from "../../ui/gestures/longPressInput";
import { useMenuKeys } from "../../ui/gestures/useMenuKeys";
import { MenuEntries, type MenuEntry } from "../../ui/menu/MenuEntries";
import {
  type ChatOverlays,
  type ChatStore,
  closeOverlays,
  getOpenThread,
  openOverlay,
  showChatToast,
  useChat,
  useChatStore,
} from "../app/chatState";
import type { ChatMessage } from "../records/chatMessage";
import { openDirectChat } from "../threads/newChats";
import { saveToDevice, shareAttachedFile } from "./attachedFile";
import { findMessage, pinMessage, reactToMessage, saveMessage } from "./messageActions";
import { chatReactionEmojis, isEditable, isSavedBy, listPinned } from "./messageChanges";

/** What one can do with a message, at the point where it was pressed. */
export function ChatMessageContextMenu() {
  const menu = useChat(({ overlays }) => overlays.messageContextMenu);
  return menu && <OpenMenu key={menu.message.id} {...menu} />;
}

function OpenMenu({ message: pressed, x, y }: ChatOverlays["messageContextMenu"]) {
  const store = useChatStore();
  const message = findMessage(store, pressed.id) ?? pressed;
  const canReact = useChat(({ features }) => features.enableReactions);
  const menu = useRef<HTMLDivElement>(null);
  useMenuKeys(menu, true);
  useFocusInside(menu);
  const close = () => closeOverlays(store, "messageContextMenu");
  return (
    <OverlayPortal>
      <div
        data-quorvi-context-menu="true"
        className="fixed inset-0 z-600"
        onPointerDown={({ nativeEvent }) => {
          armGhostClickGuard(nativeEvent);
          close();
        }}
      >
        <div
          ref={menu}
          role="menu"
          tabIndex={-1}
          aria-label="Acciones del mensaje"
          data-quorvi-context-menu="true"
          data-quorvi-chat-message-context-menu="true"
          {...ownEvents}
          onContextMenu={(event) => event.preventDefault()}
          style={{ left: x, top: y, maxHeight: `calc(100dvh - ${y}px - 10px)` }}
          className="fixed w-60 min-w-55 overflow-y-auto overscroll-contain rounded-card border border-line bg-surface p-1 text-ink shadow-lg outline-none"
        >
          {canReact && <ReactionRow message={message} onClose={close} />}
          <MenuEntries entries={listEntries(store, message)} onClose={close} />
        </div>
      </div>
    </OverlayPortal>
  );
}

const stop = (event: SyntheticEvent) => event.stopPropagation();
/** What lies beneath hears nothing of a press in the menu. */
const ownEvents = { onPointerDown: stop, onMouseDown: stop, onTouchStart: stop, onClick: stop };

/** For arrow keys. On a phone it would close the keyboard of whoever is writing. */
function useFocusInside(menu: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    if (!matchesMedia("(hover: hover) and (pointer: fine)")) return;
    const before = document.activeElement;
    menu.current?.focus({ preventScroll: true });
    return () => {
      const isLost = !document.activeElement || document.activeElement === document.body;
      if (isLost && before instanceof HTMLElement) before.focus({ preventScroll: true });
    };
  }, [menu]);
}

function ReactionRow({ message, onClose }: { message: ChatMessage; onClose: () => void }) {
  const store = useChatStore();
  const userId = useChat(({ currentUser }) => currentUser?.id);
  const own = message.reactions.find((reaction) => reaction.userId === userId)?.emoji;
  return (
    <div className="mb-1 flex justify-between border-line border-b pb-1">
      {chatReactionEmojis.map((emoji) => (
        <button
          key={emoji}
          type="button"
          role="menuitemradio"
          aria-checked={emoji === own}
          aria-label={`Reaccionar con ${emoji}`}
          onClick={() => {
            onClose();
            reactToMessage(store, message, emoji);
          }}
          className="grid size-9 place-items-center rounded-full text-title hover:bg-surface-2 aria-checked:bg-line"
        >
          {emoji}
        </button>
      ))}
    </div>
  );
}

const FilledStar = (props: LucideProps) => <Star {...props} fill="currentColor" />;
const FilledPin = (props: LucideProps) => <Pin {...props} fill="currentColor" />;

function listEntries(store: ChatStore, message: ChatMessage): MenuEntry[] {
  const state = store.getState();
  const thread = getOpenThread(state);
  const { features, currentUser } = state;
  if (!thread || !currentUser) return [];
  const { type, text } = message;
  const isSaved = isSavedBy(message, currentUser.id);
  const isPinned = listPinned(thread, currentUser.id).includes(message.id);
  const isFile = type !== "text" && type !== "authorization" && !message.viewOnce;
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
        openOverlay(store, "reply", message);
        void openDirectChat(store, author);
      },
    },
    { label: "Reenviar", icon: Forward, open: () => openOverlay(store, "forwardedMessage", message) },
    type === "text" && { label: "Copiar", icon: Copy, open: copy },
    (type === "text" || type === "authorization") && {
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
      open: () => void saveToDevice(message),
    },
    isFile && { label: "Compartir...", icon: Share2, open: () => void shareAttachedFile(store, message) },
  ];
  return entries.filter((entry) => typeof entry === "object");
}

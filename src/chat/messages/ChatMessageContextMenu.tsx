/*
 * Shows a menu at the stored point for the message held in the chat's overlay state, and shows
 * nothing while there is none. The menu lies in a layer that covers the window: a press on the
 * layer closes it, while presses inside are stopped before they get there. Reactions and entries
 * are given the same `close`, which clears the overlay state and so unmounts the menu. Unmounting
 * also gives the focus back if it would otherwise be lost.
 */
import { type RefObject, type SyntheticEvent, useEffect, useRef } from "react";
import { OverlayPortal } from "../../ui/feedback/OverlayPortal";
import { armGhostClickGuard } from "../../ui/gestures/ghostClickGuard";
import { matchesMedia } from "../../ui/gestures/longPressInput";
import { useMenuKeys } from "../../ui/gestures/useMenuKeys";
import { MenuEntries } from "../../ui/menu/MenuEntries";
import { type ChatOverlays, closeOverlays, useChat, useChatStore } from "../app/chatState";
import type { ChatMessage } from "../records/chatMessage";
import { findMessage, reactToMessage } from "./messageActions";
import { chatReactionEmojis } from "./messageChanges";
import { listMessageEntries } from "./messageEntries";

/** The menu of a message. It opens where the message was pressed. */
export function ChatMessageContextMenu() {
  const menu = useChat(({ overlays }) => overlays.messageContextMenu);
  // The key mounts a new menu when another message is pressed, so the focus effect runs again for
  // it.
  return menu && <OpenMenu key={menu.message.id} {...menu} />;
}

function OpenMenu({ message: pressed, x, y }: ChatOverlays["messageContextMenu"]) {
  const store = useChatStore();
  // The overlay holds the message as it was when pressed. The copy in the open conversation can
  // have newer reactions; the old one serves only when that copy is gone.
  const message = findMessage(store, pressed.id) ?? pressed;
  const canReact = useChat(({ features }) => features.enableReactions);
  const menu = useRef<HTMLDivElement>(null);
  useMenuKeys(menu, true);
  useFocusInside(menu);
  const close = () => closeOverlays(store, "messageContextMenu");
  // The height ends 10 pixels above the window's lower edge: with `y` at 370 in a window of 800,
  // it is at most 420, and longer menus scroll.
  return (
    <OverlayPortal>
      <div
        data-quorvi-context-menu="true"
        className="fixed inset-0 z-600"
        onPointerDown={({ nativeEvent }) => {
          // The layer closes on pointer down, before the click of the same press, so the guard
          // gets the event first.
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
          <MenuEntries entries={listMessageEntries(store, message)} onClose={close} />
        </div>
      </div>
    </OverlayPortal>
  );
}

/**
 * Without this, pointer down on an entry would bubble to the layer and close the menu before the
 * entry's click.
 */
const stop = (event: SyntheticEvent) => event.stopPropagation();
/** Keeps presses in the menu from reaching what is below it. */
const ownEvents = { onPointerDown: stop, onMouseDown: stop, onTouchStart: stop, onClick: stop };

/** Moves the focus into the menu for the arrow keys. Phones are left out, because this would close the keyboard. */
function useFocusInside(menu: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    if (!matchesMedia("(hover: hover) and (pointer: fine)")) return;
    const before = document.activeElement;
    menu.current?.focus({ preventScroll: true });
    return () => {
      // Once the focused element is removed, the body is the active one. If an entry has already
      // moved the focus elsewhere, it stays there.
      const isLost = !document.activeElement || document.activeElement === document.body;
      if (isLost && before instanceof HTMLElement) before.focus({ preventScroll: true });
    };
  }, [menu]);
}

function ReactionRow({ message, onClose }: { message: ChatMessage; onClose: () => void }) {
  const store = useChatStore();
  const userId = useChat(({ currentUser }) => currentUser?.id);
  // Each person has at most one reaction, so the first match is enough. Without one, this is
  // undefined and no button is checked.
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

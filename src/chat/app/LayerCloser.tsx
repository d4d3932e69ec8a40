/*
 * Connects four sources of a step back to the chat's store. The page's back layers go by priority
 * and call the `close` registered with them. The `velmork:back` event and Escape try
 * `closeFirstOverlay` and then `closeOpenThread`, and mark the event so that others can tell it
 * was used. A press beside a menu closes the menus alone. The handlers read the store when they
 * run, so they see the state at that moment.
 */
import { useEffect } from "react";
import { useBackLayerContext } from "../../ui/backLayer/BackLayerProvider";
import type { BackPressDetail } from "../../ui/backLayer/backNavigationController";
import { emitGestureDebug } from "../../ui/backLayer/gestureDebug";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { findEditable } from "../../ui/controls/findEditable";
import { armGhostClickGuard } from "../../ui/gestures/ghostClickGuard";
import { isDialogOpen } from "../../ui/modal/openDialogs";
import {
  type ChatLayer,
  chatLayers,
  closeFirstOverlay,
  closeOpenThread,
  conversationLayer,
  isLayerOpen,
} from "./chatLayers";
import { type ChatStore, closeOverlays, closeThread, getOpenThread, useChat, useChatStore } from "./chatState";

/**
 * Renders nothing. It closes open layers when the person presses the phone's back button or Escape, or beside a menu.
 */
export function LayerCloser() {
  const store = useChatStore();
  const isThreadOpen = useChat((state) => getOpenThread(state) !== undefined);
  // Priority 700 lies below the chat's overlays (770 to 870), so the conversation goes last.
  useBackLayer({
    ...conversationLayer,
    id: toLayerId(conversationLayer.id),
    isOpen: isThreadOpen,
    close: () => closeThread(store),
  });
  useBackEvent(store);
  useEscapeKey(store);
  usePressBesideMenus(store);
  return chatLayers.map((layer) => <BackLayer key={layer.id} layer={layer} />);
}

/**
 * The prefix tells the chat's layers from others on the page. `toLayerId("")` yields just `chat:`
 * for that comparison.
 */
const toLayerId = (id: string) => `chat:${id}`;

function BackLayer({ layer }: { layer: ChatLayer }) {
  const store = useChatStore();
  const isOpen = useChat((state) => isLayerOpen(state, layer));
  const { id, label, priority, overlays } = layer;
  useBackLayer({ id: toLayerId(id), label, priority, isOpen, close: () => closeOverlays(store, ...overlays) });
  return null;
}

/** Handles a press on "back" that no layer of the page has handled. */
function useBackEvent(store: ChatStore): void {
  useEffect(() => {
    const takePress = ({ detail }: CustomEvent<BackPressDetail>) => {
      if (detail.handled) return;
      // Read before closing, which empties it.
      const { openThreadId } = store.getState();
      // Ends as an overlay's name, `activeConversation` or false. With false the detail stays
      // unhandled for others.
      const layer = closeFirstOverlay(store) ?? (closeOpenThread(store) && "activeConversation");
      if (!layer) return;
      // Changes the object in place, so that whoever sent the event can read the answer from its
      // own `detail`.
      Object.assign(detail, { handled: true, handledBy: "QuorviChatApp", decision: "closeLayer", layer });
      emitGestureDebug("chatBack", { phase: "handled", decision: "closeLayer", layer, openThreadId });
    };
    window.addEventListener("velmork:back", takePress as EventListener);
    return () => window.removeEventListener("velmork:back", takePress as EventListener);
  }, [store]);
}

/**
 * Handles Escape before the shell does, because the shell would close the conversation even while somebody is typing.
 */
function useEscapeKey(store: ChatStore): void {
  const layers = useBackLayerContext();
  useEffect(() => {
    const stepBack = (event: KeyboardEvent) => {
      if (event.key !== "Escape" || event.defaultPrevented) return;
      const top = layers?.getTopLayer();
      // A window of the application lies over the chat.
      if (top && !top.id.startsWith(toLayerId(""))) return;
      const { onBack } = store.getState().host;
      // Typing protects the conversation but not the overlays: a reply still closes on Escape, and
      // the next Escape in the field closes nothing.
      const isTyping = findEditable(event.target) !== null;
      if (closeFirstOverlay(store) || (!isTyping && closeOpenThread(store))) event.preventDefault();
      // The browser may still clear a search field.
      else if (isTyping) event.stopPropagation();
      else if (onBack && !isDialogOpen()) {
        event.preventDefault();
        onBack();
      }
    };
    // In the capture phase the window comes before the page's elements and before its own bubbling
    // listeners, so `stopPropagation` can still keep the key from those.
    window.addEventListener("keydown", stepBack, { capture: true });
    return () => window.removeEventListener("keydown", stepBack, { capture: true });
  }, [store, layers]);
}

const MENUS = ["mainMenu", "activeChatMenu", "attachMenu", "messageContextMenu"] as const;
/** The menus and the buttons that open them. */
const MENU_AREA = "[data-quorvi-context-menu='true']";

function usePressBesideMenus(store: ChatStore): void {
  const isOpen = useChat(({ overlays }) => MENUS.some((name) => name in overlays));
  useEffect(() => {
    // Without an open menu nothing listens here, so ordinary presses keep their clicks.
    if (!isOpen) return;
    const closeMenus = (press: PointerEvent) => {
      if (press.target instanceof Element && press.target.closest(MENU_AREA)) return;
      closeOverlays(store, ...MENUS);
      // The menus close on the press itself. The guard then keeps the click that follows from
      // reaching what lies below.
      armGhostClickGuard(press);
    };
    window.addEventListener("pointerdown", closeMenus, { capture: true });
    return () => window.removeEventListener("pointerdown", closeMenus, { capture: true });
  }, [store, isOpen]);
}

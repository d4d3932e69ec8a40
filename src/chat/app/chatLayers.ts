import {
  type ChatOverlays,
  type ChatState,
  type ChatStore,
  closeOverlays,
  closeThread,
  getOpenThread,
} from "./chatState";

type OverlayName = keyof ChatOverlays;

export interface ChatLayer {
  id: string;
  label: string;
  /** In the page's back layers: higher closes first. */
  priority: number;
  /** They close together when the back layer does. */
  overlays: OverlayName[];
  /** Can be seen without an open conversation. */
  standsAlone?: boolean;
}

/**
 * What a step back closes. Three ways lead here, each with an order of its own:
 *
 *   the page's back layers       by priority
 *   `velmork:back`, Escape       from the first overlay below to the last, then the conversation
 */
export const chatLayers: ChatLayer[] = [
  { id: "main-menu", label: "Menú de chat", priority: 780, overlays: ["mainMenu"], standsAlone: true },
  { id: "active-menu", label: "Menú de conversación", priority: 790, overlays: ["activeChatMenu"] },
  { id: "date-search", label: "Buscar por fecha", priority: 820, overlays: ["messageDateSearch"] },
  { id: "message-search", label: "Buscar mensajes", priority: 810, overlays: ["messageSearch"] },
  { id: "attach-menu", label: "Adjuntos", priority: 800, overlays: ["attachMenu"] },
  {
    id: "message-context",
    label: "Acciones de mensaje",
    priority: 830,
    overlays: ["messageContextMenu", "selectableMessage"],
  },
  { id: "forward", label: "Reenviar mensaje", priority: 855, overlays: ["forwardedMessage"] },
  {
    id: "view-once-image",
    label: "Imagen de chat",
    priority: 860,
    overlays: ["viewOnceImage"],
    standsAlone: true,
  },
  { id: "reactions", label: "Reacciones", priority: 850, overlays: ["reactions"] },
  { id: "chat-info", label: "Información del chat", priority: 840, overlays: ["chatInfo"] },
  { id: "profile", label: "Perfil del chat", priority: 840, overlays: ["profile"], standsAlone: true },
  { id: "new-chat-modal", label: "Nuevo chat", priority: 870, overlays: ["newChatModal"], standsAlone: true },
  { id: "reply", label: "Respuesta de chat", priority: 770, overlays: ["reply"] },
  { id: "edit-message", label: "Editar mensaje", priority: 770, overlays: ["editMessage"] },
];

export const conversationLayer = { id: "active-conversation", label: "Conversación activa", priority: 700 };

/** An answer that was begun waits while its conversation is closed: nobody sees it, and there is nothing to close. */
export const isLayerOpen = (state: ChatState, { overlays, standsAlone = false }: ChatLayer): boolean =>
  overlays.some((name) => name in state.overlays) && (standsAlone || getOpenThread(state) !== undefined);

/** Closes the first open overlay, and tells which. */
export function closeFirstOverlay(store: ChatStore): OverlayName | undefined {
  const state = store.getState();
  const layer = chatLayers.find((layer) => isLayerOpen(state, layer));
  const name = layer?.overlays.find((name) => name in state.overlays);
  if (name) closeOverlays(store, name);
  return name;
}

export function closeOpenThread(store: ChatStore): boolean {
  const isOpen = getOpenThread(store.getState()) !== undefined;
  if (isOpen) closeThread(store);
  return isOpen;
}

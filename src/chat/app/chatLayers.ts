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
  /** The priority among the page's back layers. Higher ones close first. */
  priority: number;
  /** The overlays of the layer. They close together. */
  overlays: OverlayName[];
  /** True for layers that can be visible without an open conversation. */
  standsAlone?: boolean;
}

/**
 * The layers that a step back can close. It can come in three ways, which use different orders:
 *
 *   the page's back layers       by priority
 *   `velmork:back`, Escape       from the first overlay in this list to the last, then the conversation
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

/**
 * Returns true when the layer is visible. The reply that somebody has begun is kept while its conversation is closed,
 * but isn't visible then.
 */
export const isLayerOpen = (state: ChatState, { overlays, standsAlone = false }: ChatLayer): boolean =>
  overlays.some((name) => name in state.overlays) && (standsAlone || getOpenThread(state) !== undefined);

/** Closes the first open overlay and returns its name. */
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

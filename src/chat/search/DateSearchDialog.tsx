import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviDateField } from "../../ui/controls/QuorviDateField";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import {
  type ChatStore,
  closeOverlays,
  getOpenThread,
  openOverlay,
  showChatToast,
  useChat,
  useChatStore,
} from "../app/chatState";
import { highlightMessage } from "../messages/highlightMessage";
import { findFirstOfDay } from "./messageSearch";

/** Scrolls to the first message of a day. */
export function DateSearchDialog() {
  const store = useChatStore();
  const search = useChat(({ overlays }) => overlays.messageDateSearch);
  return (
    <QuorviModal
      isOpen={search !== undefined}
      onClose={() => closeOverlays(store, "messageDateSearch")}
      title={
        <>
          <span className="block font-normal text-muted text-small">Buscar por fecha</span>
          Mensajes del día
        </>
      }
      backLayerLabel="Buscar por fecha"
      disableBackLayer
      maxWidth="sm:max-w-sm"
    >
      <div className="flex flex-col gap-4">
        <QuorviDateField
          value={search?.date}
          onChange={(date) => openOverlay(store, "messageDateSearch", { date })}
          placeholder="Seleccionar fecha"
          modalTitle="Fecha de mensajes"
          clearable={false}
        />
        <QuorviPrimaryButton onClick={() => jumpToMessageDate(store)}>Buscar</QuorviPrimaryButton>
      </div>
    </QuorviModal>
  );
}

export function jumpToMessageDate(store: ChatStore): void {
  const state = store.getState();
  const { date = "" } = state.overlays.messageDateSearch ?? {};
  const thread = getOpenThread(state);
  if (!date || !thread) return;
  const message = findFirstOfDay(thread.messages, date);
  if (!message) {
    showChatToast(store, "No hay mensajes en esta fecha.");
    return;
  }
  closeOverlays(store, "messageDateSearch");
  highlightMessage(store, message.id);
}

import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { closeOverlays, showChatToast, useChat, useChatStore } from "../app/chatState";

/**
 * Shows the whole text of a message, so that a part of it can be selected. In the conversation, holding a message opens
 * its menu instead.
 */
export function SelectTextDialog() {
  const store = useChatStore();
  const message = useChat(({ overlays }) => overlays.selectableMessage);
  if (!message) return null;
  const close = () => closeOverlays(store, "selectableMessage");
  const copyAll = () =>
    writeClipboardText(message.text).then(
      () => showChatToast(store, "Texto copiado"),
      () => showChatToast(store, "Selecciona el texto y copia manualmente"),
    );
  return (
    <QuorviModal isOpen onClose={close} title="Seleccionar texto" hideCloseButton allowTouchScroll disableBackLayer>
      <p className="select-text whitespace-pre-wrap wrap-anywhere text-input">{message.text}</p>
      <ModalActions className="mt-4">
        <QuorviSecondaryButton onClick={close}>Cerrar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={copyAll}>Copiar todo</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";

interface LeaveEditsProps {
  /** Missing if the menu no longer has the dish. */
  name?: string;
  onStay: () => void;
  onLeave: () => void;
}

/** Asks before a typed recipe is lost. */
export function LeaveEditsDialog({ name = "este plato", onStay, onLeave }: LeaveEditsProps) {
  return (
    <QuorviModal
      isOpen
      onClose={onStay}
      title="Hay cambios sin guardar"
      maxWidth="sm:max-w-md"
      backLayerId="restaurant:gastronomy:leave"
      backLayerPriority={960}
      bodyClassName="flex flex-col gap-4"
    >
      <p>Si sales ahora se pierde lo que cambiaste de {name}.</p>
      <ModalActions>
        <QuorviSecondaryButton onClick={onLeave}>Descartar cambios</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={onStay}>Seguir editando</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

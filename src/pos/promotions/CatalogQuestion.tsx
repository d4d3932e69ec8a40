/*
 * Asks whether a change of the campaigns should be published too, and hands the answer to the
 * caller, who does the saving. The first answer locks the dialog: both buttons are disabled and it
 * can't be closed, so one change isn't saved twice or abandoned halfway.
 */
import { useState } from "react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";

interface CatalogQuestionProps {
  onAnswer: (publishCatalog: boolean) => Promise<void>;
  onClose: () => void;
}

/** Whether buyers see a change of the campaigns at once. Each answer saves it; without one nothing is saved. */
export function CatalogQuestion({ onAnswer, onClose }: CatalogQuestionProps) {
  // Nothing here sets it back, so the caller has to take the dialog away when the promise settles,
  // after a failure too; otherwise it would stay locked.
  const [isSaving, setIsSaving] = useState(false);
  const answer = (publishCatalog: boolean) => {
    setIsSaving(true);
    return onAnswer(publishCatalog);
  };
  return (
    <QuorviModal isOpen onClose={isSaving ? undefined : onClose} title="Actualizar catálogo" maxWidth="sm:max-w-md">
      <p>La campaña se guardará en Quorvi. ¿Deseas publicar ahora el cambio en el catálogo?</p>
      <p className="mt-2 mb-4 text-muted text-small">
        Si eliges “Ahora no”, el catálogo conservará su versión actual hasta la próxima actualización manual o hasta que
        hagas otro cambio con publicación.
      </p>
      <ModalActions>
        <QuorviSecondaryButton disabled={isSaving} onClick={() => answer(false)}>
          Ahora no
        </QuorviSecondaryButton>
        <QuorviPrimaryButton disabled={isSaving} onClick={() => answer(true)}>
          Actualizar
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

import { QuorviPrimaryButton, QuorviSecondaryButton } from "../controls/QuorviButtons";
import { ModalActions } from "./ModalActions";
import { QuorviModal, type QuorviModalProps } from "./QuorviModal";

interface FormDialogProps extends Omit<QuorviModalProps, "isOpen"> {
  onClose: () => void;
  onSubmit: () => unknown;
  submitLabel?: string;
  cancelLabel?: string;
  /** Where the other button does more than close the dialog. */
  onCancel?: () => void;
  canSubmit?: boolean;
  isSaving?: boolean;
  /** Why it wasn't submitted. It shows beside the buttons, wherever a long form stands. */
  fault?: string;
  /** It can't be taken back: the button is red. */
  isDangerous?: boolean;
  /** Before it is submitted, the browser points at a required field that is empty. */
  checksFields?: boolean;
  /** Of the row of buttons. */
  actionsClassName?: string;
  /** By which others find the form. */
  marks?: Readonly<Record<`data-${string}`, string>>;
}

/** Asks for something, which counts once it is submitted. What is wrong with it, the application mostly says itself. */
export function FormDialog({
  onSubmit,
  submitLabel = "Guardar",
  cancelLabel = "Cancelar",
  onCancel,
  canSubmit = true,
  isSaving = false,
  fault,
  isDangerous = false,
  checksFields = false,
  actionsClassName = "",
  marks,
  children,
  ...modal
}: FormDialogProps) {
  return (
    <QuorviModal {...modal} isOpen>
      <form
        {...marks}
        // What was typed isn't saved yet, also while no field has the focus.
        data-quorvi-update-block="true"
        noValidate={!checksFields}
        onSubmit={(event) => {
          event.preventDefault();
          // A dialog that a form opened is drawn elsewhere, yet its events reach that form.
          event.stopPropagation();
          onSubmit();
        }}
        className="flex min-h-full flex-col gap-4"
      >
        {children}
        <ModalActions className={`mt-auto ${actionsClassName}`}>
          {fault && (
            <p role="alert" className="col-span-2 rounded-control bg-bad-ground px-3 py-2 text-bad">
              {fault}
            </p>
          )}
          <QuorviSecondaryButton onClick={onCancel ?? modal.onClose} disabled={isSaving}>
            {cancelLabel}
          </QuorviSecondaryButton>
          <QuorviPrimaryButton
            type="submit"
            disabled={!canSubmit}
            loading={isSaving}
            className={isDangerous ? "bg-bad" : ""}
          >
            {submitLabel}
          </QuorviPrimaryButton>
        </ModalActions>
      </form>
    </QuorviModal>
  );
}

import type { ReactNode } from "react";
import { CheckedForm } from "../controls/CheckedForm";
import { type QuorviButtonProps, QuorviPrimaryButton, QuorviSecondaryButton } from "../controls/QuorviButtons";
import { ModalActions } from "./ModalActions";
import { QuorviModal, type QuorviModalProps } from "./QuorviModal";

interface FormDialogProps extends Omit<QuorviModalProps, "isOpen"> {
  onClose: () => void;
  onSubmit: () => unknown;
  submitLabel?: string;
  submitIcon?: QuorviButtonProps["icon"];
  /** The other button's text. Empty for a window that only its main button closes. */
  cancelLabel?: string;
  /** What the other button does, if it does more than close the dialog. */
  onCancel?: () => void;
  canSubmit?: boolean;
  isSaving?: boolean;
  /** The result so far. It stays visible beside the buttons, however long the form is. */
  summary?: ReactNode;
  /** Why it wasn't submitted. It shows beside the buttons, wherever a long form stands. */
  fault?: string;
  /** True if it can't be undone: the button is red. */
  isDangerous?: boolean;
  /** `onSubmit` finds what the fields find too, and says more about it, mostly in a notice. */
  tellsFaults?: boolean;
  /** The class of the row of buttons. */
  actionsClassName?: string;
  /** Attributes by which other parts find the form. */
  marks?: Readonly<Record<`data-${string}`, string>>;
}

/** Asks for something, which counts once it is submitted. */
export function FormDialog({
  onSubmit,
  submitLabel = "Guardar",
  submitIcon,
  cancelLabel = "Cancelar",
  onCancel,
  canSubmit = true,
  isSaving = false,
  summary,
  fault,
  isDangerous = false,
  tellsFaults,
  actionsClassName = "",
  marks,
  children,
  ...modal
}: FormDialogProps) {
  return (
    <QuorviModal {...modal} isOpen>
      <CheckedForm {...marks} tellsFaults={tellsFaults} onSubmit={onSubmit} className="flex min-h-full flex-col gap-4">
        {children}
        <ModalActions className={`mt-auto ${actionsClassName}`}>
          {summary && <div className="col-span-2">{summary}</div>}
          {fault && (
            <p role="alert" className="col-span-2 rounded-control bg-bad-ground px-3 py-2 text-bad">
              {fault}
            </p>
          )}
          {cancelLabel && (
            <QuorviSecondaryButton onClick={onCancel ?? modal.onClose} disabled={isSaving}>
              {cancelLabel}
            </QuorviSecondaryButton>
          )}
          <QuorviPrimaryButton
            type="submit"
            icon={submitIcon}
            disabled={!canSubmit}
            loading={isSaving}
            className={`${isDangerous ? "bg-bad" : ""} ${cancelLabel ? "" : "col-span-2"}`}
          >
            {submitLabel}
          </QuorviPrimaryButton>
        </ModalActions>
      </CheckedForm>
    </QuorviModal>
  );
}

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
  /** Empty for a window that has no other way out than its own button. */
  cancelLabel?: string;
  /** Where the other button does more than close the dialog. */
  onCancel?: () => void;
  canSubmit?: boolean;
  isSaving?: boolean;
  /** What it comes to so far. It stays in sight beside the buttons, however long the form is. */
  summary?: ReactNode;
  /** Why it wasn't submitted. It shows beside the buttons, wherever a long form stands. */
  fault?: string;
  /** It can't be taken back: the button is red. */
  isDangerous?: boolean;
  /** `onSubmit` finds what the fields find too, and says more about it, mostly in a notice. */
  tellsFaults?: boolean;
  /** Of the row of buttons. */
  actionsClassName?: string;
  /** By which others find the form. */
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

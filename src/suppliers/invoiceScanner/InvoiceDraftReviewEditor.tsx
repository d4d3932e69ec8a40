import { useMemo } from "react";
import { useStore } from "zustand";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { ModalActions } from "../../ui/modal/ModalActions";
import { type InvoiceDraft, toConfirmedInvoiceDraft } from "../invoiceReader/invoiceDraft";
import { CreditNoteNotice } from "./CreditNoteNotice";
import { ConfidenceBadge } from "./reviewEditor/ConfidenceBadge";
import { type EditedDraftStore, type EditedInvoiceDraft, useEditedDraft } from "./reviewEditor/editedDraft";
import { findFaultyFieldId } from "./reviewEditor/faultyFields";
import { Finding, InvoiceFindings } from "./reviewEditor/InvoiceFindings";
import { InvoiceHead } from "./reviewEditor/InvoiceHead";
import { InvoiceLines } from "./reviewEditor/InvoiceLines";
import { InvoiceTotals } from "./reviewEditor/InvoiceTotals";
import { applyRestaurantWording, invoiceReviewWording } from "./scannerTexts";
import { type InvoiceDraftValidation, validateInvoiceDraft } from "./validateInvoiceDraft";

interface InvoiceDraftReviewEditorProps {
  /** The draft to correct. Pass the same object while somebody types, since a new one discards what was typed. */
  draft: InvoiceDraft;
  /** Called after each edit. */
  onChange?: (edited: EditedInvoiceDraft) => void;
  /** Receives the reviewed draft, without the file that it was read from. */
  onConfirm: (reviewed: InvoiceDraft, validation: InvoiceDraftValidation) => unknown;
  onCancel?: () => unknown;
  confirmLabel?: string;
  disabled?: boolean;
  /** True when the draft can be corrected but not confirmed yet. */
  confirmDisabled?: boolean;
  restaurantMode?: boolean;
}

/** Shows an invoice that was read as a form. It can only be confirmed once its values are consistent. */
export function InvoiceDraftReviewEditor({
  draft,
  onChange,
  disabled = false,
  restaurantMode = false,
  ...outcome
}: InvoiceDraftReviewEditorProps) {
  const store = useEditedDraft(draft, onChange);
  const texts = invoiceReviewWording(restaurantMode);
  const part = { store, texts, disabled, restaurantMode };
  return (
    // The attribute holds back a new version of the application while there are unsaved changes.
    <div data-quorvi-update-block="true" className="flex flex-col gap-6">
      <header className="flex flex-col gap-2">
        <div className="flex items-start gap-3">
          <div className="min-w-0 flex-1">
            <h2 className="font-semibold">Revisión obligatoria</h2>
            <p className="text-muted">{texts.subtitle}</p>
          </div>
          <div className="flex shrink-0 flex-col items-end gap-2 sm:flex-row">
            {draft.documentType === "credit-note" && <QuorviStatusBadge>Nota crédito</QuorviStatusBadge>}
            <ConfidenceBadge label="Confianza" confidence={draft.confidence} />
          </div>
        </div>
        <CreditNoteNotice documentType={draft.documentType} lowersPrice={draft.lowersPrice} />
        <p className="text-muted text-small">{texts.safety}</p>
      </header>
      <InvoiceHead {...part} />
      <InvoiceLines {...part} />
      <InvoiceTotals store={store} disabled={disabled} />
      <ReviewOutcome {...outcome} store={store} disabled={disabled} restaurantMode={restaurantMode} />
    </div>
  );
}

interface ReviewOutcomeProps
  extends Pick<InvoiceDraftReviewEditorProps, "onConfirm" | "onCancel" | "confirmLabel" | "confirmDisabled"> {
  store: EditedDraftStore;
  disabled: boolean;
  restaurantMode: boolean;
}

/** Shows what is still wrong, and the buttons to confirm or cancel. */
function ReviewOutcome({
  store,
  onConfirm,
  onCancel,
  confirmLabel = "Confirmar borrador revisado",
  disabled,
  confirmDisabled = false,
  restaurantMode,
}: ReviewOutcomeProps) {
  const edited = useStore(store);
  const validation = useMemo(() => validateInvoiceDraft(edited), [edited]);
  const firstError = validation.issues.find(({ severity }) => severity === "error");
  const faultyFieldId = firstError && findFaultyFieldId(firstError, edited.lines);
  return (
    <>
      <InvoiceFindings draft={edited} issues={validation.issues} restaurantMode={restaurantMode} />
      <ModalActions>
        {/* The list of findings may be a hundred products away. */}
        {faultyFieldId && (
          <Finding
            severity="error"
            message={applyRestaurantWording(firstError.message, restaurantMode)}
            fieldId={faultyFieldId}
            className="col-span-2"
          />
        )}
        {onCancel && (
          <QuorviSecondaryButton disabled={disabled} onClick={onCancel}>
            Cancelar
          </QuorviSecondaryButton>
        )}
        <QuorviPrimaryButton
          disabled={disabled || confirmDisabled || !validation.valid}
          onClick={() => onConfirm(toConfirmedInvoiceDraft(edited), validation)}
          className={onCancel ? "" : "col-span-2"}
        >
          {confirmLabel}
        </QuorviPrimaryButton>
      </ModalActions>
    </>
  );
}

/*
 * Lets somebody pick one file and shows its name with a button to remove it. The file itself
 * belongs to the parent: choosing and removing both go through onChange, and the field shows
 * whatever comes back as file.
 */
import { FileText, Paperclip, X } from "lucide-react";
import { useFieldMessage } from "../../../ui/controls/FieldFrame";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { useFileChooser } from "../../../ui/controls/useFileChooser";

interface InvoiceFileFieldProps {
  label: string;
  hint: string;
  file: File | null;
  /**
   * Only adds a fault to the choose button. That button is there only while no file is chosen, so
   * the fault vanishes with it as soon as a file arrives.
   */
  required?: boolean;
  onChange: (file: File | null) => void;
}

/** Chooses the file of the supplier's own document. */
export function InvoiceFileField({ label, hint, file, required = false, onChange }: InvoiceFileFieldProps) {
  // The hook gives a function that opens the chooser and an input element, which has to be
  // rendered. It stands outside the condition below, so it stays in place while the button and the
  // file name take turns.
  const { chooseFile, input } = useFileChooser({
    label,
    accept: "application/pdf,image/jpeg,image/png,image/webp",
    onChoose: onChange,
  });
  return (
    <LabelledField label={label} hint={hint}>
      {file ? (
        <div className="flex min-h-11 items-center gap-2 rounded-control border border-line pl-3">
          <FileText size={18} aria-hidden className="shrink-0 text-muted" />
          <span className="min-w-0 flex-1 truncate">{file.name}</span>
          <button
            type="button"
            aria-label={`Quitar ${file.name}`}
            onClick={() => onChange(null)}
            className="grid size-11 shrink-0 place-items-center text-muted hover:text-ink"
          >
            <X size={18} aria-hidden />
          </button>
        </div>
      ) : (
        <ChooseButton fault={required ? "Elige un archivo." : undefined} onClick={chooseFile} />
      )}
      {input}
    </LabelledField>
  );
}

/**
 * A component of its own so that useFieldMessage runs inside LabelledField. Called in
 * InvoiceFileField, the hook would run above the field and couldn't reach what the field gives to
 * its children.
 */
function ChooseButton({ fault, onClick }: { fault: string | undefined; onClick: () => void }) {
  return (
    <QuorviSecondaryButton
      {...useFieldMessage()}
      icon={Paperclip}
      data-fault={fault}
      onClick={onClick}
      className="aria-invalid:border-bad"
    >
      Elegir archivo
    </QuorviSecondaryButton>
  );
}

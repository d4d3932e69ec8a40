/*
 * Holds the state of the debt form and puts its parts together. `openForm` decides once, on
 * mounting, between a saved record and an empty form; after that the parts read `form` and send
 * partial edits through `change`. On submit, the current form, the form as it was opened and the
 * snapshot go through `keepPresentContact` and `submitDebtForm`. Closing clears `windows.form` on
 * the panel.
 */
import { UserRound } from "lucide-react";
import { useState } from "react";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { ContactPicker } from "../contacts/ContactPicker";
import type { DebtPanel } from "../debtPanel";
import { fillDebtForm, keepPresentContact, takeEditSnapshot } from "../operations/openDebtEditor";
import { submitDebtForm } from "../operations/submitDebtForm";
import { toDateInputValue } from "../records/debtDisplay";
import { type DebtForm, emptyDebtForm } from "../records/debtForms";
import { CreditTerms } from "./CreditTerms";
import { DebtPreviewBox } from "./DebtPreviewBox";
import { type DebtFormPart, debtFormTexts } from "./debtFormPart";
import { FinanceEffect } from "./FinanceEffect";
import { SimpleTerms } from "./SimpleTerms";

/** Edits the conditions of a new or an existing debt. */
export function DebtFormDialog({ panel }: { panel: DebtPanel }) {
  // The initializer runs on the first render only, so a later change in `panel.records` doesn't
  // overwrite what is being typed. `opened.form` is left untouched as the starting point that
  // `keepPresentContact` receives.
  const [opened] = useState(() => openForm(panel));
  const [form, setForm] = useState(opened.form);
  // Merges into the latest state instead of the `form` of this render, so two changes in the same
  // event both survive.
  const change = (fields: Partial<DebtForm>) => setForm((current) => ({ ...current, ...fields }));
  const texts = debtFormTexts[form.direction];
  // Choosing "credit" also turns installments on and empties the amount per installment, because
  // `CreditTerms` has no input for either. Choosing "simple" changes the mode alone, so
  // installments are still on after a switch to credit and back.
  return (
    <FormDialog
      tellsFaults
      title={form.id ? texts.edit : texts.create}
      submitLabel={form.id ? "Guardar cambios" : texts.save}
      backLayerId="finance:debt-create"
      backLayerLabel={texts.create}
      backLayerPriority={940}
      onSubmit={() => submitDebtForm(panel, keepPresentContact(panel, form, opened.form), opened.snapshot)}
      onClose={() => panel.show({ form: "" })}
    >
      <QuorviSegmentedControl
        aria-label="Tipo"
        value={form.mode}
        onChange={(mode) =>
          change(mode === "credit" ? { mode, installmentsEnabled: true, installmentAmount: "" } : { mode })
        }
        options={[
          { value: "simple", label: "Simple" },
          { value: "credit", label: "Credito completo" },
        ]}
      />
      {form.id && (
        <p className="rounded-control bg-surface-2 px-3 py-2 text-muted text-small">
          Asignar o cambiar el contacto conserva el saldo, las cuotas y todo el historial. Quorvi solo pedira reiniciar
          si modificas las condiciones del credito.
        </p>
      )}
      <ContactRow panel={panel} form={form} change={change} />
      <QuorviTextField
        required
        label="Nombre"
        placeholder={texts.name}
        autoComplete="off"
        value={form.name}
        onChange={({ target }) => change({ name: target.value })}
      />
      {form.mode === "credit" ? (
        <CreditTerms form={form} change={change} />
      ) : (
        <SimpleTerms form={form} change={change} />
      )}
      <DebtPreviewBox form={form} />
      <FinanceEffect form={form} change={change} />
    </FormDialog>
  );
}

/** The snapshot lets saving tell whether only the contact has changed or the conditions too. */
function openForm({ records, section, windows }: DebtPanel): { form: DebtForm; snapshot: string } {
  // `windows.form` is compared with the record ids; a value that matches none opens the form for a
  // new debt.
  const record = records.find(({ id }) => id === windows.form);
  if (record) {
    // The snapshot is taken from the filled form before any edit, so it describes the saved
    // conditions in the same shape that the form has.
    const form = fillDebtForm(record);
    return { form, snapshot: takeEditSnapshot(form) };
  }
  // One value fills both the start date and the next due date, so a new form starts with the two
  // equal.
  const today = toDateInputValue();
  // Any section other than "charges" starts a debt.
  const direction = section === "charges" ? "charge" : "debt";
  // A new debt has nothing to compare with, hence the empty snapshot.
  return { form: { ...emptyDebtForm, direction, startDate: today, nextDueDate: today }, snapshot: "" };
}

/**
 * Shows the chosen contact as a button and opens the picker. The five contact fields are replaced
 * in one change, so the name of one person can't stay beside the phone of another.
 */
function ContactRow({ panel, form, change }: DebtFormPart & { panel: DebtPanel }) {
  // The picker is mounted only while this is true, so it starts afresh each time it is opened.
  const [isChoosing, setIsChoosing] = useState(false);
  return (
    <>
      <button
        type="button"
        onClick={() => setIsChoosing(true)}
        className="flex min-h-14 items-center gap-3 rounded-control border border-line px-3 py-2 text-left hover:border-ink"
      >
        <UserRound size={20} aria-hidden className="shrink-0 text-muted" />
        <span className="min-w-0">
          <span className="block text-caption text-muted">Contacto</span>
          <span className="block font-medium">{form.contactName || "Escoger o crear contacto"}</span>
          {form.contactPhone && <span className="block text-muted text-small">{form.contactPhone}</span>}
        </span>
      </button>
      {isChoosing && (
        <ContactPicker
          panel={panel}
          onChoose={({ id, name, phone, email, document }) =>
            change({
              contactId: id,
              contactName: name,
              contactPhone: phone,
              contactEmail: email,
              contactDocument: document,
            })
          }
          onClose={() => setIsChoosing(false)}
        />
      )}
    </>
  );
}

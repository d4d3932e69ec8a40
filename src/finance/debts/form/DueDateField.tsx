/*
 * Connects the date picker to `nextDueDate`, for both the credit terms and the simple terms.
 */
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { type DebtFormPart, debtFormTexts } from "./debtFormPart";

/** The date of the next installment. */
export function DueDateField({ form, change }: DebtFormPart) {
  const { dueDate } = debtFormTexts[form.direction];
  // The picker hands over the new value itself, not an event. It isn't clearable, because an
  // installment plan needs a date to start from.
  return (
    <LabelledField label={dueDate}>
      <QuorviDateField
        ariaLabel={dueDate}
        placeholder="Seleccionar"
        clearable={false}
        backLayerId="finance:debt-date"
        backLayerLabel="Fecha deuda"
        value={form.nextDueDate}
        onChange={(nextDueDate) => change({ nextDueDate })}
      />
    </LabelledField>
  );
}

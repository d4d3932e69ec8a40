/*
 * Draws one editable field of the form as a row, with its detailed settings underneath when it is
 * open. The component keeps no state of its own: what it shows comes from `field`, and each edit
 * leaves through `change` as a patch with just the edited property. `FieldDetails` is mounted only
 * while `isOpen` is true and passes its edits through the same `change`. The lock flags in `field`
 * decide which controls accept input.
 */
import { ChevronDown, GripVertical, Trash2 } from "lucide-react";
import { type CustomerFormFieldState, type CustomerFormFieldType, isChoice } from "../../customers/customerFormConfig";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { nameWithValues } from "../../ui/controls/nameWithValues";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { RowButton } from "../../ui/controls/RowButton";
import type { ReorderHandleProps } from "../../ui/gestures/touchReorderOptions";
import { type DraftField, tidyFormLabel } from "./customerFormDraft";
import { FormOptionList } from "./FormOptionList";

interface FormFieldCardProps {
  field: DraftField;
  /** True for a field that was just added, so that the focus moves to its name. */
  isNew: boolean;
  /** True when all of the field's settings are shown. */
  isOpen: boolean;
  toggle: () => void;
  handleProps: ReorderHandleProps;
  /**
   * Takes only the properties that differ. `updateCustomerFormField` accepts such a patch and
   * spreads it over the field, so whatever the patch leaves out keeps its value.
   */
  change: (patch: Partial<DraftField>) => void;
  remove: () => void;
}

/**
 * The array's order is the order of the segments on the screen.
 */
const types: readonly { value: CustomerFormFieldType; label: string }[] = [
  { value: "text", label: "Texto" },
  { value: "number", label: "Numero" },
  { value: "single", label: "Unica" },
  { value: "multiple", label: "Multiple" },
];

/**
 * Used twice: for the segments in the details, and for the text of the button that stays visible
 * when the card is closed.
 */
const states: readonly { value: CustomerFormFieldState; label: string }[] = [
  { value: "required", label: "Obligatorio" },
  { value: "optional", label: "Opcional" },
  { value: "hidden", label: "Oculto" },
];

/** One field of the form. When closed it is a single row, so that a phone shows the whole form. */
export function FormFieldCard({ field, isNew, isOpen, toggle, handleProps, change, remove }: FormFieldCardProps) {
  const { label, state, labelLocked } = field;
  // Stays undefined if the state is not in the list. The button then shows just its arrow.
  const stateLabel = states.find(({ value }) => value === state)?.label;
  return (
    <>
      <div className="flex items-center p-1">
        <RowButton icon={GripVertical} name={`Mover campo ${label}`} {...handleProps} />
        <input
          aria-label="Nombre del campo"
          value={label}
          disabled={labelLocked}
          // biome-ignore lint/a11y/noAutofocus: whoever adds a field goes on to name it
          autoFocus={isNew}
          onFocus={({ target }) => isNew && target.select()}
          onChange={({ target }) => change({ label: target.value })}
          onBlur={() => change({ label: tidyFormLabel(label) })}
          onKeyDown={(event) => {
            // Enter would submit the form, which may be unfinished.
            if (event.key !== "Enter") return;
            event.preventDefault();
            // Leaving the input runs `onBlur`, so Enter tidies the name in the same way as a tap
            // elsewhere does.
            event.currentTarget.blur();
          }}
          className={FIELD_STYLE}
        />
        <button
          type="button"
          aria-expanded={isOpen}
          aria-label={nameWithValues(`Cambiar ${label}`, stateLabel)}
          onClick={toggle}
          className="flex h-11 shrink-0 items-center justify-end gap-1 px-2 text-muted text-small hover:text-ink"
        >
          {stateLabel}
          <ChevronDown size={16} aria-hidden className={isOpen ? "rotate-180" : ""} />
        </button>
      </div>
      {isOpen && <FieldDetails field={field} change={change} remove={remove} />}
    </>
  );
}

/**
 * A change of type sends only `type`, so the options stay in the draft: after a switch from
 * "single" to "text" and back, they are shown again. If a choice field has none,
 * `updateCustomerFormField` adds an empty row.
 */
function FieldDetails({ field, change, remove }: Pick<FormFieldCardProps, "field" | "change" | "remove">) {
  // `typeLocked` disables all the types at once. `removable` disables the button here, and
  // `removeCustomerFormField` checks it again before it drops a field.
  const { label, type, state, options, typeLocked, stateLocked, hiddenLocked, removable } = field;
  return (
    // While the field is dragged, only its name is shown.
    <div className="grid gap-2 p-2 pt-1 in-data-quorvi-reorder-overlay:hidden sm:grid-cols-2">
      <QuorviSegmentedControl
        aria-label={`Tipo de campo ${label}`}
        value={type}
        onChange={(chosen) => change({ type: chosen })}
        options={types.map((option) => ({ ...option, disabled: typeLocked }))}
      />
      <QuorviSegmentedControl
        aria-label={`Estado del campo ${label}`}
        value={state}
        onChange={(chosen) => change({ state: chosen })}
        options={states.map((option) => {
          // `hiddenLocked` blocks a single choice, while `stateLocked` blocks all of them. With
          // only `hiddenLocked` set, "required" and "optional" can still be chosen, and "hidden"
          // is disabled with a title that says why.
          const isAlwaysAsked = option.value === "hidden" && hiddenLocked;
          return {
            ...option,
            disabled: stateLocked || isAlwaysAsked,
            title: isAlwaysAsked ? "Nombre y telefono no pueden ocultarse" : undefined,
          };
        })}
      />
      {isChoice(field) && <FormOptionList options={options} change={(changed) => change({ options: changed })} />}
      <QuorviSecondaryButton icon={Trash2} disabled={!removable} onClick={remove} className="sm:col-span-2">
        Quitar
      </QuorviSecondaryButton>
    </div>
  );
}

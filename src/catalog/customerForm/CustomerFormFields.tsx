import type { HTMLInputAutoCompleteAttribute } from "react";
import { toText } from "../../core/rules/text";
import {
  type CustomerFormField,
  type CustomerFormHolder,
  getVisibleCustomerFormFields,
  isChoice,
  normalizePublicCustomerFormConfig,
} from "../../customers/customerFormConfig";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import type { CustomerFormValue, CustomerFormValues } from "./customerFormValues";

interface CustomerFormFieldsProps {
  catalog: CustomerFormHolder;
  values: CustomerFormValues;
  onChangeField: (fieldId: string, value: CustomerFormValue) => void;
}

/** All that a store asks its buyers, wherever it does. */
export function CustomerFormFields({ catalog, values, onChangeField }: CustomerFormFieldsProps) {
  return getVisibleCustomerFormFields(normalizePublicCustomerFormConfig(catalog)).map((field) => (
    <CustomerFormFieldInput
      key={field.id}
      field={field}
      value={values[field.id] ?? ""}
      onChange={(value) => onChangeField(field.id, value)}
    />
  ));
}

interface FieldInputProps {
  field: CustomerFormField;
  value: CustomerFormValue;
  onChange: (value: CustomerFormValue) => void;
}

function CustomerFormFieldInput(props: FieldInputProps) {
  const { field, value, onChange } = props;
  if (isChoice(field)) return <ChoiceInput {...props} />;
  const label = describeLabel(field);
  return (
    <label className="relative block">
      <input
        {...describeKeyboard(field)}
        aria-label={label}
        placeholder={label}
        required={field.state === "required"}
        value={toText(value)}
        onChange={({ target }) => onChange(target.value)}
        className={`peer ${FIELD_STYLE} min-h-13 not-placeholder-shown:pt-4`}
      />
      {/* Who comes again finds it filled in, and has to see which number is which. */}
      <span
        aria-hidden
        className="pointer-events-none absolute inset-x-3 top-1.5 truncate text-caption text-muted peer-placeholder-shown:hidden"
      >
        {label}
      </span>
    </label>
  );
}

const describeLabel = ({ label, state }: CustomerFormField) => `${label || "Campo"}${state === "required" ? " *" : ""}`;

/** Phones fill these in by themselves. */
const KNOWN_DATA: Partial<Record<string, HTMLInputAutoCompleteAttribute>> = {
  name: "name",
  phone: "tel-national",
  email: "email",
  address: "street-address",
  city: "address-level2",
  department: "address-level1",
};

function describeKeyboard({ id, type, locked }: CustomerFormField) {
  const autoComplete = KNOWN_DATA[id] ?? "off";
  if (id === "email") return { type: "email", autoComplete };
  // A size can be 2,5; a phone can't.
  if (type === "number") return { type: "tel", autoComplete, inputMode: locked ? "tel" : "decimal" } as const;
  return { type: "text", autoComplete };
}

function ChoiceInput({ field, value, onChange }: FieldInputProps) {
  const { type, state } = field;
  const options = [...new Set(field.options)];
  const chosen = [value].flat().filter(Boolean);
  return (
    <fieldset className="relative rounded-control border border-line px-3 pt-1 pb-3">
      <legend className="px-1 font-medium text-small">{describeLabel(field)}</legend>
      {type === "single" ? (
        <div className="flex flex-wrap gap-2">
          {options.map((option) => (
            <button
              key={option}
              type="button"
              aria-pressed={option === value}
              onClick={() => onChange(option)}
              className="min-h-11 min-w-11 max-w-full rounded-control border border-line px-4 py-2 text-left font-medium hover:border-ink aria-pressed:border-chosen aria-pressed:bg-chosen aria-pressed:text-on-chosen"
            >
              {option}
            </button>
          ))}
        </div>
      ) : (
        options.map((option) => (
          <QuorviCheckbox
            key={option}
            label={option}
            checked={chosen.includes(option)}
            onChange={({ target }) =>
              onChange(target.checked ? [...chosen, option] : chosen.filter((other) => other !== option))
            }
          />
        ))
      )}
      {state === "required" && chosen.length === 0 && (
        // The browser points at it, as at any other field that is empty.
        <input
          ref={(guard) => guard?.setCustomValidity("Elige una opción.")}
          aria-label={`${field.label}: elige una opción`}
          tabIndex={-1}
          className="pointer-events-none absolute bottom-2 left-3 size-px opacity-0"
        />
      )}
    </fieldset>
  );
}

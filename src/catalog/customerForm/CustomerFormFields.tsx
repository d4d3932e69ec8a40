import type { HTMLInputAutoCompleteAttribute } from "react";
import { digitsOnly, isPhoneCutShort, toText } from "../../core/rules/text";
import {
  type CustomerFormField,
  type CustomerFormHolder,
  getVisibleCustomerFormFields,
  isChoice,
  normalizePublicCustomerFormConfig,
} from "../../customers/customerFormConfig";
import { FieldFrame, useFieldMessage } from "../../ui/controls/FieldFrame";
import { QuorviFloatingField } from "../../ui/controls/QuorviFloatingField";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import type { CustomerFormValue, CustomerFormValues } from "./customerFormValues";

interface CustomerFormFieldsProps {
  catalog: CustomerFormHolder;
  values: CustomerFormValues;
  onChangeField: (fieldId: string, value: CustomerFormValue) => void;
  /** True when the order is brought to the buyer, for which the store needs their address. */
  isBrought?: boolean;
  /** The classes of individual fields, for a form that arranges them side by side. */
  classNames?: Partial<Record<string, string>>;
  /** Returns a field's label, for a form that uses its own names. */
  getLabel?: (field: CustomerFormField) => string;
}

/** Shows the store's questions to its buyers. */
export function CustomerFormFields(props: CustomerFormFieldsProps) {
  const { catalog, values, onChangeField, isBrought, classNames = {}, getLabel = ({ label }) => label } = props;
  return getVisibleCustomerFormFields(normalizePublicCustomerFormConfig(catalog)).map((field) => (
    <CustomerFormFieldInput
      key={field.id}
      field={{ ...field, label: getLabel(field), ...(isBrought && field.id === "address" && { state: "required" }) }}
      className={classNames[field.id]}
      value={values[field.id] ?? ""}
      onChange={(value) => onChangeField(field.id, value)}
    />
  ));
}

interface FieldInputProps {
  field: Pick<CustomerFormField, "id" | "label" | "type" | "state" | "options" | "locked">;
  value: CustomerFormValue;
  onChange: (value: CustomerFormValue) => void;
  className?: string;
}

export function CustomerFormFieldInput(props: FieldInputProps) {
  const { field, value, onChange, className } = props;
  if (isChoice(field)) {
    return (
      <FieldFrame isGroup className={className}>
        <ChoiceInput {...props} />
      </FieldFrame>
    );
  }
  return (
    <QuorviFloatingField
      {...describeKeyboard(field)}
      className={className}
      label={describeLabel(field)}
      required={field.state === "required"}
      data-fault={field.id === "phone" ? findPhoneFault(value) : undefined}
      value={toText(value)}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

/** Checks the phone number, because the store couldn't call the buyer, and the cloud refuses the shortest ones. */
const findPhoneFault = (value: CustomerFormValue): string | undefined =>
  digitsOnly(value) && isPhoneCutShort(value) ? "Escribe el número completo, como 300 123 4567." : undefined;

export const describeLabel = ({ label, state }: Pick<CustomerFormField, "label" | "state">) =>
  `${label || "Campo"}${state === "required" ? " *" : ""}`;

/** The types of data that phones can fill in automatically. */
const KNOWN_DATA: Partial<Record<string, HTMLInputAutoCompleteAttribute>> = {
  name: "name",
  phone: "tel-national",
  email: "email",
  address: "street-address",
  city: "address-level2",
  department: "address-level1",
};

function describeKeyboard({ id, type, locked }: FieldInputProps["field"]) {
  const autoComplete = KNOWN_DATA[id] ?? "off";
  if (id === "email") return { type: "email", autoComplete };
  // Numbers that the store asks for may have decimals, such as a size of 2,5. Phone numbers can't.
  if (type === "number") return { type: "tel", autoComplete, inputMode: locked ? "tel" : "decimal" } as const;
  return { type: "text", autoComplete };
}

function ChoiceInput({ field, value, onChange }: FieldInputProps) {
  const message = useFieldMessage();
  const { type, state } = field;
  const options = [...new Set(field.options)];
  const chosen = [value].flat().filter(Boolean);
  const fault = state === "required" && chosen.length === 0 ? "Elige una opción." : undefined;
  return (
    <fieldset
      aria-describedby={message["aria-describedby"]}
      className={`rounded-control border px-3 pt-1 pb-3 ${message["aria-invalid"] ? "border-bad" : "border-line"}`}
    >
      <legend className="px-1 font-medium text-small">{describeLabel(field)}</legend>
      {type === "single" ? (
        <div className="flex flex-wrap gap-2">
          {options.map((option) => (
            <button
              key={option}
              type="button"
              aria-pressed={option === value}
              data-fault={fault}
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
            data-fault={fault}
            onChange={({ target }) =>
              onChange(target.checked ? [...chosen, option] : chosen.filter((other) => other !== option))
            }
          />
        ))
      )}
    </fieldset>
  );
}

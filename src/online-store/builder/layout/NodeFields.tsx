import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { PremiumField, PremiumTextArea, PremiumTextInput } from "../controls/fields";
import { CheckRow, ChoiceField, choicesOf, SelectField } from "../inspector/InspectorParts";
import type { NodeField } from "./nodeForms";

interface NodeFieldsProps {
  fields: readonly NodeField[];
  values: object;
  /** With the value as it was typed; an emptied number is undefined, and becomes the usual one. */
  onChange: (name: string, value: unknown) => void;
}

export function NodeFields({ fields, values, onChange }: NodeFieldsProps) {
  return (
    <div className="grid min-w-0 grid-cols-2 gap-x-2 gap-y-3">
      {fields.map((field) => (
        <div key={field.name} className={`min-w-0 ${field.isHalf ? "" : "col-span-2"}`}>
          <NodeControl
            field={field}
            value={toFields(values)[field.name]}
            onChange={(value) => onChange(field.name, value)}
          />
        </div>
      ))}
    </div>
  );
}

interface NodeControlProps {
  field: NodeField;
  value: unknown;
  onChange: (value: unknown) => void;
}

function NodeControl({ field, value, onChange }: NodeControlProps) {
  const { label } = field;
  if (field.control === "check") return <CheckRow label={label} checked={value !== false} onChange={onChange} />;
  if (field.control === "choice") {
    return <ChoiceField label={label} value={toText(value)} options={choicesOf(field.labels)} onChange={onChange} />;
  }
  if (field.control === "list") {
    return <SelectField label={label} value={toText(value)} options={choicesOf(field.labels)} onChange={onChange} />;
  }
  return (
    <PremiumField label={label}>
      {field.control === "number" && (
        <PremiumTextInput
          type="number"
          min={field.min}
          max={field.max}
          value={toText(value)}
          onChange={({ target }) => onChange(target.value.trim() ? Number(target.value) : undefined)}
        />
      )}
      {field.control === "area" && (
        <PremiumTextArea rows={4} value={toText(value)} onChange={({ target }) => onChange(target.value)} />
      )}
      {field.control === "text" && (
        <PremiumTextInput
          placeholder={field.placeholder}
          value={toText(value)}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
    </PremiumField>
  );
}

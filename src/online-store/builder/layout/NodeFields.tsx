import { useRef, useState } from "react";
import { completeAddress } from "../../../catalog/settings/catalogNetworkSettings";
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { linkOf } from "../../../store-design/settingReaders";
import { PremiumField, PremiumTextArea, PremiumTextInput } from "../controls/fields";
import { CheckRow, ChoiceField, choicesOf, Note, SelectField } from "../inspector/InspectorParts";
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
  if (field.control === "link") return <LinkControl {...field} value={toText(value)} onChange={onChange} />;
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
        <PremiumTextInput value={toText(value)} onChange={({ target }) => onChange(target.value)} />
      )}
    </PremiumField>
  );
}

interface LinkControlProps {
  label: string;
  placeholder?: string;
  value: string;
  onChange: (value: string) => void;
}

const readLink = linkOf("");

/** The layout keeps no address that leads nowhere: the one before it stays, and the owner reads why. */
function LinkControl({ label, placeholder, value, onChange }: LinkControlProps) {
  const refused = useRef("");
  const [warnedOf, setWarnedOf] = useState("");
  const change = (typed: string) => {
    const address = readLink(typed) || completeAddress(typed);
    refused.current = address && !readLink(address) ? typed : "";
    if (!refused.current) onChange(address);
  };
  return (
    <div className="flex flex-col gap-1.5">
      <PremiumField label={label}>
        <PremiumTextInput
          placeholder={placeholder}
          value={value}
          onChange={({ target }) => change(target.value)}
          onBlur={() => {
            setWarnedOf(refused.current);
            refused.current = "";
          }}
        />
      </PremiumField>
      {warnedOf && (
        <Note isWarning>
          «{warnedOf}» no es un destino. Escribe una dirección web, /página, #sección, mailto: o tel:
        </Note>
      )}
    </div>
  );
}

/*
 * Turns a list of field descriptions into controls and reports each edit as a name and a value.
 * `NodeFields` lays them out in two columns and gives every control its current value;
 * `NodeControl` picks the input by the `control` of the field. Values are passed on as typed,
 * except that addresses are completed and checked first. Only the link control has state, to hold
 * back the warning until the owner leaves the field.
 */
import { useRef, useState } from "react";
import { completeAddress } from "../../../catalog/settings/catalogNetworkSettings";
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { linkOf } from "../../../store-design/settingReaders";
import { PremiumField, PremiumTextArea, PremiumTextInput } from "../controls/fields";
import { CheckRow, ChoiceField, choicesOf, Note, SelectField } from "../inspector/InspectorParts";
import { ProductChoice } from "../inspector/sections/ProductChoice";
import { CategoryChoice } from "../inspector/sections/ProductCollection";
import type { SectionEditing } from "../inspector/sections/sectionEditing";
import type { NodeField } from "./nodeForms";

interface NodeFieldsProps {
  fields: readonly NodeField[];
  values: object;
  catalog?: SectionEditing["catalog"];
  /** Called with the value as it was typed. An emptied number is undefined, and is replaced by the usual one. */
  onChange: (name: string, value: unknown) => void;
}

export function NodeFields({ fields, values, catalog, onChange }: NodeFieldsProps) {
  // Which products or categories can be chosen depends on another value of the same node, so
  // `source` is passed along to each control.
  const { source } = toFields(values);
  return (
    <div className="grid min-w-0 grid-cols-2 gap-x-2 gap-y-3">
      {fields.map((field) => (
        <div key={field.name} className={`min-w-0 ${field.isHalf ? "" : "col-span-2"}`}>
          <NodeControl
            field={field}
            value={toFields(values)[field.name]}
            source={toText(source)}
            catalog={catalog}
            onChange={(value) => onChange(field.name, value)}
          />
        </div>
      ))}
    </div>
  );
}

interface NodeControlProps extends Pick<NodeFieldsProps, "catalog"> {
  field: NodeField;
  value: unknown;
  /** Says where a list of products gets them from. */
  source: string;
  onChange: (value: unknown) => void;
}

/**
 * The controls that bring their own label return early; the plain inputs share the `PremiumField`
 * at the end.
 */
function NodeControl({ field, value, source, catalog, onChange }: NodeControlProps) {
  const { label } = field;
  // A missing value counts as checked; only an explicit false unchecks the box.
  if (field.control === "check") return <CheckRow label={label} checked={value !== false} onChange={onChange} />;
  if (field.control === "choice") {
    return <ChoiceField label={label} value={toText(value)} options={choicesOf(field.labels)} onChange={onChange} />;
  }
  if (field.control === "list") {
    return <SelectField label={label} value={toText(value)} options={choicesOf(field.labels)} onChange={onChange} />;
  }
  // Without a catalog there are no names to choose from, and the field falls through to a plain
  // text input for the id.
  if (field.control === "goods" && catalog) {
    return <GoodsControl source={source} catalog={catalog} onChange={onChange} chosenId={toText(value)} />;
  }
  if (field.control === "link") return <LinkControl {...field} value={toText(value)} onChange={onChange} />;
  // A blank number is reported as undefined, because `Number("")` would give 0. `min` and `max`
  // don't stop anyone from typing a number beyond them, so such a number is reported too.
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
      {(field.control === "text" || field.control === "goods") && (
        <PremiumTextInput value={toText(value)} onChange={({ target }) => onChange(target.value)} />
      )}
    </PremiumField>
  );
}

interface GoodsControlProps {
  source: string;
  catalog: NonNullable<SectionEditing["catalog"]>;
  chosenId: string;
  onChange: (id: string) => void;
}

/** Chooses products and categories by their names, since nobody knows their ids. */
function GoodsControl({ source, catalog: { items, categories }, chosenId, onChange }: GoodsControlProps) {
  if (source === "category")
    return <CategoryChoice categoryId={chosenId} categories={categories} onChange={onChange} />;
  // With any other source there is nothing to pick by hand, so no control is drawn.
  if (source !== "manual") return null;
  const chosenIds = chosenId ? [chosenId] : [];
  // `ProductChoice` works with a list, while this field holds one id. The last id is kept: `["p1",
  // "p2"]` becomes "p2", and an empty list becomes an empty string.
  return <ProductChoice products={items} chosenIds={chosenIds} onChange={(ids) => onChange(ids.at(-1) ?? "")} />;
}

interface LinkControlProps {
  label: string;
  placeholder?: string;
  suggestionsId?: string;
  value: string;
  onChange: (value: string) => void;
}

/**
 * `LinkControl` uses the result as a test as well: a falsy one means that the text isn't accepted
 * as a destination.
 */
const readLink = linkOf("");

/**
 * Edits an address. The layout doesn't accept one that leads nowhere: then the previous one stays, and the owner reads
 * why.
 */
function LinkControl({ label, placeholder, suggestionsId, value, onChange }: LinkControlProps) {
  // A ref, because what was refused while typing shouldn't redraw anything. It is copied to the
  // state on leaving the field, so nobody is warned about a half-typed address.
  const refused = useRef("");
  const [warnedOf, setWarnedOf] = useState("");
  const change = (typed: string) => {
    // Text that is already a destination is kept, other text is completed first. "mi tienda" is
    // still no destination after that, so it is remembered as refused and not reported. An emptied
    // field gives no address to refuse, so it is reported and clears the link.
    const address = readLink(typed) || completeAddress(typed);
    refused.current = address && !readLink(address) ? typed : "";
    if (!refused.current) onChange(address);
  };
  return (
    <div className="flex flex-col gap-1.5">
      <PremiumField label={label}>
        <PremiumTextInput
          placeholder={placeholder}
          list={suggestionsId}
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

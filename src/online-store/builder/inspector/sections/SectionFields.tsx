/*
 * Turns a form described as data into inputs. The rows decide the order, width and kind of
 * control, the values come from the section's settings, and changes go out as patches. The picture
 * and its framing read several settings through `readImage`, while the other inputs deal with one
 * setting by name. That one value is passed down by itself, so inputs whose value did not change
 * can skip a redraw.
 */
import { memo } from "react";
import { toFields } from "../../../../core/rules/cloudValues";
import { toText } from "../../../../core/rules/text";
import { imageReaders } from "../../../../store-design/imageFraming";
import { recordOf } from "../../../../store-design/settingReaders";
import { PremiumColorField, PremiumField, PremiumTextArea, PremiumTextInput } from "../../controls/fields";
import { PremiumImageFramingControl } from "../../controls/PremiumImageFramingControl";
import { PremiumBuilderImageUploadField } from "../../images/PremiumBuilderImageUploadField";
import { CheckRow, ChoiceField, Note } from "../InspectorParts";
import type { SectionEditing } from "./sectionEditing";
import type { SectionForm, SettingRow } from "./settingRows";

interface SectionFieldsProps {
  form: SectionForm;
  editing: SectionEditing;
}

export function SectionFields({ form: { name, rows }, editing }: SectionFieldsProps) {
  // A form named "footer" gets `data-premium-builder-footer-inspector`, and a form without a name
  // gets no such attribute.
  const marks = name ? { [`data-premium-builder-${name}-inspector`]: "true" } : {};
  // Rows without a setting use their control as key, so a form can hold one "picture", one
  // "framing" and one "note"; a second would repeat a key, as would two rows for the same setting.
  // A row with `isHalf` takes one of the two columns, and other rows take both.
  return (
    <div {...marks} className="grid min-w-0 grid-cols-2 gap-x-2 gap-y-3">
      {rows.map((row) => (
        <div
          key={"setting" in row ? row.setting : row.control}
          className={`min-w-0 ${"isHalf" in row && row.isHalf ? "" : "col-span-2"}`}
        >
          <SettingControl row={row} editing={editing} />
        </div>
      ))}
    </div>
  );
}

interface SettingControlProps {
  row: SettingRow;
  editing: SectionEditing;
}

function SettingControl({ row, editing }: SettingControlProps) {
  const { section, onChange } = editing;
  if (row.control === "note") return <Note>{row.text}</Note>;
  if (row.control === "picture") return <Picture label={row.label} editing={editing} />;
  if (row.control === "framing") {
    return <PremiumImageFramingControl settings={readImage(section.settings)} onChange={onChange} />;
  }
  // The returns above have dealt with the rows that have no `setting`, so the lookup by name is
  // valid here.
  return <ValueControl row={row} value={toFields(section.settings)[row.setting]} onChange={onChange} />;
}

interface ValueControlProps {
  row: Extract<SettingRow, { setting: string }>;
  value: unknown;
  onChange: SectionEditing["onChange"];
}

/** `memo` spares the other fields of a section from being redrawn while one text is typed. */
const ValueControl = memo(function ValueControl({ row, value, onChange }: ValueControlProps) {
  const { setting, label } = row;
  const change = (next: unknown) => onChange({ [setting]: next });
  // Shared by the inputs that work with text. What was typed is passed on unchanged, so a number
  // field sends "40", not 40.
  const field = { value: toText(value), onChange: ({ target }: { target: { value: string } }) => change(target.value) };
  switch (row.control) {
    // Just a real `true` ticks the box: a missing value or the text "true" leaves it empty.
    case "check":
      return <CheckRow label={label} checked={value === true} onChange={change} />;
    case "color":
      return <PremiumColorField label={label} {...field} />;
    case "choice":
      return <ChoiceField label={label} name={row.name} value={field.value} options={row.options} onChange={change} />;
    case "number":
      return (
        <PremiumField label={label}>
          <PremiumTextInput type="number" min={row.min} max={row.max} {...field} />
        </PremiumField>
      );
    case "area":
      return (
        <PremiumField label={label}>
          <PremiumTextArea
            rows={row.rows}
            placeholder={row.placeholder}
            spellCheck={!row.isCode}
            className={row.isCode ? "font-mono" : ""}
            {...field}
          />
        </PremiumField>
      );
    case "text":
      return (
        <PremiumField label={label}>
          <PremiumTextInput placeholder={row.placeholder} list={row.list} {...field} />
        </PremiumField>
      );
  }
});

/**
 * Built once when the module loads and used for both the picture and its framing, so they read the
 * settings by the same rules.
 */
const readImage = recordOf(imageReaders());

interface PictureProps {
  label: string;
  editing: SectionEditing;
}

function Picture({ label, editing }: PictureProps) {
  const { section, mediaStoreId, onChange, onOpenImageEditor } = editing;
  const { imageUrl, imageAsset } = readImage(section.settings);
  return (
    // A click on the picture on the canvas scrolls here.
    <div data-premium-builder-inspector-focus="media">
      <PremiumBuilderImageUploadField
        ownerId={section.id}
        label={label}
        value={imageUrl}
        asset={imageAsset}
        storeId={mediaStoreId}
        type="cover"
        onPatch={onChange}
        onEdit={onOpenImageEditor}
      />
    </div>
  );
}

import { getContrastTextColor, normalizeHexColor } from "../core/rules/colours";
import { ColorCodeField } from "../ui/images/ColorCodeField";
import { ColorPicker } from "../ui/images/ColorPicker";
import { SettingsBlock } from "./SettingsFields";

interface StoreColorBlockProps {
  title: string;
  text: string;
  /** The accessible name of the colour picker. `codeLabel` is the one of the field for the colour's code. */
  pickerLabel: string;
  codeLabel: string;
  /** The colour as the form holds it. It can be a code that isn't typed completely. */
  value: string;
  onChange: (value: string) => void;
}

/** Edits one of the store's colours, and shows how the store's name looks on it. */
export function StoreColorBlock({ title, text, pickerLabel, codeLabel, value, onChange }: StoreColorBlockProps) {
  const color = normalizeHexColor(value) || "#000000";
  return (
    <SettingsBlock title={title} text={text}>
      <div className="flex flex-wrap items-center gap-3">
        <ColorPicker label={pickerLabel} value={color} onChange={onChange} />
        <ColorCodeField label={codeLabel} value={value} onChange={onChange} className="max-w-[9rem]" />
        <span
          className="rounded-control border border-line px-4 py-2 font-semibold"
          style={{ backgroundColor: color, color: getContrastTextColor(color) }}
        >
          Preview
        </span>
      </div>
    </SettingsBlock>
  );
}

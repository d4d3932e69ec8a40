import { getContrastTextColor, normalizeHexColor } from "../core/rules/colours";
import { ColorCodeField } from "../ui/images/ColorCodeField";
import { ColorPicker } from "../ui/images/ColorPicker";
import { SettingsBlock } from "./SettingsFields";

interface StoreColorBlockProps {
  title: string;
  text: string;
  /** What the picker and the field for the colour's code are called. */
  pickerLabel: string;
  codeLabel: string;
  /** As the form has it: perhaps a code that is only half typed. */
  value: string;
  onChange: (value: string) => void;
}

/** One of the store's own colours, and how its name reads on it. */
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

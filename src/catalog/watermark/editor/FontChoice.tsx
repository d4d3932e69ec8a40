import { FilterChip } from "../../../ui/controls/FilterChip";
import { watermarkFontPresets } from "../../../ui/images/photoText/watermarkFonts";

interface FontChoiceProps {
  value: string;
  onChange: (font: string) => void;
}

/** Shows the name of each font in that font. On a phone they are in one row, so that the other controls stay near. */
export function FontChoice({ value, onChange }: FontChoiceProps) {
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1.5 font-medium text-small">Fuente</legend>
      <div
        data-quorvi-modal-swipe-ignore="true"
        className="-mx-4 grid grid-flow-col grid-rows-3 gap-2 overflow-x-auto px-4 pb-1 sm:mx-0 sm:flex sm:flex-wrap sm:px-0"
      >
        {watermarkFontPresets.map((font) => (
          <FilterChip
            key={font.value}
            aria-pressed={font.value === value}
            onClick={() => onChange(font.value)}
            style={{ fontFamily: font.family }}
          >
            {font.label}
          </FilterChip>
        ))}
      </div>
    </fieldset>
  );
}

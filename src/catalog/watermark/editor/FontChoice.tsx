import { watermarkFontPresets } from "../../../ui/images/photoText/watermarkFonts";

interface FontChoiceProps {
  value: string;
  onChange: (font: string) => void;
}

/** Each font says its name in its own letters. On a phone they lie side by side, so that the other controls stay near. */
export function FontChoice({ value, onChange }: FontChoiceProps) {
  return (
    <fieldset className="min-w-0">
      <legend className="mb-1.5 font-medium text-small">Fuente</legend>
      <div
        data-quorvi-modal-swipe-ignore="true"
        className="-mx-4 grid grid-flow-col grid-rows-3 gap-2 overflow-x-auto px-4 pb-1 sm:mx-0 sm:flex sm:flex-wrap sm:px-0"
      >
        {watermarkFontPresets.map((font) => (
          <button
            key={font.value}
            type="button"
            aria-pressed={font.value === value}
            onClick={() => onChange(font.value)}
            style={{ fontFamily: font.family }}
            className="min-h-11 whitespace-nowrap rounded-control border border-line bg-surface px-3 hover:border-ink aria-pressed:border-ink aria-pressed:bg-ink aria-pressed:text-app"
          >
            {font.label}
          </button>
        ))}
      </div>
    </fieldset>
  );
}

/*
 * Builds a single-choice field from an overlay menu. The exported component only decides whether a
 * visible label surrounds the field, and the inner one draws the button and the options. The
 * choice itself belongs to the parent: a click reports the new value through `onChange`, and the
 * button changes only when the parent passes that value back.
 */
import { Check, ChevronDown, CircleHelp } from "lucide-react";
import { useId } from "react";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { LabelledField } from "../../ui/controls/LabelledField";
import { OverlayMenu } from "../../ui/menu/OverlayMenu";
import { placeUnderField } from "../../ui/menu/placeUnderButton";

interface DropdownOption<Value extends string> {
  value: Value;
  label: string;
  /** A longer explanation of the option, which `onHelp` shows. */
  help?: string;
}

interface ImportsDropdownSelectProps<Value extends string> {
  label?: string;
  /** The accessible name, needed when there is no `label`. */
  ariaLabel?: string;
  value: Value | undefined;
  options: readonly DropdownOption<Value>[];
  onChange: (value: Value) => void;
  placeholder?: string;
  onHelp?: (value: Value) => void;
}

/** A choice in a list that opens under its button. */
export function ImportsDropdownSelect<Value extends string>({ label, ...select }: ImportsDropdownSelectProps<Value>) {
  // An empty label counts as none, so the accessible name then comes from `ariaLabel` or, without
  // that, from the default of the inner component.
  if (!label) return <Dropdown {...select} />;
  // The other props are spread after `ariaLabel={label}`, so an `ariaLabel` given by the caller
  // wins over the visible label.
  return (
    <LabelledField label={label}>
      <Dropdown ariaLabel={label} {...select} />
    </LabelledField>
  );
}

function Dropdown<Value extends string>({
  ariaLabel = "Opciones",
  value,
  options,
  onChange,
  placeholder = "Seleccionar",
  onHelp,
}: Omit<ImportsDropdownSelectProps<Value>, "label">) {
  // Gives each field its own layer id, so several of them on one page don't share a layer.
  const id = useId();
  // Stays undefined when `value` matches no option: the button then shows the muted placeholder
  // and no option is checked. Options are later compared with this object and not by value, so if
  // two had the same value, only the first would be checked.
  const chosen = options.find((option) => option.value === value);
  return (
    <OverlayMenu
      layer={{ id: `imports:select:${id}`, priority: 1_010 }}
      label={`${ariaLabel}: ${chosen?.label ?? placeholder}`}
      place={placeUnderField}
      className={`group flex items-center gap-2 text-left ${FIELD_STYLE}`}
      button={
        <>
          <span className={`min-w-0 flex-1 truncate ${chosen ? "" : "text-muted"}`}>
            {chosen?.label ?? placeholder}
          </span>
          <ChevronDown
            size={16}
            aria-hidden
            className="shrink-0 text-muted group-aria-expanded:rotate-180 motion-safe:transition-transform"
          />
        </>
      }
    >
      {(close) =>
        options.map((option) => (
          <div key={option.value} className="flex items-center">
            <button
              type="button"
              role="menuitemradio"
              aria-checked={option === chosen}
              onClick={() => {
                // Runs even when the option is the chosen one already, so `onChange` can report an
                // unchanged value.
                onChange(option.value);
                close();
              }}
              className="flex min-h-11 min-w-0 flex-1 items-center justify-between gap-2 rounded-control px-3 py-1.5 text-left hover:bg-surface-2 aria-checked:font-semibold"
            >
              {option.label}
              {option === chosen && <Check size={18} aria-hidden className="shrink-0" />}
            </button>
            {option.help && onHelp && (
              <button
                type="button"
                role="menuitem"
                aria-label={`Ayuda: ${option.label}`}
                onClick={() => {
                  // Asking for help closes the menu and leaves the choice alone, because
                  // `onChange` isn't called here.
                  close();
                  onHelp(option.value);
                }}
                className="grid size-11 shrink-0 place-items-center rounded-control text-muted hover:bg-surface-2 hover:text-ink"
              >
                <CircleHelp size={18} aria-hidden />
              </button>
            )}
          </div>
        ))
      }
    </OverlayMenu>
  );
}

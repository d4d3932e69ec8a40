/*
 * Shows a few words as radio entries in a floating menu and reports the pressed one through
 * `onSelect`. It keeps no state: closing the menu and passing the new `current` are up to the
 * caller. No `opener` is passed, so FloatingMenu looks for the expanded button inside the menu's
 * parent element.
 */
import { Check } from "lucide-react";
import type { ComponentProps } from "react";
import { FloatingMenu } from "./FloatingMenu";

interface OptionsMenuProps<Option extends string> {
  label: string;
  /**
   * Each word is also its entry's key, so none may occur twice.
   */
  options: readonly Option[];
  current: Option;
  onSelect: (option: Option) => void;
  place: ComponentProps<typeof FloatingMenu>["place"];
}

/** A choice among a few words, beside the button that shows the current one. */
export function OptionsMenu<Option extends string>(props: OptionsMenuProps<Option>) {
  const { label, options, current, onSelect, place } = props;
  return (
    <FloatingMenu aria-label={label} place={place}>
      {options.map((option) => (
        <button
          key={option}
          type="button"
          role="menuitemradio"
          aria-checked={option === current}
          onClick={() => onSelect(option)}
          className={`flex min-h-11 w-full items-center justify-between gap-3 rounded-control px-3 text-left ${option === current ? "bg-chosen font-semibold text-on-chosen" : "hover:bg-surface-2"}`}
        >
          {option}
          {option === current && <Check size={18} aria-hidden />}
        </button>
      ))}
    </FloatingMenu>
  );
}

/*
 * Shows a group of radio buttons as bordered rows, each with a label and, if given, a description.
 * It keeps no choice itself: a tap calls `onChange` with the option's value, and the mark moves
 * once the parent passes that back as `value`.
 */
import type { ReactNode } from "react";

interface RadioRowsProps<Value extends string> {
  /** The group's name, which the browser needs. */
  name: string;
  label: ReactNode;
  /**
   * An empty string marks no row, as long as no option has it as its value.
   */
  value: Value | "";
  /**
   * Values must differ: each is its row's key, and two equal ones would both count as checked.
   */
  options: readonly { value: Value; label: string; description?: string }[];
  onChange: (value: Value) => void;
}

/** A choice among few that need a line each to be understood. */
export function QuorviRadioRows<Value extends string>({
  name,
  label,
  value,
  options,
  onChange,
}: RadioRowsProps<Value>) {
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium text-small">{label}</legend>
      <div className="flex flex-col gap-2">
        {options.map((option) => (
          <label
            key={option.value}
            className="flex min-h-11 cursor-pointer items-center gap-3 rounded-control border border-line px-3 py-2 hover:border-muted has-checked:border-ink"
          >
            <input
              type="radio"
              name={name}
              checked={option.value === value}
              onChange={() => onChange(option.value)}
              className="size-5 shrink-0 accent-ink"
            />
            <span className="min-w-0">
              <span className="block font-medium">{option.label}</span>
              {option.description && <span className="block text-muted text-small">{option.description}</span>}
            </span>
          </label>
        ))}
      </div>
    </fieldset>
  );
}

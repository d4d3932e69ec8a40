import { Check } from "lucide-react";

interface MenuChoicesProps<Value extends string> {
  /** The description is a second line that says more. */
  options: readonly { value: Value; label: string; description?: string }[];
  value: Value;
  onChoose: (value: Value) => void;
  onClose: () => void;
}

/** A choice among a few options, within a menu. The menu closes with the choice. */
export function MenuChoices<Value extends string>({ options, value, onChoose, onClose }: MenuChoicesProps<Value>) {
  return options.map((option) => (
    <button
      key={option.value}
      type="button"
      role="menuitemradio"
      aria-checked={option.value === value}
      onClick={() => {
        onChoose(option.value);
        onClose();
      }}
      className="flex min-h-11 w-full items-center justify-between gap-2 rounded-control px-3 py-1.5 text-left hover:bg-surface-2"
    >
      <span className="min-w-0">
        <span className={option.value === value ? "font-semibold" : ""}>{option.label}</span>
        {option.description && <span className="block text-muted text-small">{option.description}</span>}
      </span>
      {option.value === value && <Check size={18} aria-hidden className="shrink-0" />}
    </button>
  ));
}

import { Check } from "lucide-react";

interface MenuChoicesProps<Value extends string> {
  options: readonly { value: Value; label: string }[];
  value: Value;
  onChoose: (value: Value) => void;
  onClose: () => void;
}

/** In a menu, one of a few. It closes with the choice. */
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
      className="flex min-h-11 w-full items-center justify-between rounded-control px-3 text-left hover:bg-surface-2 aria-checked:font-semibold"
    >
      {option.label}
      {option.value === value && <Check size={18} aria-hidden />}
    </button>
  ));
}

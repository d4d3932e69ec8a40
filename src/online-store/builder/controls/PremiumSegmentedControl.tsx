import { moveByArrows } from "../../../ui/controls/moveByArrows";

interface PremiumSegmentedControlProps<Value extends string> {
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange?: (value: Value) => void;
  columns?: 2 | 3;
  /** Names the choice in a data attribute. */
  label?: string;
  /** Names the choice for screen readers where no legend around it does. */
  ariaLabel?: string;
}

/** A choice among a few options, in a column that is too narrow to show them all in one row. */
export function PremiumSegmentedControl<Value extends string>({
  value,
  options,
  onChange,
  columns = 3,
  label,
  ariaLabel,
}: PremiumSegmentedControlProps<Value>) {
  const stop = options.find((option) => option.value === value) ?? options[0];
  return (
    <div
      role="radiogroup"
      aria-label={ariaLabel}
      onKeyDown={moveByArrows}
      data-premium-builder-segmented={label || undefined}
      className={`grid gap-1 rounded-control bg-surface-2 p-1 ${columns === 2 ? "grid-cols-2" : "grid-cols-3"}`}
    >
      {options.map((option) => {
        const isChosen = option.value === value;
        return (
          // biome-ignore lint/a11y/useSemanticElements: the choice counts at once, also by arrow keys.
          <button
            key={option.value}
            type="button"
            role="radio"
            aria-checked={isChosen}
            tabIndex={option === stop ? 0 : -1}
            onClick={() => onChange?.(option.value)}
            className={`min-h-8 min-w-0 break-words rounded-[6px] px-1 font-medium text-caption pointer-coarse:min-h-11 ${isChosen ? "bg-chosen text-on-chosen" : "text-muted hover:bg-surface hover:text-ink"}`}
          >
            {option.label}
          </button>
        );
      })}
    </div>
  );
}

import type { ComponentType, HTMLAttributes, ReactNode } from "react";

interface Segment<Value> {
  value: Value;
  label: ReactNode;
  icon?: ComponentType<{ size?: number; "aria-hidden"?: boolean }>;
  count?: number;
  disabled?: boolean;
  /** Why it can't be chosen, for instance. */
  title?: string;
}

interface SegmentedControlProps<Value> extends Omit<HTMLAttributes<HTMLElement>, "onChange"> {
  value?: Value;
  onChange?: (value: Value) => void;
  options: readonly Segment<Value>[];
  /** Names the choice. */
  label?: ReactNode;
}

/** A choice among few, all in sight. */
export function QuorviSegmentedControl<Value extends string | number>({
  value,
  onChange,
  options,
  label,
  className = "",
  ...attributes
}: SegmentedControlProps<Value>) {
  return (
    <fieldset className={className} {...attributes}>
      {label && <legend className="mb-1.5 font-medium text-small">{label}</legend>}
      <div role="radiogroup" className="flex flex-wrap gap-1 rounded-control border border-line bg-surface-2 p-1">
        {options.map(({ value: option, label: text, icon: Icon, count, disabled, title }) => {
          const isChosen = option === value;
          return (
            // biome-ignore lint/a11y/useSemanticElements: a button tells also the tap on what is already chosen
            <button
              key={option}
              type="button"
              role="radio"
              aria-checked={isChosen}
              disabled={disabled}
              title={title}
              onClick={() => onChange?.(option)}
              className={`flex min-h-9 flex-[1_0_auto] items-center justify-center gap-2 rounded-control px-3 font-medium disabled:opacity-40 pointer-coarse:min-h-11 ${isChosen ? "bg-ink text-app" : "text-muted enabled:hover:bg-surface"}`}
            >
              {Icon && <Icon size={16} aria-hidden />}
              {text}
              {count !== undefined && (
                <span className="rounded-full bg-muted/20 px-1.5 text-caption tabular-nums">{count}</span>
              )}
            </button>
          );
        })}
      </div>
    </fieldset>
  );
}

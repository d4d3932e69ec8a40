import type { ComponentProps, ComponentType, HTMLAttributes, ReactNode } from "react";
import { moveByArrows } from "./moveByArrows";

interface Segment<Value> {
  value: Value;
  label: ReactNode;
  icon?: ComponentType<{ size?: number; "aria-hidden"?: boolean }>;
  count?: number;
  disabled?: boolean;
  /** Why it can't be chosen, for instance. */
  title?: string;
}

interface SegmentsProps<Value> {
  value?: Value;
  onChange?: (value: Value) => void;
  options: readonly Segment<Value>[];
}

type Rest<Props, Value> = Omit<Props, keyof SegmentsProps<Value> | "children">;

interface SegmentedControlProps<Value> extends SegmentsProps<Value>, Rest<HTMLAttributes<HTMLElement>, Value> {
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
      <div role="radiogroup" onKeyDown={moveByArrows} className={`flex-wrap ${BOX}`}>
        <Segments role="radio" value={value} onChange={onChange} options={options} />
      </div>
    </fieldset>
  );
}

/** Looks the same, and chooses what of a page is shown below it. */
export function QuorviTabs<Value extends string | number>({
  value,
  onChange,
  options,
  className = "flex-wrap",
  ...attributes
}: SegmentsProps<Value> & Rest<ComponentProps<"div">, Value>) {
  return (
    <div {...attributes} role="tablist" onKeyDown={moveByArrows} className={`${BOX} ${className}`}>
      <Segments role="tab" value={value} onChange={onChange} options={options} />
    </div>
  );
}

const BOX = "flex gap-1 rounded-control border border-line bg-surface-2 p-1";

function Segments<Value extends string | number>({
  role,
  value,
  onChange,
  options,
}: SegmentsProps<Value> & { role: "radio" | "tab" }) {
  const enabled = options.filter(({ disabled }) => !disabled);
  const stop = enabled.find((option) => option.value === value) ?? enabled[0];
  return options.map((option) => {
    const { label, icon: Icon, count, disabled, title } = option;
    const isChosen = option.value === value;
    const state = role === "tab" ? { "aria-selected": isChosen } : { "aria-checked": isChosen };
    return (
      <button
        key={option.value}
        type="button"
        role={role}
        {...state}
        tabIndex={option === stop ? 0 : -1}
        disabled={disabled}
        title={title}
        onClick={() => onChange?.(option.value)}
        className={`flex min-h-9 max-w-full flex-[1_0_auto] items-center justify-center gap-2 rounded-control px-3 font-medium disabled:opacity-40 pointer-coarse:min-h-11 ${isChosen ? "bg-chosen text-on-chosen" : "text-muted enabled:hover:bg-surface"}`}
      >
        {Icon && <Icon size={16} aria-hidden />}
        {label}
        {count !== undefined && (
          <span className={`rounded-full bg-muted/20 px-1.5 text-caption tabular-nums ${isChosen ? "" : "text-ink"}`}>
            {count}
          </span>
        )}
      </button>
    );
  });
}

import { Check } from "lucide-react";
import type { ChangeEventHandler, ReactNode } from "react";

interface ToggleProps {
  checked?: boolean;
  onChange?: ChangeEventHandler<HTMLInputElement>;
  label?: ReactNode;
  description?: ReactNode;
  disabled?: boolean;
  className?: string;
  id?: string;
}

const FRAME = "flex min-h-11 cursor-pointer items-center gap-3 has-disabled:cursor-not-allowed has-disabled:opacity-60";

export function QuorviSwitch({ checked = false, label, description, className = "", ...input }: ToggleProps) {
  return (
    <label className={`${FRAME} justify-between ${className}`}>
      <ToggleText label={label} description={description} />
      <span className="relative h-7 w-12 shrink-0" data-quorvi-switch-track="true">
        <input
          {...input}
          type="checkbox"
          role="switch"
          aria-checked={checked}
          checked={checked}
          data-quorvi-switch-control="true"
          className="peer absolute inset-0 z-1 size-full cursor-[inherit] opacity-0"
        />
        <span
          aria-hidden
          className="block size-full rounded-full bg-muted/40 outline-offset-2 transition-colors before:absolute before:top-1 before:left-1 before:size-5 before:rounded-full before:bg-surface before:transition-transform peer-checked:bg-ink peer-checked:before:translate-x-5 peer-focus-visible:outline-2 peer-focus-visible:outline-ink"
        />
      </span>
    </label>
  );
}

export function QuorviCheckbox({ checked = false, label, description, className = "", ...input }: ToggleProps) {
  return (
    <label className={`${FRAME} ${className}`}>
      <span className="relative size-6 shrink-0">
        <input
          {...input}
          type="checkbox"
          checked={checked}
          className="peer block size-full cursor-[inherit] appearance-none rounded-[min(var(--control-radius,8px),8px)] border border-muted bg-surface outline-offset-2 checked:border-chosen checked:bg-chosen dark:checked:border-muted focus-visible:outline-2 focus-visible:outline-ink"
        />
        <Check
          size={15}
          strokeWidth={3}
          aria-hidden
          className="pointer-events-none absolute inset-0 m-auto hidden text-on-chosen peer-checked:block"
        />
      </span>
      <ToggleText label={label} description={description} />
    </label>
  );
}

function ToggleText({ label, description }: Pick<ToggleProps, "label" | "description">) {
  return (
    <span className="min-w-0">
      <span className="block font-medium">{label}</span>
      {description && <span className="block text-muted text-small">{description}</span>}
    </span>
  );
}

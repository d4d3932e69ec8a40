import type { LucideIcon } from "lucide-react";
import type { ButtonHTMLAttributes } from "react";

interface FieldButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  icon: LucideIcon;
  /** Shows a placeholder and no value. */
  isEmpty: boolean;
}

/** Looks like a field and opens a sheet to fill it. */
export function FieldButton({ icon: Icon, isEmpty, className = "", children, ...attributes }: FieldButtonProps) {
  return (
    <button
      type="button"
      className={`flex h-11 w-full items-center gap-2 rounded-control border border-line bg-surface px-3 text-left text-input focus:border-ink disabled:cursor-not-allowed disabled:bg-surface-2 disabled:opacity-60 ${className}`}
      {...attributes}
    >
      <span className={`min-w-0 flex-1 truncate ${isEmpty ? "text-muted" : "text-ink"}`}>{children}</span>
      <Icon size={16} aria-hidden className="shrink-0 text-muted" />
    </button>
  );
}

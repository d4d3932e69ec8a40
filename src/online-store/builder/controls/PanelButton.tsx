import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";

interface PanelButtonProps extends ComponentProps<"button"> {
  icon?: LucideIcon;
}

/**
 * A button for any action of a panel, as low as the panel's fields. With `aria-pressed` it is one choice among several,
 * or a switch.
 */
export function PanelButton({ icon: Icon, className = "", children, ...button }: PanelButtonProps) {
  return (
    <button
      {...button}
      type="button"
      className={`inline-flex min-h-9 min-w-0 items-center justify-center gap-1.5 rounded-control border border-line bg-surface px-2.5 font-medium text-ink text-small enabled:hover:border-ink disabled:cursor-not-allowed disabled:opacity-50 aria-pressed:border-chosen aria-pressed:bg-chosen aria-pressed:text-on-chosen pointer-coarse:min-h-11 ${className}`}
    >
      {Icon && <Icon size={15} className="shrink-0" aria-hidden />}
      {children}
    </button>
  );
}

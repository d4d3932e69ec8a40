/*
 * Draws a button with an optional icon before its children. The caller's props follow the default
 * type and can replace it, while className is added to the built-in classes instead of replacing
 * them.
 */
import type { QuorviButtonProps } from "../../ui/controls/QuorviButtons";

/** One of the small actions above the cart's total. */
export function ToolButton({ icon: Icon, className = "", children, ...button }: QuorviButtonProps) {
  return (
    <button
      type="button"
      {...button}
      className={`inline-flex min-h-10 min-w-10 items-center justify-center gap-2 rounded-control px-2 text-muted enabled:hover:bg-surface-2 enabled:hover:text-ink disabled:opacity-40 pointer-coarse:min-h-11 pointer-coarse:min-w-11 ${className}`}
    >
      {Icon && <Icon size={18} className="shrink-0" />}
      {children}
    </button>
  );
}

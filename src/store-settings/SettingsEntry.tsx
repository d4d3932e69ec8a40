/*
 * Draws a full-width button with an optional icon, a title, a text and an optional state, and
 * hands every other button prop, such as `onClick` or `disabled`, on to the element.
 */
import { ChevronRight, type LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";

interface SettingsEntryProps extends Omit<ComponentProps<"button">, "title" | "children"> {
  icon?: LucideIcon;
  title: string;
  text: string;
  /** The current state of the settings, visible without opening them. */
  state?: string;
}

/** A button that opens settings with a window of their own. */
export function SettingsEntry({ icon: Icon, title, text, state, ...button }: SettingsEntryProps) {
  // The spread comes first, so the fixed `type` and `className` win over the caller's. With type
  // "button", a press doesn't submit a form around it.
  return (
    <button
      {...button}
      type="button"
      className="flex w-full items-center gap-3 rounded-card border border-line bg-surface p-4 text-left hover:border-muted"
    >
      {Icon && <Icon size={20} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />}
      <span className="flex min-w-0 flex-1 flex-col gap-1">
        <span className="font-semibold">{title}</span>
        <span className="text-muted text-small">{text}</span>
        {state && <span className="font-medium text-small tabular-nums">{state}</span>}
      </span>
      <ChevronRight size={18} aria-hidden className="shrink-0 text-muted" />
    </button>
  );
}

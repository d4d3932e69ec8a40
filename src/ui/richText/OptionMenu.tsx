/*
 * Shows a list of choices in a toolbar menu, each drawn in the style it stands for, and marks the
 * current one with a tick and for screen readers. It keeps no state: a press only reports the
 * value, and the mark moves when the parent passes a new one.
 */
import { Check } from "lucide-react";
import type { CSSProperties } from "react";
import type { PopoverLayout } from "./placeFloatingMenu";
import { ToolbarMenu, type ToolbarMenuProps } from "./ToolbarMenu";

interface OptionMenuProps extends ToolbarMenuProps {
  title: string;
  layout: PopoverLayout;
  /** Each option is written in its own style. */
  options: { value: string; label: string; hint?: string; style: CSSProperties }[];
  /**
   * When undefined or not among the options, no row is marked.
   */
  current: string | undefined;
  onChoose: (value: string) => void;
}

/**
 * Title and layout travel on to the menu with the other props. Values also serve as React keys, so
 * they must be unique.
 */
export function OptionMenu({ options, current, onChoose, ...menu }: OptionMenuProps) {
  return (
    <ToolbarMenu {...menu}>
      {options.map(({ value, label, hint, style }) => (
        <button
          key={value}
          type="button"
          role="menuitemradio"
          aria-checked={value === current}
          onClick={() => onChoose(value)}
          className="flex min-h-11 w-full items-center gap-3 rounded-control px-2 text-left hover:bg-surface-2"
        >
          <span className="min-w-0 flex-1 truncate leading-tight" style={style}>
            {label}
          </span>
          {hint && <span className="text-muted text-small tabular-nums">{hint}</span>}
          {value === current && <Check size={18} aria-hidden />}
        </button>
      ))}
    </ToolbarMenu>
  );
}

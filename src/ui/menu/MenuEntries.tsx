import type { ComponentType } from "react";

export interface MenuEntry {
  label: string;
  /** A second line that says more. */
  description?: string;
  icon: ComponentType<{ size?: number; strokeWidth?: number; className?: string }>;
  /** How many things wait there; 0 shows nothing. */
  count?: number;
  open: () => void;
  /** True if the entry can't be chosen, because what it starts is already running. It keeps its place. */
  isDisabled?: boolean;
  /** A line stands above it. */
  startsGroup?: boolean;
  /** True if it can't be undone: the entry is red. */
  isDangerous?: boolean;
}

interface MenuEntriesProps {
  entries: readonly MenuEntry[];
  onClose: () => void;
}

/** What a menu leads to. It closes with the choice. */
export function MenuEntries({ entries, onClose }: MenuEntriesProps) {
  return entries.map(
    ({ label, description, icon: Icon, count = 0, open, isDisabled, startsGroup, isDangerous }, index) => (
      <button
        key={label}
        type="button"
        role="menuitem"
        aria-disabled={isDisabled}
        onClick={() => {
          if (isDisabled) return;
          onClose();
          open();
        }}
        className={`flex min-h-11 w-full items-center gap-3 px-3 py-1.5 text-left hover:bg-surface-2 aria-disabled:cursor-not-allowed aria-disabled:text-muted ${startsGroup && index > 0 ? "border-line border-t" : "rounded-control"} ${isDangerous ? "text-bad" : ""}`}
      >
        <Icon size={18} strokeWidth={1.8} aria-hidden className={`shrink-0 ${isDangerous ? "" : "text-muted"}`} />
        <span className="min-w-0 flex-1">
          {label}
          {description && <span className="block truncate text-muted text-small">{description}</span>}
        </span>
        {count > 0 && (
          <span className="rounded-full bg-ink px-2 font-bold text-app text-caption tabular-nums">{count}</span>
        )}
      </button>
    ),
  );
}

/*
 * Lets the person switch the editor between its two modes. The parent owns the value, so a press
 * changes nothing here until the new mode comes back as a prop.
 */
import type { PremiumExperienceMode } from "./builderPreferences";

interface PremiumExperienceToggleProps {
  value: PremiumExperienceMode;
  /**
   * Also called when the mode that is already chosen is pressed.
   */
  onChange: (mode: PremiumExperienceMode) => void;
}

/**
 * `as const` keeps the ids as literal types, so that they can be passed to onChange without a
 * cast.
 */
const MODES = [
  { id: "simple", label: "Simple" },
  { id: "pro", label: "Pro" },
] as const;

export function PremiumExperienceToggle({ value, onChange }: PremiumExperienceToggleProps) {
  return (
    <fieldset
      aria-label="Modo del editor"
      data-premium-builder-experience-toggle
      className="flex shrink-0 gap-0.5 rounded-control bg-surface-2 p-0.5"
    >
      {MODES.map(({ id, label }) => (
        <button
          key={id}
          type="button"
          aria-pressed={id === value}
          data-premium-builder-experience-option={id}
          onClick={() => onChange(id)}
          className={`h-8 rounded-[6px] px-2.5 font-medium text-small pointer-coarse:h-11 ${id === value ? "bg-chosen text-on-chosen" : "text-muted hover:text-ink"}`}
        >
          {label}
        </button>
      ))}
    </fieldset>
  );
}

import type { LucideIcon } from "lucide-react";

interface PremiumCanvasActionButtonProps {
  label: string;
  icon: LucideIcon;
  disabled: boolean;
  onClick: () => void;
  /** Names the action in a data attribute. */
  action: string;
}

/** A button for the selected section. Its presses never reach the section below, even while the button is disabled. */
export function PremiumCanvasActionButton({ label, icon: Icon, disabled, ...button }: PremiumCanvasActionButtonProps) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      aria-disabled={disabled}
      data-premium-builder-canvas-action={button.action}
      onClick={(event) => {
        event.stopPropagation();
        if (!disabled) button.onClick();
      }}
      className="grid size-7 place-items-center rounded-[6px] hover:bg-white/20 aria-disabled:opacity-40 aria-disabled:hover:bg-transparent"
    >
      <Icon size={13} strokeWidth={2.2} aria-hidden />
    </button>
  );
}

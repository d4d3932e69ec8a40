import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";

interface SmallIconButtonProps extends ComponentProps<"button"> {
  icon: LucideIcon;
  /** Says what the button does, and for which entry when several buttons stand below each other. */
  name: string;
}

/** Moves, copies, marks or removes one entry of a list in the designer's narrow column. */
export function SmallIconButton({ icon: Icon, name, ...button }: SmallIconButtonProps) {
  return (
    <button
      title={name}
      {...button}
      type="button"
      aria-label={name}
      className="grid size-8 shrink-0 place-items-center rounded-[6px] text-muted enabled:hover:bg-surface-2 enabled:hover:text-ink disabled:opacity-40 aria-pressed:text-ink aria-pressed:[&_svg]:fill-current pointer-coarse:size-11"
    >
      <Icon size={15} aria-hidden />
    </button>
  );
}

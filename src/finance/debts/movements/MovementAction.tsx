/*
 * Draws the icon buttons of a movement row and the line that holds them.
 */
import type { ComponentProps, ReactNode } from "react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";

interface MovementActionProps extends Pick<ComponentProps<typeof QuorviSecondaryButton>, "icon" | "onClick"> {
  /**
   * The button shows just an icon, so this is both its accessible name and its tooltip.
   */
  label: string;
  /** The button can be pressed, but only explains why the action isn't possible. */
  isRefused?: boolean;
}

/**
 * `aria-disabled` doesn't block clicks as `disabled` would, so `onClick` has to handle the refused
 * case itself.
 */
export function MovementAction({ label, isRefused = false, ...button }: MovementActionProps) {
  return (
    <QuorviSecondaryButton
      {...button}
      aria-label={label}
      title={label}
      aria-disabled={isRefused}
      className="w-11 px-0 aria-disabled:cursor-not-allowed aria-disabled:border-line! aria-disabled:opacity-40"
    />
  );
}

export const MovementActions = ({ children }: { children: ReactNode }) => (
  <div className="flex justify-end gap-2">{children}</div>
);

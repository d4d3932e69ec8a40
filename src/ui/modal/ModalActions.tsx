import type { ComponentProps } from "react";

/**
 * A dialog's buttons, side by side. They stay in reach while what is above them scrolls. The last one, which says what
 * happens, takes more than its half rather than a second line.
 */
export function ModalActions({ className = "", ...row }: ComponentProps<"div">) {
  return (
    <div
      {...row}
      data-quorvi-modal-actions="true"
      className={`grid grid-cols-[minmax(min-content,1fr)_minmax(calc(50%-4px),auto)] gap-2 ${className}`}
    />
  );
}

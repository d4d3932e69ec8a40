import type { HTMLAttributes } from "react";
import { OverlayPortal } from "./OverlayPortal";

/** Covers the whole screen while a step must not be interrupted. */
export function BlockingOverlay({
  label = "Procesando...",
  className = "",
  children,
  ...attributes
}: HTMLAttributes<HTMLDivElement> & { label?: string }) {
  return (
    <OverlayPortal>
      <div
        {...attributes}
        role="status"
        aria-live="polite"
        aria-label={label}
        data-quorvi-blocking-overlay="true"
        className={`quorvi-blocking-overlay ${className}`}
      >
        {children}
      </div>
    </OverlayPortal>
  );
}

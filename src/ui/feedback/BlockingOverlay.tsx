import { type HTMLAttributes, useRef } from "react";
import { useBackLayer } from "../backLayer/useBackLayer";
import { useKeysInside } from "../modal/useKeysInside";
import { OverlayPortal } from "./OverlayPortal";

interface BlockingOverlayProps extends HTMLAttributes<HTMLDivElement> {
  label?: string;
}

/** Covers the whole screen while a step must not be interrupted: neither by a tap, nor by a key or a press on "back". */
export function BlockingOverlay(props: BlockingOverlayProps) {
  return (
    <OverlayPortal>
      <Cover {...props} />
    </OverlayPortal>
  );
}

/** Whatever lies beneath has less. */
const TOP_PRIORITY = 10_000;

function Cover({ label = "Procesando...", className = "", ...attributes }: BlockingOverlayProps) {
  const cover = useRef<HTMLDivElement>(null);
  useKeysInside(cover, undefined);
  useBackLayer({ id: "quorvi-blocking-overlay", label, priority: TOP_PRIORITY, isOpen: true, close: () => {} });
  return (
    <div
      {...attributes}
      ref={cover}
      role="status"
      aria-live="polite"
      aria-label={label}
      tabIndex={-1}
      data-quorvi-blocking-overlay="true"
      className={`quorvi-blocking-overlay outline-none ${className}`}
    />
  );
}

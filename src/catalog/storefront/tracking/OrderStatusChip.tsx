/*
 * Draws a rounded label whose dot, text and background share one colour, handed to the styles as
 * the CSS variable --state.
 */
import type { CSSProperties } from "react";
import type { TrackedOrder } from "./trackedOrder";

/** Shows the state of an order in its colour. */
export function OrderStatusChip({ order }: { order: Pick<TrackedOrder, "statusLabel" | "statusColor"> }) {
  // An empty colour must fall back too, which ?? would let through.
  const color = order.statusColor || "#111827";
  return (
    <span
      className="inline-flex min-h-7 shrink-0 items-center gap-1.5 rounded-full bg-current/9 px-2.5 font-semibold text-(--state) text-caption dark:text-[color-mix(in_srgb,var(--state),white_50%)]"
      style={{ "--state": color } as CSSProperties}
    >
      <span aria-hidden className="size-1.5 rounded-full bg-current" />
      {order.statusLabel || "En proceso"}
    </span>
  );
}

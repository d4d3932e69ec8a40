import type { TrackedOrder } from "./trackedOrder";

/** How far the order is, in the colour of its state. */
export function OrderStatusChip({ order }: { order: Pick<TrackedOrder, "statusLabel" | "statusColor"> }) {
  const color = order.statusColor || "#111827";
  return (
    <span
      className="inline-flex min-h-7 shrink-0 items-center gap-1.5 rounded-full px-2.5 font-semibold text-caption"
      style={{ color, backgroundColor: `${color}16` }}
    >
      <span aria-hidden className="size-1.5 rounded-full bg-current" />
      {order.statusLabel || "En proceso"}
    </span>
  );
}

import type { RestaurantOrder } from "../../orders/restaurantOrder";

/** Whoever has begun by the first ticket reads here that the order is another one by now. */
export function CorrectionNote({ order: { lastCorrection } }: { order: RestaurantOrder }) {
  if (!lastCorrection) return null;
  const { productName, previousQuantity, nextQuantity, reason } = lastCorrection;
  const change =
    nextQuantity === 0
      ? `Ya no va: ${previousQuantity} × ${productName}`
      : `Cambio: ${nextQuantity} × ${productName}, eran ${previousQuantity}`;
  return (
    <p className="rounded-control bg-doubt-ground px-3 py-2 font-medium text-doubt text-input">
      {[change, reason].filter(Boolean).join(" · ")}
    </p>
  );
}

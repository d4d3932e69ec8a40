import type { OrderCorrection, RestaurantOrder } from "../../orders/restaurantOrder";

/** Tells a cook who has begun by the first ticket that the order has changed. */
export function CorrectionNote({ order: { lastCorrection } }: { order: RestaurantOrder }) {
  if (!lastCorrection) return null;
  return (
    <p className="rounded-control bg-doubt-ground px-3 py-2 font-medium text-doubt text-input">
      {[describeChange(lastCorrection), lastCorrection.reason].filter(Boolean).join(" · ")}
    </p>
  );
}

function describeChange({ productName, previousQuantity, nextQuantity }: OrderCorrection): string {
  if (nextQuantity === 0) return `Ya no va: ${previousQuantity} × ${productName}`;
  // Other changes of the dish are named in the reason.
  if (nextQuantity === previousQuantity) return "Cambio";
  return `Cambio: ${nextQuantity} × ${productName}, eran ${previousQuantity}`;
}

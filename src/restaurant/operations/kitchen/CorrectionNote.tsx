import type { OrderCorrection, RestaurantOrder } from "../../orders/restaurantOrder";

/** Whoever has begun by the first ticket reads here that the order is another one by now. */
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
  // What else was changed of a dish is in the reason.
  if (nextQuantity === previousQuantity) return "Cambio";
  return `Cambio: ${nextQuantity} × ${productName}, eran ${previousQuantity}`;
}

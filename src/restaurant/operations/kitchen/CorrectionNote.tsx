import { describeCorrection } from "../../orders/corrections";
import type { RestaurantOrder } from "../../orders/restaurantOrder";

/** Tells a cook who has begun by the first ticket all that has changed since. */
export function CorrectionNote({ order: { corrections } }: { order: RestaurantOrder }) {
  if (corrections.length === 0) return null;
  return (
    <ul className="flex flex-col gap-1 rounded-control bg-doubt-ground px-3 py-2 font-medium text-doubt text-input">
      {corrections.map((correction) => (
        <li key={`${correction.lineId} ${correction.correctedAt}`}>{describeCorrection(correction)}</li>
      ))}
    </ul>
  );
}

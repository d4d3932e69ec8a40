import type { KitchenStation } from "../../kitchen/stations";
import type { RestaurantOrder } from "../../orders/restaurantOrder";
import type { KitchenMode } from "../boardView";

export interface KitchenControlsProps {
  /** All that are open, also those that aren't due yet. */
  orders: readonly RestaurantOrder[];
  stations: readonly KitchenStation[];
  /** The chosen one, or "all". */
  stationId: string;
  onStationChange: (stationId: string) => void;
  mode: KitchenMode;
  onModeChange: (mode: KitchenMode) => void;
}

/** In the board's head: which station is looked at, and how. */
export function KitchenControls(_props: KitchenControlsProps) {
  return null;
}

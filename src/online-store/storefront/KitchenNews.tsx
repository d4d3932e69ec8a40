import {
  RestaurantPlace,
  type RestaurantPlaceProps,
} from "../../catalog/storefront/restaurantDelivery/RestaurantPlace";
import { FrameWidth } from "./FrameWidth";

/** Shown below a restaurant's cover: where it is, and a way to ask for a table. */
export function KitchenNews(place: RestaurantPlaceProps) {
  return (
    <FrameWidth className="flex flex-col gap-3 py-4 empty:hidden">
      <RestaurantPlace {...place} />
    </FrameWidth>
  );
}

import type { ComponentProps } from "react";
import { RestaurantNews } from "../../catalog/storefront/restaurantMenu";
import { FrameWidth } from "./FrameWidth";

/** A restaurant's guests read below the cover whether the kitchen is open, and ask for a table. */
export function KitchenNews(news: ComponentProps<typeof RestaurantNews>) {
  if (!news.menu) return null;
  return (
    <FrameWidth className="flex flex-col gap-3 py-4 empty:hidden">
      <RestaurantNews {...news} />
    </FrameWidth>
  );
}

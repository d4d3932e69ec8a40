import { buyersClient } from "../../../core/backend/buyersClient";
import {
  buildRestaurantDeliveryQuotePayload,
  type DeliveryCoverageQuote,
} from "../../../restaurant/delivery/deliveryQuote";
import type { RestaurantMenuContext } from "../../../restaurant/guest/menuContext";
import { buildCheckoutLines } from "../checkout/checkoutLines";
import type { GoodsLack } from "../checkout/checkoutRecords";
import { RestaurantDeliveryLocationQuote } from "../restaurantDelivery/RestaurantDeliveryLocationQuote";
import { awaitGoods } from "./goodsLack";
import type { BuyerCartState } from "./useBuyerCart";

interface RestaurantDeliveryProps {
  catalogId: string;
  menu: RestaurantMenuContext;
  cart: Pick<BuyerCartState, "lines" | "delivery" | "changeDelivery">;
  subtotal: number;
  learnLack: (lack: GoodsLack) => void;
}

/** Asks a restaurant's guest where this cart should be delivered, and shows the price. */
export default function RestaurantDelivery({ catalogId, menu, cart, subtotal, learnLack }: RestaurantDeliveryProps) {
  return (
    <RestaurantDeliveryLocationQuote
      restaurantLocation={menu.settings.location}
      pricing={menu.settings.deliveryPricing}
      demandControl={menu.settings.onlineOrdering}
      orderingHours={menu.orderingHours}
      bindingQuotes={menu.settings.authoritativeDeliveryQuotesReady}
      orderSubtotal={subtotal}
      items={buildCheckoutLines(cart.lines, "retail")}
      selection={cart.delivery}
      onChange={cart.changeDelivery}
      onRequestGeocode={({ address }) => buyersClient.restaurantDeliveryGeocode({ catalogId, address })}
      onRequestAuthoritativeQuote={async (inputs) => {
        const request = buildRestaurantDeliveryQuotePayload({ catalogId, ...inputs });
        return awaitGoods(buyersClient.restaurantDeliveryQuote<DeliveryCoverageQuote>(request), learnLack);
      }}
    />
  );
}

import { buyersClient } from "../../../core/backend/buyersClient";
import {
  buildRestaurantDeliveryQuotePayload,
  type DeliveryCoverageQuote,
} from "../../../restaurant/delivery/deliveryQuote";
import type { RestaurantMenuContext } from "../../../restaurant/guest/menuContext";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { buildCheckoutLines } from "../checkout/checkoutLines";
import type { GoodsLack } from "../checkout/checkoutRecords";
import { getCheckoutTexts } from "../checkout/checkoutTexts";
import { RestaurantDeliveryLocationQuote } from "../restaurantDelivery/RestaurantDeliveryLocationQuote";
import { awaitGoods } from "./goodsLack";
import type { BuyerCartState } from "./useBuyerCart";

interface RestaurantDeliveryProps {
  catalogId: string;
  menu: RestaurantMenuContext;
  cart: Pick<BuyerCartState, "lines" | "delivery" | "changeDelivery" | "isFetched" | "chooseFetching">;
  /** True when guests may also fetch their order. */
  offersFetching: boolean;
  subtotal: number;
  learnLack: (lack: GoodsLack) => void;
}

const TEXTS = getCheckoutTexts({ restaurantMode: true });

/** Asks a restaurant's guest whether they fetch their order, or else where it goes, and shows the price for that. */
export default function RestaurantDelivery({ offersFetching, ...order }: RestaurantDeliveryProps) {
  const { isFetched, chooseFetching } = order.cart;
  return (
    <>
      {offersFetching && (
        <QuorviSegmentedControl
          label="¿Cómo quieres recibirlo?"
          value={isFetched ? "pickup" : "shipping"}
          options={[
            { value: "shipping", label: TEXTS.shipping },
            { value: "pickup", label: TEXTS.pickup },
          ]}
          onChange={(choice) => chooseFetching(choice === "pickup")}
        />
      )}
      {!isFetched && <DeliveryQuote {...order} />}
    </>
  );
}

function DeliveryQuote(order: Omit<RestaurantDeliveryProps, "offersFetching">) {
  const { catalogId, menu, cart, subtotal, learnLack } = order;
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

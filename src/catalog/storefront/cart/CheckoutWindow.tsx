import { suggestDeliveryMode } from "../../deliveryMode";
import { getPrimaryWhatsAppUrl } from "../../storeContacts";
import type { BuyerSnapshot } from "../checkout/checkoutRecords";
import { lateWindow } from "../lateWindow";
import { countBuyerStep } from "../services/buyerSteps";
import { rememberCatalogOrderTrackingRef } from "../tracking/orderReferences";
import type { CartPrice } from "./cartPrice";
import type { OrderWindowsProps } from "./orderWindowsProps";

const CatalogCheckoutSheet = lateWindow(() => import("../checkout/CatalogCheckoutSheet"));

interface CheckoutWindowProps extends OrderWindowsProps {
  checkout: NonNullable<OrderWindowsProps["checkout"]>;
  price: CartPrice;
  /** The price of the goods when the buyer last saw the cart. */
  shownSubtotal: number;
  buyer: BuyerSnapshot | null;
  orderByWhatsApp: (buyer: BuyerSnapshot) => Promise<void>;
  reviewCart: (error: unknown) => boolean;
  onChooseAgain: () => void;
}

/**
 * The payment of this cart. It stays open after the order is placed, which empties the cart, and while the buyer is at
 * a gateway.
 */
export function CheckoutWindow(props: CheckoutWindowProps) {
  const { checkout, price, shownSubtotal, buyer, orderByWhatsApp, reviewCart, onChooseAgain, ...order } = props;
  const { catalog, modes, ordering, cart, navigation, steps, tell } = order;
  const { isRestaurant, isWholesale } = modes;
  const { whatsappEnabled, takesPickupPayments: pickupEnabled } = ordering;
  const { promotion, total } = price;
  const quoteId = cart.delivery?.quote?.quoteId;
  const places = { customerCity: buyer?.city, storeCity: catalog.settings.shippingOriginCity, pickupEnabled };
  return (
    <CatalogCheckoutSheet
      catalogId={catalog.id}
      items={cart.lines}
      catalogMode={isWholesale ? "wholesale" : "retail"}
      customer={buyer}
      returnedSessionId={checkout.returnedSessionId}
      restaurantMode={isRestaurant}
      themeStyle={order.themeStyle}
      whatsappBase={getPrimaryWhatsAppUrl(catalog)}
      whatsappOrderEnabled={whatsappEnabled}
      pickupEnabled={pickupEnabled}
      initialDeliveryMode={suggestDeliveryMode({ ...places, customerAddress: buyer?.address })}
      modeWithoutCarriers={suggestDeliveryMode(places)}
      cartSubtotal={shownSubtotal}
      cashOnDeliveryLabel={isRestaurant ? "Al recibir" : "Contra entrega"}
      restaurantDeliveryQuote={quoteId ? { quoteId } : null}
      promotionCode={promotion?.code ?? ""}
      promotionCampaignId={promotion?.id ?? ""}
      promotionSignature={promotion ? [promotion.id, promotion.percentage, promotion.discountAmount].join(":") : ""}
      onRememberOrder={(reference) => void rememberCatalogOrderTrackingRef(catalog.id, reference)}
      onOrderCreated={({ orderId, sessionId, isSeen, isAtGateway }) => {
        countBuyerStep("order_submitted", { value: total }, { dedupeKey: `order:${orderId || sessionId}` });
        if (isSeen) navigation.keepCheckout(sessionId);
        else {
          const action = { label: "Ver pedido", onClick: () => navigation.openCheckout(sessionId) };
          tell({ msg: "Tu pedido quedó creado.", action });
        }
        if (isAtGateway) cart.awaitPayment(sessionId);
        else cart.clear();
      }}
      onPaymentOver={cart.endPayment}
      onChooseAgain={cart.lines.length > 0 ? onChooseAgain : undefined}
      onRefused={reviewCart}
      onOpenTracking={steps.openOrderTracking}
      onFallbackToWhatsApp={() => buyer && orderByWhatsApp(buyer)}
      onClose={cart.lines.length > 0 ? order.onClose : steps.leaveOrder}
    />
  );
}

import { lazy, Suspense, useEffect, useEffectEvent, useState } from "react";
import { buyersClient } from "../../../core/backend/buyersClient";
import { withoutDust } from "../../../core/rules/recordAmounts";
import { envios99MinimumDeclaredValue } from "../../../shipping/quotes/declaredValue";
import { useMinute } from "../../../ui/useMinute";
import { buildCheckoutLines } from "../checkout/checkoutLines";
import type { BuyerSnapshot, CheckoutCart } from "../checkout/checkoutRecords";
import { findOrderWithoutAnswer } from "../checkout/unansweredOrder";
import { lateWindow } from "../lateWindow";
import { countBuyerStep } from "../services/buyerSteps";
import { CartDialog } from "./CartDialog";
import { CheckoutWindow } from "./CheckoutWindow";
import { priceCart } from "./cartPrice";
import { createCartReview } from "./cartReview";
import { ASKING_RESTAURANT, describeMissingDelivery } from "./deliveryReadiness";
import { describeOrderWays } from "./orderWays";
import type { OrderWindowsProps } from "./orderWindowsProps";
import { useTypedCode } from "./useTypedCode";
import { describeWhatsAppOrder, useWhatsAppOrder } from "./useWhatsAppOrder";
import { findOrderWithoutChat } from "./whatsAppOrder";

const BuyerFormDialog = lateWindow(() => import("./BuyerFormDialog"));
const TableOrderWindow = lateWindow(() => import("../restaurantTable/TableOrderWindow"));

const RestaurantDelivery = lazy(() =>
  import("./RestaurantDelivery").catch(() => ({
    default: () => <p role="alert">No se pudo cotizar el domicilio. Revisa tu conexión y vuelve a cargar la página.</p>,
  })),
);

/**
 * The windows of an order, one after the other:
 *
 *   cart ──▶ who buys ──┬──▶ the chat with the store
 *                       └──▶ payment, which falls back to the chat where no carrier delivers
 */
export default function OrderWindows(props: OrderWindowsProps) {
  const { catalog, modes, ordering, cart, view, checkout, navigation, steps, themeStyle, tell, dismiss, onClose } =
    props;
  const { CartWindow = CartDialog, BuyerFormWindow = BuyerFormDialog } = props;
  const { isRestaurant } = modes;
  const { lines, delivery, isFetched, promotionCode } = cart;
  const paysHere = cart.isPaidHere || !ordering.whatsappEnabled;
  const [buyer, setBuyer] = useState<BuyerSnapshot | null>(null);
  const { menu } = ordering;
  const minute = useMinute();
  const typed = useTypedCode(modes.campaigns, promotionCode);
  const campaigns = typed.campaigns.filter(({ id }) => !cart.endedCampaigns.includes(id));
  const price = priceCart({ lines, campaigns, promotionCode: typed.code, now: props.now, delivery });
  const shownSubtotal = withoutDust(price.subtotal - price.discount);
  const isTooCheapToCollect = shownSubtotal < envios99MinimumDeclaredValue;
  const { canPayOnline, paymentHindrance } = describeOrderWays({ ...props, lines, isFetched });
  const reviewCart = createCartReview({ ...props, price });
  const orderByWhatsApp = useWhatsAppOrder({ ...props, price, reviewCart });
  // Loads the code of the next window before the buyer needs it.
  const isAtTable = menu?.isTableMenu === true;
  useEffect(() => {
    if (!isAtTable) BuyerFormDialog.loadAhead().catch(() => {});
  }, [isAtTable]);

  const askWhoBuys = () => {
    dismiss();
    countBuyerStep("checkout_started", { value: price.total }, { sessionDedupe: false });
    steps.openBuyerForm();
  };
  const goOnFromCart = (isPaidHere: boolean) => {
    cart.goOn({ isPaidHere, shownSubtotal });
    askWhoBuys();
  };
  const openPayment = () => navigation.openCheckout(cart.openPaymentId);
  const goOnWith = async (saved: BuyerSnapshot) => {
    dismiss();
    if (cart.openPaymentId) return openPayment();
    // This cart may already have been ordered the other way, without an answer. Each cart may become only one order.
    if (paysHere) {
      const sentNumber = await findOrderWithoutChat(describeWhatsAppOrder({ ...props, price }, saved));
      const action = { label: "Abrir WhatsApp", onClick: () => void orderByWhatsApp(saved) };
      const msg = `La tienda ya tiene este pedido: ${sentNumber}. Acuerda el pago con ella por WhatsApp.`;
      if (sentNumber) return tell({ msg, type: "warning", action });
    } else if (!(await findOrderWithoutAnswer(buyersClient, describeCart()))) return orderByWhatsApp(saved);
    setBuyer(saved);
    navigation.openCheckout();
  };
  // After a reload, or a step forward in the browser, the page no longer knows the buyer, so the form asks again.
  const isForgotten = checkout !== undefined && !checkout.returnedSessionId && !buyer;
  const returnToForm = useEffectEvent(() => navigation.returnTo(view));
  useEffect(() => {
    if (isForgotten) returnToForm();
  }, [isForgotten]);

  const missingDelivery = ordering.isPending
    ? ASKING_RESTAURANT
    : describeMissingDelivery(menu, { lines, delivery, isFetched, now: minute });
  // After a reload, the page may not know the present price of a restaurant's delivery. The cart asks for it.
  const isUnpriced = !delivery?.quote && missingDelivery !== "";
  // The buyer may also not have seen in the cart what the store has sold meanwhile.
  const lacksGoods = !cart.openPaymentId && (cart.gone.length > 0 || lines.some(({ missing }) => missing > 0));
  const looksAgain = view.formOpen && !checkout && (isUnpriced || lacksGoods);
  const returnToCart = useEffectEvent(() => steps.returnToCart());
  useEffect(() => {
    if (looksAgain) returnToCart();
  }, [looksAgain]);

  if (isForgotten || looksAgain) return null;
  if (menu?.isTableMenu && menu.visit) {
    const { visit, tableLabel } = menu;
    return (
      <TableOrderWindow
        visit={visit}
        tableLabel={tableLabel}
        cart={cart}
        steps={steps}
        themeStyle={themeStyle}
        learnLack={props.learnLack}
        onClose={onClose}
      />
    );
  }
  if (checkout)
    return (
      <CheckoutWindow
        {...props}
        checkout={checkout}
        price={price}
        shownSubtotal={cart.shownSubtotal || shownSubtotal}
        buyer={buyer}
        orderByWhatsApp={orderByWhatsApp}
        reviewCart={reviewCart}
        onChooseAgain={() => {
          steps.leaveOrder();
          cart.chooseWay(true);
          askWhoBuys();
        }}
      />
    );
  if (view.formOpen) {
    return (
      <BuyerFormWindow
        catalog={catalog}
        themeStyle={themeStyle}
        onClose={onClose}
        restaurantMode={isRestaurant}
        paymentIntent={paysHere}
        orderAddress={delivery?.address}
        isBrought={isRestaurant && !isFetched && ordering.serviceChannel === "delivery"}
        onNotice={(msg) => tell({ msg, type: "warning" })}
        onSaved={goOnWith}
      />
    );
  }
  return (
    <CartWindow
      lines={lines}
      price={price}
      promotionCode={promotionCode}
      paymentHindrance={paymentHindrance}
      themeStyle={themeStyle}
      onClose={onClose}
      gone={cart.gone}
      watermarkSettings={catalog.catalogWatermark}
      restaurantMode={isRestaurant}
      shippingNote={describeShipping()}
      delivery={
        menu &&
        lines.length > 0 && (
          <Suspense fallback={<p className="text-muted">Cargando módulo de restaurante…</p>}>
            <RestaurantDelivery
              catalogId={catalog.id}
              menu={menu}
              cart={cart}
              offersFetching={ordering.offersFetching}
              subtotal={price.subtotal}
              learnLack={props.learnLack}
            />
          </Suspense>
        )
      }
      missingDelivery={missingDelivery}
      onOpenLine={steps.openCartLine}
      onSetQuantity={cart.setQuantity}
      onApplyCode={cart.applyCode}
      payment={
        canPayOnline
          ? {
              label: isRestaurant ? "Confirmar pedido y pago" : "Pide en línea",
              hint: isRestaurant || isTooCheapToCollect ? "" : "puedes hacer tu pedido con pago contra entrega aquí",
              onStart: () => goOnFromCart(true),
            }
          : undefined
      }
      onOrderByWhatsApp={ordering.whatsappEnabled && !ordering.isPending ? () => goOnFromCart(false) : undefined}
      onOpenPayment={cart.openPaymentId ? openPayment : undefined}
      onNotice={tell}
    />
  );

  function describeCart(): CheckoutCart {
    const { code = "", id = "" } = price.promotion ?? {};
    const items = buildCheckoutLines(lines, modes.isWholesale ? "wholesale" : "retail");
    return { catalogId: catalog.id, items, promotionCode: code, promotionCampaignId: id };
  }

  function describeShipping(): string {
    if (isFetched || ordering.isPending || ordering.serviceChannel === "pickup") return "";
    if (menu?.settings.deliveryPricing.enabled) return "El domicilio se calcula con tu ubicación.";
    return isRestaurant ? "El valor del domicilio se confirma por separado." : "El envío se calcula por separado.";
  }
}

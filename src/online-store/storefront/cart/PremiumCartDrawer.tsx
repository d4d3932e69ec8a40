/*
 * Puts the cart into a modal and lays out its header, goods, totals and ways to order.
 * PremiumCartDrawer takes the style from StoreLook and paints the panel; Contents, inside the
 * modal, arranges the parts and picks the buttons at the end. Totals and Ways read the same props,
 * so the sum, the sentence below it and the buttons agree on payment and restaurant mode. Nothing
 * here changes the cart itself: presses leave through callbacks in the props.
 */
import { CreditCard, ShoppingBag, X } from "lucide-react";
import { use, useRef } from "react";
import { CartGoods, Hindrances, OpenPayment } from "../../../catalog/storefront/cart/CartDialog";
import { storefrontAccentButtonStyle } from "../../../catalog/storefront/merchandising/accentButtonStyle";
import { formatMoney } from "../../../core/rules/money";
import { AmountLine } from "../../../ui/AmountLine";
import { QuorviButton } from "../../../ui/controls/QuorviButtons";
import { WhatsAppLogoIcon } from "../../../ui/feedback/WhatsAppLogoIcon";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { CartDrawerProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { paintWindow } from "../windowGround";
import { CartLineCard } from "./CartLineCard";
import { cartLooks } from "./cartLooks";
import { useSlideAway } from "./useSlideAway";
import "./cartDrawer.css";

/** The buyer's cart. It comes in from the right, or from below on a phone. */
export default function PremiumCartDrawer(props: CartDrawerProps) {
  const theme = use(StoreLook);
  const look = cartLooks[theme.storefrontStyle];
  // Its style is spread after themeStyle on the panel, so the ground wins where both set the same
  // property.
  const ground = paintWindow(theme, look.isDark);
  return (
    <QuorviModal
      isOpen
      hasAddress
      onClose={props.onClose}
      hideHeader
      backLayerLabel="Tu pedido"
      allowTouchScroll
      overlayClassName="premium-cart-drawer sm:items-stretch sm:justify-end sm:p-0"
      maxWidth={`[&:not(.quorvi-modal-keyboard-active)]:max-sm:max-h-[min(88dvh,48rem)] sm:h-full sm:max-h-none sm:max-w-[27rem] ${look.panel} ${ground.className}`}
      panelStyle={{ ...props.themeStyle, ...ground.style }}
      bodyClassName="flex flex-col gap-4"
    >
      <Contents {...props} />
    </QuorviModal>
  );
}

function Contents(props: CartDrawerProps) {
  const { lines, gone, restaurantMode, onClose } = props;
  const { storefrontStyle, buttonStyleObject } = use(StoreLook);
  const look = cartLooks[storefrontStyle];
  // Looks at lines alone. If there are none but gone has entries, the notice of an empty cart
  // stays away, yet the buttons in Ways are still disabled.
  const isEmpty = lines.length === 0;
  const contents = useRef<HTMLDivElement>(null);
  // The hook searches upwards from this element for the modal's backdrop, so it must be called in
  // a component inside QuorviModal. It acts when Contents is unmounted.
  useSlideAway(contents, "premium-cart-leaving");
  // The wrapper has no box of its own (display: contents), so its children take part in the flex
  // column around it, and mt-auto can push the footer to the bottom. If onOpenPayment is given, a
  // single button replaces Ways and the hindrances aren't shown here.
  return (
    <div ref={contents} data-premium-cart-style={storefrontStyle} className="contents">
      <div
        data-quorvi-modal-header="true"
        className="quorvi-modal-header sticky -top-4 z-2 -mx-4 -mt-4 py-3 bg-(--window-ground)"
      >
        <div className="min-w-0 flex-1">
          <p className={`text-muted ${look.eyebrow}`}>{restaurantMode ? "Pedido" : "Carrito premium"}</p>
          <h2 className={look.title}>Tu pedido</h2>
        </div>
        <button
          type="button"
          aria-label={restaurantMode ? "Cerrar pedido" : "Cerrar carrito"}
          onClick={onClose}
          className="grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2"
        >
          <X size={20} aria-hidden />
        </button>
      </div>
      {props.delivery}
      {isEmpty && gone.length === 0 && (
        <div className="flex flex-col items-center gap-3 rounded-card border border-line border-dashed px-4 py-12 text-muted">
          <ShoppingBag size={32} strokeWidth={1.5} aria-hidden />
          {restaurantMode ? "Tu pedido está vacío." : "Tu carrito esta vacio."}
        </div>
      )}
      <CartGoods {...props} Row={CartLineCard} />
      <div
        data-quorvi-modal-footer="true"
        className="mt-auto flex flex-col gap-3 bg-(--window-ground) [@media(height<30rem)]:static"
      >
        {!isEmpty && !props.onOpenPayment && <Hindrances {...props} />}
        <Totals {...props} className={look.totals} />
        {props.onOpenPayment ? (
          <OpenPayment onOpen={props.onOpenPayment} style={buttonStyleObject} />
        ) : (
          <Ways {...props} isDisabled={isEmpty || props.missingDelivery !== ""} />
        )}
      </div>
    </div>
  );
}

function Totals({ price, payment, shippingNote, restaurantMode, className }: CartDrawerProps & { className: string }) {
  // The amounts are shown as they come in; the total isn't derived from the others here.
  const { promotion, discount, deliveryFee, total } = price;
  // No delivery is left to confirm when a restaurant's guest comes for the order.
  const isFetched = restaurantMode && !payment && shippingNote === "";
  // A fee of 0 is a known fee: it gets its own row and turns the label into Total. Only undefined,
  // together with a discount of 0, keeps Subtotal. With 5,000 off and 4,000 for delivery, the rows
  // read -5,000, 4,000 and Total.
  const isPlain = discount === 0 && deliveryFee === undefined;
  return (
    <div className={`flex flex-col gap-1 ${className}`}>
      {discount > 0 && (
        <AmountLine label={promotion?.name || "Descuento"} className="text-good">
          -{formatMoney(discount)}
        </AmountLine>
      )}
      {deliveryFee !== undefined && <AmountLine label="Domicilio">{formatMoney(deliveryFee)}</AmountLine>}
      <AmountLine label={isPlain ? "Subtotal" : "Total"} className="font-bold text-title">
        {formatMoney(total)}
      </AmountLine>
      {!isFetched && <p className="text-muted text-small">{describeNextStep(payment !== undefined, restaurantMode)}</p>}
    </div>
  );
}

function describeNextStep(paysHere: boolean, restaurantMode: boolean): string {
  // Comes before the question of the mode, so a restaurant that takes payment here shows this
  // sentence, too.
  if (paysHere) return "El total final se confirma de forma segura antes del pago.";
  return restaurantMode
    ? "El restaurante confirma domicilio, disponibilidad y pago por WhatsApp."
    : "La tienda confirma envio, disponibilidad y pago por WhatsApp.";
}

/**
 * The ways to order. The main one is in the store's colour: paying here if the store offers that, otherwise WhatsApp.
 */
function Ways({ payment, restaurantMode, isDisabled, onOrderByWhatsApp }: CartDrawerProps & { isDisabled: boolean }) {
  const { buttonStyleObject } = use(StoreLook);
  // Gives both buttons the same size and state. Spreading false adds nothing, so the accent colour
  // appears only on a main button that can be pressed. The store's button style comes last and
  // overrides it where they overlap.
  const describe = (isMain: boolean) => ({
    isMain,
    disabled: isDisabled,
    className: "min-h-12",
    style: { ...(isMain && !isDisabled && storefrontAccentButtonStyle), ...buttonStyleObject },
  });
  // Without payment and onOrderByWhatsApp the box has no children, and empty:hidden takes it out,
  // so that it leaves no gap in the footer. WhatsApp counts as the main way only when payment is
  // absent.
  return (
    <div className="flex flex-col gap-2 empty:hidden">
      {payment && (
        <QuorviButton {...describe(true)} icon={CreditCard} onClick={payment.onStart}>
          {restaurantMode ? "Finalizar pedido" : "Finalizar compra"}
        </QuorviButton>
      )}
      {onOrderByWhatsApp && (
        <QuorviButton {...describe(!payment)} icon={WhatsAppLogoIcon} onClick={onOrderByWhatsApp}>
          {payment ? "Crear pedido por WhatsApp" : "Continuar pedido"}
        </QuorviButton>
      )}
    </div>
  );
}

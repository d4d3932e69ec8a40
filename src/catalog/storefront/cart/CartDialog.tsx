import type { ComponentType, CSSProperties, ReactNode } from "react";
import { formatMoney } from "../../../core/rules/money";
import { canSellWithoutStock } from "../../../core/rules/productCodes";
import { getItemThumbnailUrl } from "../../../goods/model/productImages";
import { describeAmount, describeUnits } from "../../../goods/stock/productWeightPricing";
import { AmountLine } from "../../../ui/AmountLine";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { WhatsAppLogoIcon } from "../../../ui/feedback/WhatsAppLogoIcon";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { MarkedPhotoProps } from "../../photos/MarkedPhoto";
import { storefrontAccentButtonStyle } from "../merchandising/accentButtonStyle";
import { PromotionCodeInput } from "../merchandising/PromotionCodeInput";
import type { TellBuyer } from "../useBuyerNotice";
import type { CartWish } from "./buyerCart";
import { CartRow, type CartRowProps, GoneRow } from "./CartRow";
import type { CartPrice } from "./cartPrice";
import type { CatalogCartLine } from "./catalogCartLine";

/** The properties of the cart's window, in any style. */
export interface CartDialogProps extends Pick<MarkedPhotoProps, "watermarkSettings"> {
  lines: readonly CatalogCartLine[];
  gone: readonly CartWish[];
  price: CartPrice;
  promotionCode: string;
  restaurantMode: boolean;
  themeStyle: CSSProperties;
  /** Says how the price of the delivery is calculated, while the total doesn't include it. Empty when it is fetched. */
  shippingNote: string;
  /** The part where a restaurant's guest says where they are. */
  delivery: ReactNode;
  /** The reason why the order can't be sent yet. Empty when it can. */
  missingDelivery: string;
  /** The reasons why the cart can't be paid here. Empty when it can, or when the store takes no payments here. */
  paymentHindrance: readonly string[];
  onOpenLine: (line: CatalogCartLine) => void;
  onSetQuantity: (cartKey: string, quantity: number) => void;
  onApplyCode: (code: string) => void;
  /** Undefined when this cart can't be paid here. */
  payment?: { label: string; hint: string; onStart: () => void };
  onOrderByWhatsApp?: () => void;
  /** Set while the cart is being paid at a gateway, so that nobody orders it a second time. */
  onOpenPayment?: () => void;
  onNotice: TellBuyer;
  onClose: () => void;
}

/** Shows what a buyer has chosen, what it costs, and how to order it. */
export function CartDialog(props: CartDialogProps) {
  const { lines, gone, price, restaurantMode } = props;
  const isEmpty = lines.length === 0;
  return (
    <QuorviModal
      isOpen
      hasAddress
      onClose={props.onClose}
      title={restaurantMode ? "Pedido" : "Carrito del catálogo"}
      maxWidth="sm:max-w-md"
      allowTouchScroll
      overlayClassName="quorvi-public-catalog-modal"
      panelStyle={props.themeStyle}
    >
      <div className="flex flex-col gap-4">
        {props.delivery}
        {isEmpty && gone.length === 0 && (
          <p className="py-6 text-center text-muted">
            {restaurantMode ? "Tu pedido está vacío." : "Tu carrito está vacío."}
          </p>
        )}
        <CartGoods {...props} Row={CartRow} />
        <Totals price={price} shippingNote={props.shippingNote} />
        {props.onOpenPayment ? (
          <OpenPayment onOpen={props.onOpenPayment} />
        ) : (
          <>
            {!isEmpty && <Hindrances {...props} />}
            <Ways {...props} isDisabled={isEmpty || props.missingDelivery !== ""} />
          </>
        )}
      </div>
    </QuorviModal>
  );
}

/** Shows the lines of the cart, the goods that the store no longer has, and the field for a campaign's code. */
export function CartGoods({ Row, ...props }: CartDialogProps & { Row: ComponentType<CartRowProps> }) {
  const { lines, gone, price, onSetQuantity } = props;
  const hasPhoto = lines.some((line) => getItemThumbnailUrl(line) !== "");
  // A line can't exceed what the store has, and the buyer is told why.
  const setQuantity = (line: CatalogCartLine, quantity: number) => {
    onSetQuantity(line.cartKey, Math.min(quantity, line.stock));
    if (quantity > line.stock) props.onNotice({ msg: describeLimit(line), type: "warning" }, 3_000);
  };
  return (
    <>
      <ul className="flex flex-col divide-y divide-line empty:hidden">
        {lines.map((line) => (
          <Row
            key={line.cartKey}
            line={line}
            hasPhoto={hasPhoto}
            watermarkSettings={props.watermarkSettings}
            onOpen={() => props.onOpenLine(line)}
            onSetQuantity={(quantity) => setQuantity(line, quantity)}
          />
        ))}
        {gone.map((wish) => (
          <GoneRow key={wish.cartKey} wish={wish} onRemove={() => onSetQuantity(wish.cartKey, 0)} />
        ))}
      </ul>
      {lines.length > 0 && price.takesCodes && (
        <PromotionCodeInput
          appliedCode={props.promotionCode}
          evaluation={price.codeEvaluation}
          appliedPromotion={price.promotion}
          requiresCodeNotice={price.isCodeMissing}
          onApply={props.onApplyCode}
        />
      )}
    </>
  );
}

function describeLimit(line: CatalogCartLine): string {
  const { name, stock, weightUnit } = line;
  if (canSellWithoutStock(line)) return `Puedes pedir hasta ${describeAmount(stock, weightUnit)} de ${name}.`;
  return `Solo hay ${describeUnits(stock, weightUnit)} ${stock === 1 ? "disponible" : "disponibles"} de ${name}.`;
}

/** Replaces the ways to order while a payment is open. */
export function OpenPayment({ onOpen, style }: { onOpen: () => void; style?: CSSProperties }) {
  return (
    <div className="flex flex-col gap-3">
      <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
        Ya hay un pago abierto de este pedido. Mira cómo va antes de pedir otra vez.
      </p>
      <QuorviPrimaryButton onClick={onOpen} style={{ ...storefrontAccentButtonStyle, ...style }}>
        Ver el pago
      </QuorviPrimaryButton>
    </div>
  );
}

/** Shows why this cart can't be paid here, or can't be sent yet. */
export function Hindrances({
  paymentHindrance,
  missingDelivery,
}: Pick<CartDialogProps, "paymentHindrance" | "missingDelivery">) {
  return (
    <>
      {paymentHindrance.length > 0 && (
        <div className="flex flex-col gap-1 rounded-card border border-line bg-surface-2 p-3 text-small *:first:not-last:font-semibold">
          {paymentHindrance.map((text) => (
            <p key={text}>{text}</p>
          ))}
        </div>
      )}
      {missingDelivery && <p className="text-small text-warn">{missingDelivery}</p>}
    </>
  );
}

function Totals({ price, shippingNote }: Pick<CartDialogProps, "price" | "shippingNote">) {
  const { subtotal, discount, promotion, deliveryFee, total } = price;
  return (
    <div className="flex flex-col gap-1 border-line border-t pt-3">
      {discount > 0 && (
        <>
          <AmountLine label="Subtotal">{formatMoney(subtotal)}</AmountLine>
          <AmountLine label={describePromotion(promotion)} className="text-good">
            -{formatMoney(discount)}
          </AmountLine>
        </>
      )}
      {deliveryFee !== undefined && <AmountLine label="Domicilio">{formatMoney(deliveryFee)}</AmountLine>}
      <AmountLine label="Total" className="font-bold text-title">
        {formatMoney(total)}
      </AmountLine>
      {deliveryFee === undefined && shippingNote && <p className="text-muted text-small">{shippingNote}</p>}
    </div>
  );
}

/** Returns a text such as "Día de la madre · 10% (MAMA)". */
function describePromotion(promotion: CartPrice["promotion"]): string {
  if (!promotion) return "Descuento";
  const { name, percentage, code } = promotion;
  return `${name || "Descuento"} · ${percentage}%${code && ` (${code})`}`;
}

/** The buttons to order. The main one has the store's colour: it is the payment, where the store takes that. */
function Ways({ isDisabled, ...props }: CartDialogProps & { isDisabled: boolean }) {
  const { payment, onOrderByWhatsApp } = props;
  const WhatsAppButton = payment ? QuorviSecondaryButton : QuorviPrimaryButton;
  return (
    <div className="flex flex-col gap-2">
      {payment && (
        <>
          <QuorviPrimaryButton
            disabled={isDisabled}
            style={isDisabled ? undefined : storefrontAccentButtonStyle}
            onClick={payment.onStart}
          >
            {payment.label}
          </QuorviPrimaryButton>
          {payment.hint && <p className="text-center text-muted text-small">{payment.hint}</p>}
        </>
      )}
      {onOrderByWhatsApp && (
        <WhatsAppButton
          disabled={isDisabled}
          style={isDisabled || payment ? undefined : storefrontAccentButtonStyle}
          icon={WhatsAppLogoIcon}
          onClick={onOrderByWhatsApp}
        >
          Crear pedido por WhatsApp
        </WhatsAppButton>
      )}
    </div>
  );
}

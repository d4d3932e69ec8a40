import { formatMoney, formatPercent } from "../../core/rules/money";
import { firstText } from "../../core/rules/text";
import { AmountLine } from "../../ui/AmountLine";
import { ResponsiveNumber } from "../../ui/feedback/ResponsiveNumber";
import { CreditBox } from "../credit/CreditBox";
import { PaymentField } from "../payment/PaymentField";
import { PaymentSummary } from "../payment/PaymentSummary";
import { ShippingCostLine, ShippingField } from "../shipping/ShippingField";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { useIsForTable } from "../state/useIsForTable";
import { usePosTotals } from "../state/usePosTotals";
import { CartTools } from "./CartTools";
import { CashReceived } from "./CashReceived";
import { ChargeButton } from "./ChargeButton";
import { SettlingDrawer } from "./SettlingDrawer";

/**
 * What is due, how it is paid, and the button that charges it. The total and the button stay in sight, however much there
 * is to say about the payment on a small phone; while its keyboard is up, the rest makes room for what is typed elsewhere.
 * Each amount is a part of its own: another product in the cart draws these, and not the tools and fields around them.
 */
export function CartFooter() {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  return (
    <footer
      data-quorvi-pos-cart-footer="true"
      className="flex min-h-0 flex-col gap-2 border-line border-t bg-surface px-3 pt-1 pb-2"
    >
      <div className="-mx-3 -mb-1 flex min-h-0 flex-col gap-2 overflow-y-auto overscroll-contain px-3 py-1 *:shrink-0 in-[.quorvi-keyboard-open]:not-focus-within:hidden">
        <CartTools />
        <EditedNumber />
        <Subtotal />
        <Payment />
        <CreditBox />
      </div>
      <p className="flex items-center justify-between gap-3">
        <span className="shrink-0 font-medium">{restaurantMode ? "Total del pedido" : "Total a Pagar"}</span>
        <output aria-label="Total" className="min-w-0 flex-1 font-bold text-amount">
          <Total />
        </output>
      </p>
      <ChargeButton />
    </footer>
  );
}

function Subtotal() {
  const subtotal = usePosTotals(({ cartSubtotal }) => cartSubtotal);
  return <AmountLine label="Subtotal">{formatMoney(subtotal)}</AmountLine>;
}

function Total() {
  const total = usePosTotals(({ cartTotal }) => cartTotal);
  return <ResponsiveNumber align="right">{formatMoney(total)}</ResponsiveNumber>;
}

/**
 * The number of the earlier sale that is being changed. Somebody who forgets it would charge the next customer's things
 * in its place.
 */
function EditedNumber() {
  const edited = usePosSale(({ editingLayaway }) => editingLayaway);
  if (!edited) return null;
  return (
    <AmountLine label="Editando" className="font-medium text-warn">
      {firstText(edited.orderNumber, edited.id)}
    </AmountLine>
  );
}

/** An order for a table is paid later. */
function Payment() {
  if (useIsForTable()) return null;
  return (
    <>
      <PriceChanges />
      <div className="flex flex-wrap items-center gap-2">
        <ShippingField />
        <PaymentField />
        <Cash />
      </div>
      <ShippingCostLine />
      <PaymentSummary />
      <SettlingDrawer />
    </>
  );
}

function PriceChanges() {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const { discountAmount, discountPercent, extraProfitAmount, shippingCharge, shippingTotal } = usePosTotals();
  const { productDiscountAmount } = shippingCharge;
  return (
    <>
      {discountAmount > 0 && (
        <AmountLine label={`Descuento ${formatPercent(discountPercent)}`}>-{formatMoney(discountAmount)}</AmountLine>
      )}
      {extraProfitAmount > 0 && <AmountLine label="Extra:">+{formatMoney(extraProfitAmount)}</AmountLine>}
      {productDiscountAmount > 0 && (
        <AmountLine label="Subsidio logístico:">-{formatMoney(productDiscountAmount)}</AmountLine>
      )}
      {restaurantMode && shippingTotal > 0 && <AmountLine label="Domicilio">{formatMoney(shippingTotal)}</AmountLine>}
    </>
  );
}

function Cash() {
  const cashDue = usePosTotals((totals) => totals.cashDue);
  return cashDue > 0 && <CashReceived cashDue={cashDue} />;
}

/*
 * Lays out an order's amounts in two ways, a compact one for its card and a longer one for its
 * detail. Both hand the whole order to the same small components, which read their own amounts
 * from it and render nothing, or fewer lines, where an amount doesn't apply. The summaries differ
 * in order, labels and treatment of a missing discount, but both end with ResultLines, where
 * marketplace figures, profit and total come together. Nothing is stored or changed here.
 */
import type { ReactNode } from "react";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { normalizeMarketplaceFinancials } from "../../core/rules/marketplaceFinancials";
import { formatMoney } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { normalizePaymentBreakdown } from "../../sales/records/mixedPayment";
import { getOrderShippingCharges } from "../../shipping/shippingCharges";
import { AmountLine } from "../../ui/AmountLine";
import { MercadoLibreAccountingCard } from "./MercadoLibreAccountingCard";
import {
  formatDiscountPercent,
  getCatalogPaymentFee,
  getCatalogPaymentFeeLabel,
  getCatalogPaymentGross,
  getOrderDownPayment,
  getOrderProfit,
  getOrderReceivedTotal,
} from "./orderMoney";

interface MoneySummaryProps {
  order: Fields;
  /**
   * Governs the profit line, and in the marketplace card the cost of goods and the note on profit.
   * What was paid and received is shown either way.
   */
  showsProfit: boolean;
}

/** The amounts on the order's card, with what is said about its parcel among them. */
export function CardMoneySummary({ order, showsProfit, children }: MoneySummaryProps & { children?: ReactNode }) {
  // Without a discount the card still keeps a line for it, with a zero amount, where the detail
  // leaves the line out.
  const discount = toAmount(order.discountAmount);
  return (
    <section aria-label="Resumen" className="flex flex-col gap-1.5 text-small">
      <h4 className="font-semibold">Resumen</h4>
      <ShippingLines order={order} />
      <DownPaymentBox order={order} label="Abono" />
      {discount > 0 ? (
        <AmountLine label={`Descuento${formatDiscountPercent(order)}`}>-{formatMoney(discount)}</AmountLine>
      ) : (
        <AmountLine label="Sin descuento">{formatMoney(0)}</AmountLine>
      )}
      <ExtraLine order={order} />
      <PaymentLines order={order} title="Pago mixto" surchargeLabel="Incluye recargo de" />
      {children}
      <ResultLines order={order} showsProfit={showsProfit} />
    </section>
  );
}

/** The amounts in the order's detail. */
export function DetailMoneySummary({ order, showsProfit }: MoneySummaryProps) {
  // Unlike the card, the detail gives no percentage beside the discount, only its amount.
  const discount = toAmount(order.discountAmount);
  return (
    <div className="flex flex-col gap-1.5">
      <AmountLine label="Subtotal">{formatMoney(toAmount(order.subtotal))}</AmountLine>
      {discount > 0 && <AmountLine label="Descuento">-{formatMoney(discount)}</AmountLine>}
      <ExtraLine order={order} />
      <ShippingLines order={order} />
      <PaymentLines order={order} title="Métodos de pago" surchargeLabel="Recargo" />
      <DownPaymentBox order={order} label="Abono contabilizado" />
      <ResultLines order={order} showsProfit={showsProfit} />
    </div>
  );
}

/**
 * The carrier's amount is shown even if it is zero; the extra and the subsidy only when they are
 * above zero. The signs before them are plain text: the extra is written with a plus, the subsidy
 * with a minus.
 */
function ShippingLines({ order }: { order: Fields }) {
  const { providerAmount, extraProfitAmount, productDiscountAmount } = getOrderShippingCharges(order);
  // Changes only the label: the amount comes from getOrderShippingCharges in both cases.
  const isMercadoLibre = normalizeMarketplaceFinancials(order).provider === "mercadolibre";
  const city = toText(toFields(order.shipping).city);
  return (
    <>
      <AmountLine label={isMercadoLibre ? "Envío pagado por el comprador" : "Envío real"}>
        {formatMoney(providerAmount)} {city}
      </AmountLine>
      {extraProfitAmount > 0 && <AmountLine label="Extra de envío">+{formatMoney(extraProfitAmount)}</AmountLine>}
      {productDiscountAmount > 0 && (
        <AmountLine label="Subsidio logístico en productos">-{formatMoney(productDiscountAmount)}</AmountLine>
      )}
    </>
  );
}

function ExtraLine({ order }: { order: Fields }) {
  const extra = toAmount(order.extraProfitAmount);
  // The comparison yields false for no extra, which React leaves out. Testing the bare number
  // instead would print a 0.
  return extra > 0 && <AmountLine label="Extra">+{formatMoney(extra)}</AmountLine>;
}

function DownPaymentBox({ order, label }: { order: Fields; label: string }) {
  const downPayment = getOrderDownPayment(order);
  // Null means that no made-to-order advance is enabled. An advance that is fully paid still gets
  // its box, with a remaining amount of zero. For advances of 30,000 and 50,000 with 20,000
  // pending, the box reads 80,000 and 20,000.
  if (!downPayment) return null;
  return (
    <div className="flex flex-col gap-1 rounded-control bg-surface-2 px-3 py-2">
      <AmountLine label={label}>{formatMoney(downPayment.amount)}</AmountLine>
      <AmountLine label="Saldo restante" className="font-semibold">
        {formatMoney(downPayment.remainingAmount)}
      </AmountLine>
    </div>
  );
}

/**
 * The method's name is also the React key of its line, so the list relies on each method coming
 * once in the breakdown.
 */
function PaymentLines({ order, title, surchargeLabel }: { order: Fields; title: string; surchargeLabel: string }) {
  const payments = normalizePaymentBreakdown(order);
  // Returns before the heading, so an order without a breakdown doesn't show a title with nothing
  // under it.
  if (payments.length === 0) return null;
  return (
    <>
      <p className="font-semibold">{title}</p>
      {payments.map(({ method, amount, surchargeAmount }) => (
        <div key={method}>
          <AmountLine label={method}>{formatMoney(amount)}</AmountLine>
          {surchargeAmount > 0 && (
            <p className="text-caption text-muted tabular-nums">
              {surchargeLabel} {formatMoney(surchargeAmount)}
            </p>
          )}
        </div>
      ))}
    </>
  );
}

/** What the order earned: for the store, then for its till. */
function ResultLines({ order, showsProfit }: MoneySummaryProps) {
  // A fee above zero is the same condition on which getOrderReceivedTotal switches to the net
  // amount, so the last label and its figure change together. With 100,000 paid, a fee of 3,500
  // and no stated net, the lines read 100,000, -3,500 and 96,500. If the provider states a net of
  // 95,000, that is the last figure, and the three lines needn't add up. Without a fee only
  // "Total" remains.
  const fee = getCatalogPaymentFee(order);
  return (
    <>
      <MercadoLibreAccountingCard order={order} showsProfit={showsProfit} />
      {showsProfit && <ProfitLine profit={getOrderProfit(order)} />}
      {fee > 0 && (
        <>
          <AmountLine label="Total pagado">{formatMoney(getCatalogPaymentGross(order))}</AmountLine>
          <AmountLine label={getCatalogPaymentFeeLabel(order)}>-{formatMoney(fee)}</AmountLine>
        </>
      )}
      <AmountLine label={fee > 0 ? "Total recibido" : "Total"} className="border-line border-t pt-1.5 font-bold">
        {formatMoney(getOrderReceivedTotal(order))}
      </AmountLine>
    </>
  );
}

/**
 * Breaking even counts as good: only a profit below zero takes the colour of a loss.
 */
function ProfitLine({ profit }: { profit: number }) {
  return (
    <AmountLine label="Ganancia" className={`font-semibold ${profit < 0 ? "text-bad" : "text-good"}`}>
      {formatMoney(profit)}
    </AmountLine>
  );
}

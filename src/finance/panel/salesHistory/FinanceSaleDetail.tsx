/*
 * Renders one sale as a header, a list of sold lines and a block of totals. The sale comes in
 * through the props and is only read: nothing here keeps state, and each figure is worked out
 * again on every render. The restaurant mode picks the wording throughout and, in the totals,
 * decides whether service lines or shipping lines are listed. Helpers return rows of label and
 * value, which one loop draws, so adding a figure means adding a row and not more markup.
 */
import type { ReactNode } from "react";
import { formatMoney } from "../../../core/rules/money";
import { isVoid } from "../../../core/rules/orderState";
import { readAmount, toAmount } from "../../../core/rules/recordAmounts";
import {
  getSaleItemsCost,
  getSaleNetProfit,
  getSaleTip,
  getShippingProviderCost,
  getShippingSubsidyAmount,
} from "../../../core/rules/saleFinance";
import { firstText, toValidDate } from "../../../core/rules/text";
import { listSoldLines } from "../../../goods/stock/soldLines";
import { getOrderStatusLabel } from "../../../sales/records/orderLabels";
import { AmountLine } from "../../../ui/AmountLine";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { toRecordState } from "../../../ui/controls/statusTones";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import type { FinanceSale } from "../../records/financeRecord";
import { getRestaurantChannelLabel } from "../restaurantChannels";
import type { SaleEntryProps } from "./saleEntry";
import { computeSaleItemProfit } from "./saleItemProfit";
import { getBuyerName, getSaleNumber, getSaleTexts, joinCity, readShipping } from "./saleTexts";

interface FinanceSaleDetailProps extends Pick<SaleEntryProps, "sale" | "restaurantMode" | "showNotification"> {
  /**
   * Called with the sale on display when the buyer's name is pressed. SaleDetailDialog ignores the
   * argument, because it already holds the same sale.
   */
  onOpenCustomer: (sale: FinanceSale) => void;
}

/** Everything the store knows about one sale's money. */
export function FinanceSaleDetail(props: FinanceSaleDetailProps) {
  const { sale, restaurantMode, showNotification, onOpenCustomer } = props;
  const texts = getSaleTexts(restaurantMode);
  // The first filled field wins. With none of them the header says so in words, and toValidDate is
  // not called at all.
  const date = sale.date || sale.operationalDate || sale.createdAt;
  return (
    <div className="flex flex-col gap-4">
      <header className="flex flex-col items-start">
        <CopyableOrderNumber
          value={getSaleNumber(sale)}
          showNotification={showNotification}
          className="wrap-anywhere text-muted text-small tabular-nums"
        />
        <button
          type="button"
          onClick={() => onOpenCustomer(sale)}
          className="min-h-11 text-left font-semibold text-title hover:underline"
        >
          {getBuyerName(sale, restaurantMode)}
        </button>
        <p className="tabular-nums">
          {date ? toValidDate(date).toLocaleString() : "Fecha no disponible"} -{" "}
          {firstText(sale.paymentMethod) || "Pago"}
        </p>
        <p>
          {texts.cashier}: {firstText(sale.sellerName, sale.profileName, sale.cashierName) || "Sin perfil registrado"}
        </p>
        {Boolean(sale.backdatedEntry) && <p>Fecha real de ingreso: {describeEntry(sale)}</p>}
      </header>
      <ul className="flex flex-col divide-y divide-line rounded-card border border-line">
        {listSoldLines(sale).map(({ label, amount, item }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a sale have no ids of their own
          <li key={place} className="flex flex-col gap-1 p-3">
            <AmountLine label={label} className="">
              {formatMoney(amount)}
            </AmountLine>
            {item && <ItemProfit sale={sale} item={item} label={texts.realProfit} />}
          </li>
        ))}
      </ul>
      <Totals {...props} />
    </div>
  );
}

/**
 * Used for backdated sales only. The sale's own date comes last, because the header already shows
 * it and the line is meant to tell when the sale was entered.
 */
function describeEntry({ enteredAt, createdAt, date }: FinanceSale): string {
  const moment = enteredAt || createdAt || date;
  return moment ? toValidDate(moment).toLocaleString() : "No disponible";
}

/**
 * Shows how a discount changes one line's profit. A line that bears no discount draws nothing, so
 * the list then shows just its amount.
 */
function ItemProfit({ sale, item, label }: { sale: FinanceSale; item: unknown; label: string }) {
  // The whole sale is needed, since a line's share of the discount depends on the value of all
  // lines. In a sale worth 100 with 10 off, a line of 30 bears 3 and is left with 27; at a cost of
  // 20 its real profit is 7.
  const { hasDiscount, afterDiscount, realProfit, shippingProductDiscount } = computeSaleItemProfit(sale, item);
  if (!hasDiscount) return null;
  return (
    <div className="text-small">
      {shippingProductDiscount > 0 && (
        <AmountLine label="Subsidio logistico asignado:">-{formatMoney(shippingProductDiscount)}</AmountLine>
      )}
      <AmountLine label="Después de descuento:">{formatMoney(afterDiscount)}</AmountLine>
      <AmountLine label={`${label}:`} className={realProfit >= 0 ? "text-good" : "text-bad"}>
        {formatMoney(realProfit)}
      </AmountLine>
    </div>
  );
}

/**
 * One row of the totals. Leaving out the third entry means the row is shown, because the loop in
 * Totals defaults it to true; only an explicit false hides it. The label also serves as the React
 * key, so no two rows of one sale may share a label.
 */
type DetailLine = [label: string, value: ReactNode, isShown?: boolean];

/**
 * Gathers the rows first and draws them in array order, then adds the note and the total. The
 * total stands outside the array because it has its own border and weight.
 */
function Totals({ sale, restaurantMode, showNotification }: FinanceSaleDetailProps) {
  const texts = getSaleTexts(restaurantMode);
  // This is the related order, so orderId is preferred and the sale's own id is no substitute,
  // unlike in the header's number. When both fields are empty, the row stays and reads "No
  // disponible".
  const orderNumber = firstText(sale.orderId, sale.orderNumber);
  const entryNote = firstText(sale.entryNote);
  const lines: DetailLine[] = [
    [texts.subtotal, formatMoney(toAmount(sale.subtotal))],
    [texts.detailCost, formatMoney(getSaleItemsCost(sale))],
    [texts.profit, formatMoney(getSaleNetProfit(sale))],
    ["Descuento", describeDiscount(sale)],
    ...(restaurantMode ? listServiceLines(sale) : listShippingLines(sale)),
    ["Estado", <SaleState key="state" sale={sale} />],
    [
      "Pedido relacionado",
      <CopyableOrderNumber key="order" value={orderNumber} showHash={false} showNotification={showNotification}>
        {orderNumber || "No disponible"}
      </CopyableOrderNumber>,
    ],
  ];
  return (
    <div className="flex flex-col gap-1.5 rounded-card bg-surface-2 p-3">
      {lines.map(
        ([label, value, isShown = true]) =>
          isShown && (
            <AmountLine key={label} label={<span className="text-muted">{label}</span>} className="">
              {value}
            </AmountLine>
          ),
      )}
      {entryNote && <p className="whitespace-pre-line text-muted text-small">{entryNote}</p>}
      <AmountLine label="Total" className="border-line border-t pt-2 font-semibold text-input">
        {formatMoney(toAmount(sale.total))}
      </AmountLine>
    </div>
  );
}

/**
 * Wording for two statuses. Any other status is handed to getOrderStatusLabel as it stands.
 */
const SALE_STATUSES = new Map([
  ["completed", "Completado"],
  ["paid", "Pagado"],
]);

/** Shows what became of an order. A sale at the counter has no such state. */
function SaleState({ sale }: { sale: FinanceSale }) {
  // The payment's status stands in for a missing order status. If both are empty, the text passed
  // on is empty too, and an empty label becomes "Contabilizado".
  const status = firstText(sale.status, sale.paymentStatus);
  const label = getOrderStatusLabel(status, SALE_STATUSES.get(status) ?? status) || "Contabilizado";
  // A void sale gets the canceled state whatever its status says, while the label still comes from
  // the status. A sale without any status takes the state of a paid one.
  return <QuorviStatusBadge state={isVoid(sale) ? "canceled" : toRecordState(status || "paid")} label={label} />;
}

/** Such as "12.5% - $ 5.000". */
function describeDiscount({ discountAmount, discountPercent }: FinanceSale): string {
  // The amount decides: at 0 the text is "Sin descuento", even if a percentage is recorded.
  // Passing the fixed text through Number drops trailing zeros, so 12.5 becomes "12.50" and then
  // 12.5 again, and 10 stays 10. Without a positive percentage only the money is shown.
  const [amount, percent] = [toAmount(discountAmount), toAmount(discountPercent)];
  if (amount === 0) return "Sin descuento";
  return (percent > 0 ? `${Number(percent.toFixed(2))}% - ` : "") + formatMoney(amount);
}

/**
 * Restaurant rows for Totals. Charge, tip and delivery are hidden unless they are above zero,
 * whereas the channel is always listed.
 */
function listServiceLines(sale: FinanceSale): DetailLine[] {
  const { amount, city } = readShipping(sale);
  const [charge, tip] = [toAmount(sale.serviceChargeAmount), getSaleTip(sale)];
  return [
    ["Cargos", formatMoney(charge), charge > 0],
    ["Propina para el personal", formatMoney(tip), tip > 0],
    ["Canal", getRestaurantChannelLabel(sale)],
    ["Valor domicilio", joinCity(amount, city), amount > 0],
  ];
}

/**
 * What the carrier received, what the store kept of the shipping, and how much of it was paid out of the products'
 * price.
 */
function listShippingLines(sale: FinanceSale): DetailLine[] {
  // Shop rows for Totals. The first one shows the carrier's cost and not what the buyer paid, and
  // it stays even at zero; the other two appear only above zero.
  const { amount, city, extraProfitAmount } = readShipping(sale);
  const providerCost = getShippingProviderCost(sale);
  // A recorded extra wins, even one of 0, because ?? falls through only on null or undefined.
  // Otherwise it is what the buyer paid beyond the carrier's cost: 9000 paid and 7000 passed on
  // leave 2000. If the carrier cost more than was paid, the result is 0 and not a negative extra.
  const extra = readAmount(extraProfitAmount) ?? Math.max(0, amount - providerCost);
  const subsidy = getShippingSubsidyAmount(sale);
  return [
    ["Envío real", joinCity(providerCost, city)],
    ["Extra de envío", `+${formatMoney(extra)}`, extra > 0],
    ["Subsidio logistico aplicado a productos", `-${formatMoney(subsidy)}`, subsidy > 0],
  ];
}

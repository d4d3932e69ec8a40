import { formatMoney, formatPercent } from "../../core/rules/money";
import { getShippingLineLabel } from "../../orders/receipts/shippingLineLabel";
import type { CartReceiptItem, CartReceiptSection } from "./receiptSections";

/** The quotation for a chat: it has to be read on any phone, without a picture. */
export function buildQuoteText(sections: readonly CartReceiptSection[], storeName: string): string {
  const lines = sections.flatMap((section) => [
    section.title || `Cotizacion - ${storeName}`,
    `Cliente: ${section.customerName}`,
    `Fecha: ${section.dateText}`,
    `Pago: ${section.paymentMethod}`,
    ...section.items.flatMap((item) => [
      `${describeQuotedItem(item)} - ${formatMoney(item.lineTotal)}`,
      ...item.details.map((detail) => `  ${detail}`),
    ]),
    ...listAmounts(section),
  ]);
  return lines.filter(Boolean).join("\n");
}

/** How much of what; what is weighed also says its price by weight. */
export function describeQuotedItem({ quantityLabel, name, weightUnitDetail }: CartReceiptItem): string {
  return weightUnitDetail ? `${quantityLabel} de ${name} (${weightUnitDetail})` : `${quantityLabel} ${name}`;
}

function listAmounts(section: CartReceiptSection): string[] {
  const { discountAmount, extraProfitAmount, shippingTotal, shippingCity, cardSurchargeAmount } = section;
  return [
    `Subtotal: ${formatMoney(section.subtotal)}`,
    discountAmount > 0 ? `Descuento ${formatPercent(section.discountPercent)}: -${formatMoney(discountAmount)}` : "",
    extraProfitAmount > 0 ? `Extra: +${formatMoney(extraProfitAmount)}` : "",
    shippingTotal > 0 ? `${getShippingLineLabel(section)}: ${formatMoney(shippingTotal)}` : "",
    shippingTotal > 0 && shippingCity ? `Ciudad de envío: ${shippingCity}` : "",
    cardSurchargeAmount > 0
      ? `Recargo tarjeta ${formatPercent(section.cardSurchargePercent)}: ${formatMoney(cardSurchargeAmount)}`
      : "",
    `Total: ${formatMoney(section.total)}`,
  ];
}

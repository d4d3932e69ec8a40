/*
 * Lays the sections out as plain lines, one under the other. The amounts arrive already worked out
 * in each section; here they are only formatted and put in order.
 */
import { formatMoney } from "../../core/rules/money";
import { listReceiptAmounts } from "../../sales/receipts/receiptAmounts";
import { describeReceiptItem } from "../../sales/receipts/receiptText";
import type { CartReceiptSection } from "../receipt/cartReceipt";

/** The quotation for a chat: it has to be read on any phone, without a picture. */
export function buildQuoteText(sections: readonly CartReceiptSection[], storeName: string): string {
  // A lone section has an empty title and is headed with the store's name; two sections bring
  // titles that tell them apart.
  const lines = sections.flatMap((section) => [
    section.title || `Cotizacion - ${storeName}`,
    `Cliente: ${section.customerName}`,
    `Fecha: ${section.dateText}`,
    `Pago: ${section.paymentMethod}`,
    ...section.items.flatMap((item) => [
      `${describeReceiptItem(item)} - ${formatMoney(item.lineTotal)}`,
      ...item.details.map((detail) => `  ${detail}`),
    ]),
    `Subtotal: ${formatMoney(section.subtotal)}`,
    ...listReceiptAmounts(section).flatMap(({ kind, label, text }) => [
      `${label}: ${text}`,
      kind === "shipping" && section.shippingCity ? `Ciudad de envío: ${section.shippingCity}` : "",
    ]),
    `Total: ${formatMoney(section.total)}`,
  ]);
  // Drops the empty entries that stand for amounts without a shipping city, which would otherwise
  // leave blank lines.
  return lines.filter(Boolean).join("\n");
}

/*
 * Turns a receipt section into plain text lines: the heading, the party, the date and the payment
 * first, then the items, and the sums last. The smaller functions fill in defaults for what a
 * section or an item leaves out. The amounts between subtotal and total come from
 * listReceiptAmounts, which has already dropped the empty ones and set their signs.
 */
import { formatMoney } from "../../core/rules/money";
import { getCartItemDiscountLabel } from "../records/cartLinePrice";
import type { ReceiptItem, ReceiptSection } from "./receipt";
import { listReceiptAmounts } from "./receiptAmounts";

/** A receipt for a chat, where no picture can be sent. */
export function buildReceiptTextLines(section: ReceiptSection, storeName: string): string[] {
  const { paymentBreakdown = [], items = [], itemFallback } = section;
  // An item without a discount yields an empty label here, and the filter at the end drops it so
  // that no blank line is left.
  return [
    section.title || `Pedido - ${storeName || "Quorvi"}`,
    `${section.partyLabel || "Cliente"}: ${getReceiptParty(section)}`,
    `Fecha: ${getReceiptDate(section)}`,
    `Pago: ${section.paymentMethod || "Efectivo"}`,
    ...paymentBreakdown.map(({ method, amount }) => `${method || "Pago"}: ${formatMoney(amount)}`),
    ...items.flatMap((item) => [
      `${describeReceiptItem(item, itemFallback)} - ${formatMoney(getReceiptItemTotal(item))}`,
      getCartItemDiscountLabel(item),
    ]),
    `Subtotal: ${formatMoney(section.subtotal)}`,
    ...listReceiptAmounts(section).map(({ label, text }) => `${label}: ${text}`),
    `Total: ${formatMoney(section.total)}`,
  ].filter(Boolean);
}

export function getReceiptParty({ customerName, partyFallback }: ReceiptSection): string {
  return customerName || partyFallback || "General";
}

export function getReceiptDate({ dateText }: ReceiptSection): string {
  return dateText || new Date().toLocaleString();
}

/** How much was bought of what. Goods sold by weight also show their price by weight. */
export function describeReceiptItem(item: ReceiptItem, fallbackName?: string): string {
  const { quantityLabel, name } = nameReceiptItem(item, fallbackName);
  const { weightUnitDetail } = item;
  return weightUnitDetail ? `${quantityLabel} de ${name} (${weightUnitDetail})` : `${quantityLabel} ${name}`;
}

export function nameReceiptItem({ quantityLabel, quantity = 0, name }: ReceiptItem, fallbackName?: string) {
  // A label of spaces counts as none: a quantity of 2 then gives "2 x", and a missing quantity "0
  // x".
  return { quantityLabel: quantityLabel?.trim() || `${quantity} x`, name: name || fallbackName || "Producto" };
}

/**
 * A finite line total wins, even 0. Otherwise a price of 2000 and a quantity of 3 give 6000.
 */
export function getReceiptItemTotal({ lineTotal, price = 0, quantity = 0 }: ReceiptItem): number {
  return lineTotal !== undefined && Number.isFinite(lineTotal) ? lineTotal : price * quantity;
}

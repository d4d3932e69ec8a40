/*
 * Turns one receipt section into HTML: title, header, details of the sale, notes, items and
 * totals. The larger functions only join finished markup, and text is escaped at the moment it is
 * placed between tags, mostly in `renderText` and `renderRow`. Callers therefore pass plain text
 * to these two; text escaped beforehand would show its entities on paper.
 */
import { escapeHtml } from "../../../core/rules/escapeHtml";
import { formatMoney } from "../../../core/rules/money";
import { getCartItemDiscountLabel } from "../../records/cartLinePrice";
import type { ReceiptItem, ReceiptPrintSettings, ReceiptSection } from "../receipt";
import { listReceiptAmounts } from "../receiptAmounts";
import { getReceiptDate, getReceiptItemTotal, getReceiptParty, nameReceiptItem } from "../receiptText";

/** Who sells: the top of every section. What is empty isn't printed. */
interface ReceiptHeader {
  storeName: string;
  address: string;
  logo: string;
}

export function renderReceiptSection(
  section: ReceiptSection,
  header: ReceiptHeader,
  settings: ReceiptPrintSettings,
): string {
  const notes = (section.notes ?? []).map((note) => renderText("p", note));
  const items = (section.items ?? []).map((item) => renderItem(item, section.itemFallback));
  // The notes' box has a border of its own, so without notes it is left out entirely instead of
  // printing a stray line.
  return `<section>
${renderText("h1", section.title)}
${renderHeader(header)}
<div class="meta">${renderMeta(section, settings)}</div>
${notes.length > 0 ? `<div class="notes">${notes.join("\n")}</div>` : ""}
<div class="items">${items.join("\n")}</div>
${section.hideTotals ? "" : `<div class="totals">${renderTotals(section)}</div>`}
</section>`;
}

function renderHeader({ storeName, address, logo }: ReceiptHeader): string {
  // An empty logo makes the whole expression an empty string, so no broken image is printed.
  const image = logo && `<img src="${escapeHtml(logo)}" alt="">`;
  return `<header>${image}<div>${renderText("h2", storeName)}${renderText("address", address)}</div></header>`;
}

/**
 * The date is printed under any settings, while the customer and the payment method each depend on
 * a switch. A hidden row leaves just an empty line in the markup.
 */
function renderMeta(section: ReceiptSection, { showCustomer, showPaymentMethod }: ReceiptPrintSettings): string {
  return [
    showCustomer ? renderRow(section.partyLabel || "Cliente", getReceiptParty(section)) : "",
    renderRow("Fecha", getReceiptDate(section)),
    showPaymentMethod ? renderRow("Pago", section.paymentMethod || "Efectivo") : "",
  ].join("\n");
}

function renderItem(item: ReceiptItem, fallbackName?: string): string {
  const { quantityLabel, name } = nameReceiptItem(item, fallbackName);
  // Without details the joined text is empty, and `renderText` then drops the paragraph.
  return `<article>
<div class="row"><span><b>${escapeHtml(quantityLabel)}</b> ${escapeHtml(name)}</span>
${item.hideAmount ? "" : `<b>${escapeHtml(formatMoney(getReceiptItemTotal(item)))}</b>`}</div>
${renderText("p", listDetails(item).join(" / "))}
</article>`;
}

function listDetails(item: ReceiptItem): string[] {
  const details = (item.details ?? []).map((detail) => detail.trim());
  const discount = getCartItemDiscountLabel(item);
  // Details are trimmed before the comparison, so a discount that is already among them isn't
  // printed twice: " A " and the discount "A" give one "A". An empty discount may be appended
  // here, but the filter removes it along with blank details.
  return (details.includes(discount) ? details : [...details, discount]).filter(Boolean);
}

function renderTotals(section: ReceiptSection): string {
  const payments = (section.paymentBreakdown ?? []).map(({ method, amount }) => renderMoney(method || "Pago", amount));
  // The rows are printed in this order, with the total last in a box of its own that the styles
  // make larger.
  return [
    renderMoney("Subtotal", section.subtotal),
    ...payments,
    ...listReceiptAmounts(section).map(({ label, amount }) => renderMoney(label, amount)),
    `<div class="total">${renderMoney("Total", section.total)}</div>`,
  ].join("\n");
}

/**
 * A missing amount counts as 0, so its row is still printed.
 */
function renderMoney(label: string, amount = 0): string {
  return renderRow(label, formatMoney(amount));
}

function renderRow(label: string, value: string): string {
  return `<div class="row"><span>${escapeHtml(label)}</span><b>${escapeHtml(value)}</b></div>`;
}

/**
 * Empty or missing text gives an empty string instead of an empty element, whose margin would take
 * up paper. The tag name isn't escaped, which is why its type allows just these four.
 */
function renderText(element: "h1" | "h2" | "address" | "p", text = ""): string {
  return text && `<${element}>${escapeHtml(text)}</${element}>`;
}

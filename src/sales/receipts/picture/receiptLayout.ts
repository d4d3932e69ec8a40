/*
 * Works out how a receipt section fits on its card before anything is drawn. Texts are wrapped
 * with the pen's measurements, each part gets a height, and `cardHeight` adds them up together
 * with the fixed distances. The canvas code then draws from the result, using the line heights
 * exported here.
 */
import { formatMoney } from "../../../core/rules/money";
import { font, wrapText } from "../../../ui/images/canvasPen";
import { getCartItemDiscountLabel } from "../../records/cartLinePrice";
import type { ReceiptItem, ReceiptSection } from "../receipt";
import { listReceiptAmounts, type ReceiptAmount } from "../receiptAmounts";
import { describeReceiptItem, getReceiptDate, getReceiptItemTotal, getReceiptParty } from "../receiptText";

export const INK = "#030712";
export const GREEN = "#047857";
const TITLE_HEIGHT = 48;
export const NAME_LINE = 34;
export const DATE_LINE = 25;
export const ITEM_LINE = 31;
export const DETAIL_LINE = 20;
export const TOTALS_LINE = 39;
export const CITY_LINE = 24;

/** A receipt in lines that fit into its card, with the heights that they take, in pixels of the picture. */
export type ReceiptLayout = ReturnType<typeof layOutReceipt>;
export type ItemLayout = ReturnType<typeof layOutItem>;

export function layOutReceipt(pen: CanvasRenderingContext2D, section: ReceiptSection, hasLogo: boolean) {
  // Beside a logo the header's text has less room and wraps sooner.
  const width = hasLogo ? 420 : 600;
  const nameLines = wrapText(pen, getReceiptParty(section), { style: font(900, 28), width, maxLines: 4 });
  const dateLines = wrapText(pen, getReceiptDate(section), { style: font(700, 21), width, maxLines: 2 });
  const headerTextHeight = 72 + NAME_LINE * nameLines.length + DATE_LINE * dateLines.length;
  // One name line and one date line need 72 + 34 + 25 + 18 = 149, so the minimum of 166 holds,
  // which also leaves room for a logo. Four name lines and one date line need 251.
  const headerHeight = Math.max(166, headerTextHeight + 18);
  const titleHeight = section.title ? TITLE_HEIGHT : 0;
  const items = (section.items ?? []).map((item) => layOutItem(pen, item, section.itemFallback));
  const itemsHeight = items.reduce((sum, { height }) => sum + height, 0);
  const totals = listTotals(section);
  // Starts at 72 for the "Total" line and the space around it, which aren't among the rows. The
  // condition on `note` has to match the one in `drawTotals`.
  const totalsHeight = totals.reduce((sum, { note }) => sum + TOTALS_LINE + (note ? CITY_LINE : 0), 72);
  // The fixed numbers in `cardHeight` belong to the distances in `renderReceiptSectionCanvas`. As
  // they stand, the card ends 60 pixels below the `y` of the "Total" line, whatever the number of
  // items and rows.
  return {
    headerWidth: width,
    nameLines,
    dateLines,
    headerTextHeight,
    headerHeight,
    titleHeight,
    items,
    totals,
    cardHeight: 76 + titleHeight + headerHeight + 34 + itemsHeight + 28 + totalsHeight,
  };
}

function layOutItem(pen: CanvasRenderingContext2D, item: ReceiptItem, fallbackName?: string) {
  const limits = { style: font(900, 24), width: 430, maxLines: item.weightUnitDetail ? 3 : 2 };
  // Where a line has details, its discount is among them.
  const discount = item.selectionRows ? "" : getCartItemDiscountLabel(item);
  // An empty discount is dropped here, since it would otherwise be wrapped as a text of its own.
  // Name and discount each have their own limit of lines.
  const texts = [describeReceiptItem(item, fallbackName), discount].filter(Boolean);
  const lines = texts.flatMap((text) => wrapText(pen, text, limits));
  const details = (item.selectionRows ?? []).map(({ label, value }) => {
    const detailLines = wrapText(pen, label, { style: font(700, 16), width: 410, maxLines: 2 });
    // One line takes 20 + 5 = 25 pixels, two take 45.
    return { lines: detailLines, value, height: Math.max(25, DETAIL_LINE * detailLines.length + 5) };
  });
  const textHeight = ITEM_LINE * lines.length;
  const detailsHeight = details.reduce((sum, { height }) => sum + height, 0);
  // Without details a single line needs 31 + 18 = 49 and gets the minimum of 54, two lines get 80.
  // A single line with one short detail takes 31 + 4 + 25 + 18 = 78.
  const height = details.length ? textHeight + 4 + detailsHeight + 18 : Math.max(54, textHeight + 18);
  return { lines, details, textHeight, height, amount: formatMoney(getReceiptItemTotal(item)) };
}

interface TotalsRow {
  label: string;
  value: string;
  color: string;
  /** Text for a line of its own below. */
  note?: string;
}

/**
 * Typed by kind, so that a new kind of amount doesn't compile until it has a colour here.
 */
const AMOUNT_COLORS: Record<ReceiptAmount["kind"], string> = {
  discount: "#dc2626",
  extra: GREEN,
  shipping: "#d66b75",
  surcharge: "#b45309",
};

function listTotals(section: ReceiptSection): TotalsRow[] {
  const { paymentBreakdown = [], shippingCity } = section;
  // The order here is the order on the card. Only a shipping row with a known city carries a note,
  // and that note makes the card taller.
  return [
    { label: "Subtotal", value: formatMoney(section.subtotal), color: INK },
    { label: "Metodo de pago", value: section.paymentMethod || "Efectivo", color: INK },
    ...paymentBreakdown.map(({ method, amount }) => ({
      label: method || "Pago",
      value: formatMoney(amount),
      color: "#475569",
    })),
    ...listReceiptAmounts(section).map(({ kind, label, text }) => ({
      label,
      value: text,
      color: AMOUNT_COLORS[kind],
      note: kind === "shipping" && shippingCity ? `Ciudad: ${shippingCity}` : undefined,
    })),
  ];
}

/*
 * Works out how a quotation's text breaks into lines and how tall its card must be, before
 * anything is drawn. layOutSection wraps the header, lays out the items and lists the totals, then
 * adds up their heights. The canvas context serves only to measure text, and its font is changed
 * on the way.
 */
import { formatMoney, formatPercent } from "../../../core/rules/money";
import { getShippingLineLabel } from "../../../orders/receipts/shippingLineLabel";
import { describeQuotedItem } from "../quoteText";
import type { CartReceiptItem, CartReceiptSection } from "../receiptSections";
import { wrapWords } from "./wrapWords";

export const INK = "#030712";
export const GREEN = "#047857";
/**
 * The heights from here on go into the card's height, so drawing has to step down by the same
 * amounts or the text and its card no longer fit together.
 */
export const TITLE_HEIGHT = 48;
export const NAME_LINE = 34;
export const DATE_LINE = 25;
export const ITEM_LINE = 31;
export const DETAIL_LINE = 20;
export const TOTALS_LINE = 39;
export const CITY_LINE = 24;

export const font = (weight: 500 | 700 | 900, size: number) => `${weight} ${size}px Arial`;

/** The proposal in lines that fit into its card, with the heights that they take, in pixels of the picture. */
export type SectionLayout = ReturnType<typeof layOutSection>;
export type ItemLayout = ReturnType<typeof layOutItem>;

export function layOutSection(pen: CanvasRenderingContext2D, section: CartReceiptSection, hasLogo: boolean) {
  // The name and date get a narrower column when a logo has to fit beside them.
  const nameWidth = hasLogo ? 420 : 600;
  const nameLines = wrap(pen, section.customerName, font(900, 28), { width: nameWidth, maxLines: 4 });
  const dateLines = wrap(pen, section.dateText, font(700, 21), { width: nameWidth, maxLines: 2 });
  const headerTextHeight = 72 + NAME_LINE * nameLines.length + DATE_LINE * dateLines.length;
  // One name line and one date line need 131 + 18 = 149, so the minimum of 166 applies; a second
  // name line makes it 183.
  const headerHeight = Math.max(166, headerTextHeight + 18);
  const titleHeight = section.title ? TITLE_HEIGHT : 0;
  const items = section.items.map((item) => layOutItem(pen, item));
  const itemsHeight = items.reduce((sum, { height }) => sum + height, 0);
  const totals = listTotals(section);
  // A row takes 39, or 63 with a note below it. An empty city gives an empty note, which adds
  // nothing.
  const totalsHeight = totals.reduce((sum, { note }) => sum + TOTALS_LINE + (note ? CITY_LINE : 0), 72);
  // An untitled card with one name line, one date line, one plain single-line item and two totals
  // rows is 76 + 0 + 166 + 34 + 48 + 28 + 150 = 502 high.
  return {
    ...{ nameWidth, nameLines, dateLines, headerTextHeight, headerHeight, titleHeight, items, totals },
    cardHeight: 76 + titleHeight + headerHeight + 34 + itemsHeight + 28 + totalsHeight,
  };
}

function layOutItem(pen: CanvasRenderingContext2D, item: CartReceiptItem) {
  const maxLines = item.weightUnitDetail ? 3 : 2;
  const lines = wrap(pen, describeQuotedItem(item), font(900, 24), { width: 430, maxLines });
  const details = item.selectionRows.map(({ label, value }) => {
    const detailLines = wrap(pen, label, font(700, 16), { width: 410, maxLines: 2 });
    // One label line takes 25 and two take 45. The minimum keeps room for the value beside a label
    // without lines.
    return { lines: detailLines, value, height: Math.max(25, DETAIL_LINE * detailLines.length + 5) };
  });
  const textHeight = ITEM_LINE * lines.length;
  const detailsHeight = details.reduce((sum, { height }) => sum + height, 0);
  // A single-line item takes 31 + 17 = 48; with one single-line detail it takes 31 + 4 + 25 + 18 =
  // 78.
  const height = details.length ? textHeight + 4 + detailsHeight + 18 : textHeight + 17;
  return { lines, details, textHeight, height, amount: formatMoney(item.lineTotal) };
}

interface TotalsRow {
  label: string;
  value: string;
  color: string;
  /** A line of its own below. */
  note?: string;
}

function listTotals(section: CartReceiptSection): TotalsRow[] {
  const { discountAmount, extraProfitAmount, shippingTotal, shippingCity, cardSurchargeAmount } = section;
  // Amounts of zero leave false in the list, which the filter below removes, so absent charges
  // take no height either.
  const rows: (TotalsRow | false)[] = [
    { label: "Subtotal", value: formatMoney(section.subtotal), color: INK },
    { label: "Metodo de pago", value: section.paymentMethod, color: INK },
    discountAmount > 0 && {
      label: `Descuento ${formatPercent(section.discountPercent)}`,
      value: `-${formatMoney(discountAmount)}`,
      color: "#dc2626",
    },
    extraProfitAmount > 0 && { label: "Extra", value: `+${formatMoney(extraProfitAmount)}`, color: GREEN },
    shippingTotal > 0 && {
      label: getShippingLineLabel(section),
      value: formatMoney(shippingTotal),
      color: "#d66b75",
      note: shippingCity && `Ciudad: ${shippingCity}`,
    },
    cardSurchargeAmount > 0 && {
      label: `Recargo tarjeta ${formatPercent(section.cardSurchargePercent)}`,
      value: formatMoney(cardSurchargeAmount),
      color: "#b45309",
    },
  ];
  return rows.filter((row) => row !== false);
}

function wrap(pen: CanvasRenderingContext2D, text: string, style: string, limits: { width: number; maxLines: number }) {
  // measureText uses the font that is set at that moment, so this must come before wrapping. The
  // pen keeps the font afterwards.
  pen.font = style;
  return wrapWords(text, limits, (line) => pen.measureText(line).width);
}

/*
 * Draws one receipt section as a card on a canvas 900 pixels wide. `layOutReceipt` first breaks
 * the text into lines and works out the heights; then the canvas gets its size, and the parts are
 * drawn from top to bottom with a running `y`. The drawing steps use the same line heights as the
 * layout, so a changed distance here needs the same change there, or the card ends too early or
 * too late.
 */
import { formatMoney } from "../../../core/rules/money";
import { drawBox, font, getPen, write } from "../../../ui/images/canvasPen";
import type { ReceiptSection } from "../receipt";
import {
  CITY_LINE,
  DATE_LINE,
  DETAIL_LINE,
  GREEN,
  INK,
  ITEM_LINE,
  type ItemLayout,
  layOutReceipt,
  NAME_LINE,
  type ReceiptLayout,
  TOTALS_LINE,
} from "./receiptLayout";

const WIDTH = 900;
/**
 * 62 + 776 + 62 is the picture's width, so the card stands in the middle.
 */
const CARD = { left: 62, top: 42, width: 776, radius: 28 };
/** The left and right edge of all text. */
const [LEFT, RIGHT] = [100, 800];
const HEADER_TOP = 80;
/** A long store name gets smaller letters, since the card would cut it otherwise. */
const WATERMARK = { size: 78, width: 760 };
/** The logo's place. `room` includes its shadow. */
const LOGO = { left: 668, size: 132, radius: 26, room: 150 };

/** A receipt, or a proposal, as a card in the store's name. */
export function renderReceiptSectionCanvas(
  section: ReceiptSection,
  { storeName, logo }: { storeName: string; logo: HTMLImageElement | null },
): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  const pen = getPen(canvas);
  // Measuring comes before sizing because the height depends on the wrapped lines. Drawing has to
  // come after it: setting a canvas's width or height clears it and resets the pen.
  const layout = layOutReceipt(pen, section, logo !== null);
  canvas.width = WIDTH;
  canvas.height = layout.cardHeight + 2 * CARD.top;
  drawCard(pen, canvas.height, layout.cardHeight, storeName);
  if (section.title) write(pen, section.title, { x: LEFT, y: 106, style: font(900, 27), color: "#b91c1c", width: 700 });
  drawHeader(pen, layout, section.partyLabel || "Cliente");
  // Centres the logo over title and header together. With a header of 166 and no title it starts
  // at 80 + (166 - 150) / 2 = 88, with a title at 112.
  if (logo) drawLogo(pen, logo, HEADER_TOP + (layout.titleHeight + layout.headerHeight - LOGO.room) / 2);

  const itemsTop = HEADER_TOP + layout.titleHeight + layout.headerHeight;
  drawDivider(pen, itemsTop);
  // Text is placed by the `y` of its first line, hence the 48 pixels below the divider. Each item
  // then moves `y` on by the height that the layout gave it.
  let y = itemsTop + 48;
  for (const item of layout.items) {
    drawItem(pen, item, y);
    y += item.height;
  }
  drawDivider(pen, y + 12);
  drawTotals(pen, layout, formatMoney(section.total), y + 54);
  return canvas;
}

function drawCard(pen: CanvasRenderingContext2D, pictureHeight: number, height: number, storeName: string): void {
  pen.fillStyle = "#ffffff";
  pen.fillRect(0, 0, WIDTH, pictureHeight);
  drawBox(pen, { ...CARD, height, fill: "#ffffff", outline: "#e5e7eb", shadow: "rgba(15,23,42,.10)" });

  pen.save();
  // Clips to the path that `drawBox` has just left on the pen, so no other path may begin in
  // between. It keeps the slanted name inside the card.
  pen.clip();
  // The origin moves to just below the card's middle, so that the name can be drawn at 0, 0 and
  // turns around its own centre, by about 41 degrees.
  pen.translate(WIDTH / 2, CARD.top + height / 2 + 22);
  pen.rotate(-Math.PI / 4.4);
  pen.globalAlpha = 0.075;
  pen.font = font(900, WATERMARK.size);
  // The width is measured at full size, so the font must be set before. A name 1520 pixels wide is
  // halved to size 39; a short or empty one stays at 78.
  const size = WATERMARK.size * Math.min(1, WATERMARK.width / pen.measureText(storeName).width);
  write(pen, storeName, { x: 0, y: 0, style: font(900, size), color: "#111827", align: "center" });
  pen.restore();
}

function drawHeader(pen: CanvasRenderingContext2D, layout: ReceiptLayout, partyLabel: string): void {
  const { nameLines, dateLines, headerWidth: width, headerHeight, headerTextHeight } = layout;
  // Centres the text block in the header. One name line and one date line take 131 of 166 pixels,
  // so the block starts 17.5 below the header's top.
  const top = HEADER_TOP + layout.titleHeight + (headerHeight - headerTextHeight) / 2;
  write(pen, partyLabel.toUpperCase(), { x: LEFT, y: top + 18, style: font(900, 18), color: "#9ca3af" });
  let y = top + 58;
  for (const line of nameLines) {
    write(pen, line, { x: LEFT, y, style: font(900, 30), color: INK, width });
    y += NAME_LINE;
  }
  y += 8;
  for (const line of dateLines) {
    write(pen, line, { x: LEFT, y, style: font(700, 21), color: "#6b7280", width });
    y += DATE_LINE;
  }
}

/** Draws the logo so that it fills its box. What doesn't fit its shape is cut off. */
function drawLogo(pen: CanvasRenderingContext2D, logo: HTMLImageElement, top: number): void {
  const { left, size, radius } = LOGO;
  pen.save();
  drawBox(pen, { left, top, width: size, height: size, radius, fill: "#ffffff", shadow: "rgba(15,23,42,.20)" });
  pen.clip();
  // Scales by the shorter side. A logo of 400 by 200 becomes 264 by 132, and the clip cuts 66
  // pixels off at the left and right.
  const scale = size / Math.min(logo.naturalWidth, logo.naturalHeight);
  const [width, height] = [logo.naturalWidth * scale, logo.naturalHeight * scale];
  pen.drawImage(logo, left + (size - width) / 2, top + (size - height) / 2, width, height);
  // Ends the clip as well; without this, everything drawn later would be visible only inside the
  // logo's box.
  pen.restore();
}

function drawItem(
  pen: CanvasRenderingContext2D,
  { lines, details, textHeight, amount }: ItemLayout,
  top: number,
): void {
  const style = font(900, 24);
  for (const [index, line] of lines.entries()) {
    write(pen, line, { x: LEFT, y: top + index * ITEM_LINE, style, color: INK, width: 430 });
  }
  write(pen, amount, { x: RIGHT, y: top, style, color: INK, width: 210, align: "right" });

  // The details start below all lines of the name, with the 4 pixels that the layout counts too.
  let y = top + textHeight + 4;
  for (const { lines: detailLines, value, height } of details) {
    pen.fillStyle = "#9ca3af";
    pen.beginPath();
    pen.arc(LEFT + 5, y - 5, 2.5, 0, 2 * Math.PI);
    pen.fill();
    for (const [index, line] of detailLines.entries()) {
      const place = { x: LEFT + 18, y: y + index * DETAIL_LINE, width: 410 };
      write(pen, line, { ...place, style: font(700, 16), color: "#6b7280" });
    }
    // The value stands beside the first line of its label, even when the label wraps.
    write(pen, value, { x: RIGHT, y, style: font(700, 15), color: "#9ca3af", width: 190, align: "right" });
    y += height;
  }
}

function drawTotals(pen: CanvasRenderingContext2D, { totals }: ReceiptLayout, total: string, top: number): void {
  let y = top;
  for (const { label, value, color, note } of totals) {
    write(pen, label, { x: LEFT, y, style: font(500, 28), color, width: 440 });
    write(pen, value, { x: RIGHT, y, style: font(900, 25), color, width: 240, align: "right" });
    if (note) {
      // A note moves the rows below it down by `CITY_LINE`, which the layout adds to the height
      // under the same condition.
      y += CITY_LINE;
      write(pen, note, { x: LEFT, y, style: font(700, 18), color: INK, width: 430 });
    }
    y += TOTALS_LINE;
  }
  const strong = { y: y + 10, style: font(900, 34), color: GREEN };
  write(pen, "Total", { ...strong, x: LEFT });
  write(pen, total, { ...strong, x: RIGHT, align: "right" });
}

function drawDivider(pen: CanvasRenderingContext2D, y: number): void {
  pen.strokeStyle = "#f3f4f6";
  pen.lineWidth = 2;
  pen.beginPath();
  pen.moveTo(LEFT, y);
  pen.lineTo(RIGHT, y);
  pen.stroke();
}

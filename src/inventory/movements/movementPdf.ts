/*
 * Draws a list of movements as a PDF table on landscape A4 pages. The report runs as a generator
 * that yields between rows, and the document is saved once it has ended. Each page gets a header
 * and column titles when it is added, and the first one also gets totals over the rows. Footers
 * come last, because they tell the number of pages. One list of columns gives the titles and the
 * cells their places, so both stay aligned.
 */
import { PDFDocument, rgb } from "pdf-lib";
import { createPdfPen, embedPdfFonts, type PdfFonts, type PdfPen } from "../../core/documents/pdfPen";
import { fitPdfText } from "../../core/documents/pdfText";
import { finishInSlices, type SlicedWork } from "../../core/runtime/slices";
import { summarizeInventoryMovements } from "./movementBalances";
import { formatMovementQuantity } from "./movementQuantity";
import type { InventoryMovementRow } from "./movementRow";
import { type MovementPdfLabels, movementPdfLabels, toRestaurantMovementWording } from "./movementTexts";

/** A landscape A4 page, in points from its lower left corner. */
const PAGE_SIZE: [number, number] = [841.89, 595.28];
const MARGIN = 32;
/**
 * 841.89 - 2 × 32 = 777.89 points. The columns end at 745 + 64 = 809, just inside the right edge
 * at 809.89.
 */
const TABLE_WIDTH = PAGE_SIZE[0] - 2 * MARGIN;
const ROW_HEIGHT = 25;
/**
 * A row may still be drawn at this height, but not below it. The first page starts its rows at 449
 * - 25 = 424 and the 14th is at 99. Later pages start at 461 and the 16th is at 86. Changing a
 * height here also changes the page counts that the tests expect.
 */
const LOWEST_ROW_Y = 81;
const CELL_SIZE = 6.8;
/** The table begins lower on the first page, which has the totals above it. */
const FIRST_TABLE_TOP = 449;
const TABLE_TOP = 486;

interface MovementReport {
  storeName?: string;
  /** The days as they were chosen. */
  dateFrom?: string;
  dateTo?: string;
  selectionLabel?: string;
  /**
   * The rows are drawn in the order given. Nothing here sorts or filters them.
   */
  rows: readonly InventoryMovementRow[];
  restaurantMode: boolean;
}

interface Column {
  title: string;
  x: number;
  width: number;
  align: "left" | "right";
  read: (row: InventoryMovementRow) => string;
}

/** Builds the PDF in slices. A year of a large shop takes long, and the page must respond meanwhile. */
export async function buildInventoryMovementPdf(report: MovementReport): Promise<Blob> {
  const document = await PDFDocument.create();
  const fonts = await embedPdfFonts(document);
  // This must end before the document is saved, or the file would lack rows and footers.
  await finishInSlices(drawReport(document, fonts, report));
  const bytes = await document.save();
  return new Blob([bytes as Uint8Array<ArrayBuffer>], { type: "application/pdf" });
}

function* drawReport(document: PDFDocument, fonts: PdfFonts, report: MovementReport): SlicedWork<void> {
  const labels = movementPdfLabels(report.restaurantMode);
  const columns = listColumns(labels, report.restaurantMode);
  // Starts a page and returns the height of its first row. It uses `pages`, which is declared
  // below it, so it can't be called before that declaration has run.
  const addPage = (tableTop: number) => {
    const pen = createPdfPen(document.addPage(PAGE_SIZE), fonts);
    drawHeader(pen, labels, report);
    drawColumnTitles(pen, columns, tableTop);
    pages.push(pen);
    return { pen, y: tableTop - ROW_HEIGHT };
  };
  const pages: PdfPen[] = [];
  let place = addPage(FIRST_TABLE_TOP);
  drawTotals(place.pen, labels, report.rows);
  for (const [index, row] of report.rows.entries()) {
    // The check comes before a row is drawn and not after it, so a list that exactly fills a page
    // leaves no empty page behind. Without rows, the first page still has its totals and titles.
    if (place.y < LOWEST_ROW_Y) place = addPage(TABLE_TOP);
    // The band follows the index in the whole report, so the stripes go on across a page break.
    drawRow(place.pen, columns, row, { y: place.y, hasBand: index % 2 === 1 });
    place.y -= ROW_HEIGHT;
    yield;
  }
  // A second pass over the pages, since "Pagina 1 de 3" can't be written until the last row has
  // found its page.
  for (const [index, pen] of pages.entries()) {
    drawFooter(pen, labels, `Pagina ${index + 1} de ${pages.length}`);
    yield;
  }
}

function drawHeader({ write }: PdfPen, labels: MovementPdfLabels, report: MovementReport): void {
  // These defaults replace undefined alone, so an empty store name stays empty. The dates below
  // use `||`, and there an empty text also becomes "Inicio" or "Hoy".
  const { storeName = "Quorvi", dateFrom, dateTo, selectionLabel = labels.defaultSelection } = report;
  write(storeName, MARGIN, 558, { font: "bold", size: 17, color: rgb(0.03, 0.04, 0.05) });
  write(labels.title, MARGIN, 536, { font: "bold", size: 12, color: rgb(0.1, 0.12, 0.15) });
  const period = `Periodo: ${dateFrom || "Inicio"} a ${dateTo || "Hoy"}`;
  write(`${period}  |  ${selectionLabel}`, MARGIN, 519, {
    font: "regular",
    size: 8.5,
    color: rgb(0.35, 0.38, 0.43),
  });
}

function drawTotals({ page, write }: PdfPen, labels: MovementPdfLabels, rows: readonly InventoryMovementRow[]): void {
  const { movementCount, entries, exits, net, productIds } = summarizeInventoryMovements(rows);
  const metrics = [
    { x: 32, label: labels.movementMetric, value: String(movementCount) },
    { x: 188, label: labels.entryMetric, value: formatMovementQuantity(entries) },
    { x: 344, label: labels.exitMetric, value: formatMovementQuantity(exits) },
    { x: 500, label: labels.netMetric, value: formatMovementQuantity(net) },
    { x: 656, label: labels.itemMetric, value: String(productIds.size) },
  ];
  // The boxes are drawn before their texts, because later drawing covers earlier drawing in a PDF.
  for (const { x } of metrics) {
    page.drawRectangle({
      x,
      y: 477,
      width: 145,
      height: 31,
      color: rgb(0.96, 0.965, 0.973),
      borderWidth: 0.5,
      borderColor: rgb(0.86, 0.87, 0.9),
    });
  }
  for (const { x, label } of metrics) {
    write(label, x + 8, 496, { font: "regular", size: 7, color: rgb(0.42, 0.45, 0.5) });
  }
  for (const { x, value } of metrics) {
    write(value, x + 8, 483, { font: "bold", size: 10, color: rgb(0.04, 0.05, 0.07) });
  }
}

function drawColumnTitles({ page, write, writeRight }: PdfPen, columns: readonly Column[], tableTop: number): void {
  const [x, y] = [MARGIN, tableTop - 3];
  page.drawRectangle({ x, y, width: TABLE_WIDTH, height: 21, color: rgb(0.06, 0.07, 0.09) });
  const style = { font: "bold", size: 6.7, color: rgb(1, 1, 1) } as const;
  for (const column of columns) {
    if (column.align === "right") writeRight(column.title, column, tableTop + 4, style);
    else write(column.title, column.x + 3, tableTop + 4, style);
  }
}

function drawRow(
  { page, fonts, write, writeRight }: PdfPen,
  columns: readonly Column[],
  row: InventoryMovementRow,
  { y, hasBand }: { y: number; hasBand: boolean },
): void {
  // The row's area reaches from 5 points below its base line to 20 above. With rows 25 apart, each
  // area begins where the next one ends, so bands leave no gap.
  const bottom = y - 5;
  if (hasBand) {
    const place = { x: MARGIN, y: bottom, width: TABLE_WIDTH, height: ROW_HEIGHT };
    page.drawRectangle({ ...place, color: rgb(0.98, 0.982, 0.987) });
  }
  const style = { font: "regular", size: CELL_SIZE, color: rgb(0.13, 0.15, 0.18) } as const;
  for (const column of columns) {
    // Taking 6 off the width leaves 3 points free on the left, where left-aligned text starts, and
    // 3 on the right. The text is measured with the same font and size that `style` draws with. If
    // they differed, it could run into the next column.
    const text = fitPdfText(column.read(row), column.width - 6, fonts.regular, CELL_SIZE);
    if (column.align === "right") writeRight(text, column, y + 4, style);
    else write(text, column.x + 3, y + 4, style);
  }
  page.drawLine({
    start: { x: MARGIN, y: bottom },
    end: { x: MARGIN + TABLE_WIDTH, y: bottom },
    thickness: 0.35,
    color: rgb(0.88, 0.89, 0.91),
  });
}

function drawFooter({ write, writeRight }: PdfPen, { footer }: MovementPdfLabels, pageNumber: string): void {
  const style = { font: "regular", size: 7, color: rgb(0.46, 0.48, 0.52) } as const;
  write(footer, MARGIN, 14, style);
  writeRight(pageNumber, { x: MARGIN + TABLE_WIDTH - 90, width: 90 }, 14, style);
}

/**
 * No time zone is given, so the ISO times are shown in the time zone of the device.
 */
const momentStyle = new Intl.DateTimeFormat("es-CO", {
  day: "2-digit",
  month: "2-digit",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
});

function listColumns(labels: MovementPdfLabels, restaurantMode: boolean): Column[] {
  const writeStock = (stock: number | null) => (stock === null ? "-" : formatMovementQuantity(stock));
  // A movement fills one of the two unit columns, and the other shows "-". The net column has the
  // signed number.
  const writeUnits = (type: InventoryMovementRow["type"]) => (row: InventoryMovementRow) =>
    row.type === type ? formatMovementQuantity(row.quantity) : "-";
  // Each column starts 4 points after the end of the one before, such as 32 + 80 + 4 = 116. When
  // one is widened, those to its right must move too.
  return [
    {
      title: "Fecha",
      x: 32,
      width: 80,
      align: "left",
      read: ({ dateIso }) => momentStyle.format(new Date(dateIso)),
    },
    { title: labels.itemColumn, x: 116, width: 126, align: "left", read: nameProduct },
    {
      title: labels.sourceColumn,
      x: 246,
      width: 80,
      align: "left",
      read: ({ source }) => (restaurantMode ? toRestaurantMovementWording(source) : source),
    },
    { title: "Referencia", x: 330, width: 78, align: "left", read: ({ reference }) => reference },
    { title: "Responsable", x: 412, width: 105, align: "left", read: ({ responsible }) => responsible },
    { title: labels.entryColumn, x: 521, width: 48, align: "right", read: writeUnits("entry") },
    { title: labels.exitColumn, x: 573, width: 48, align: "right", read: writeUnits("exit") },
    {
      title: labels.stockBeforeColumn,
      x: 625,
      width: 56,
      align: "right",
      read: ({ stockBefore }) => writeStock(stockBefore),
    },
    {
      title: labels.stockAfterColumn,
      x: 685,
      width: 56,
      align: "right",
      read: ({ stockAfter }) => writeStock(stockAfter),
    },
    {
      title: labels.netColumn,
      x: 745,
      width: 64,
      align: "right",
      read: ({ signedQuantity }) => formatMovementQuantity(signedQuantity),
    },
  ];
}

/**
 * Gives "Arroz / Integral (770)", or just "Arroz" if the variant and the code are empty, since an
 * empty text adds nothing when joined.
 */
function nameProduct({ productName, variantName, sku }: InventoryMovementRow): string {
  return [productName, variantName && ` / ${variantName}`, sku && ` (${sku})`].join("");
}

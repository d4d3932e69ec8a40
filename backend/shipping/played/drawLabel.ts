import { PDFDocument, type PDFFont, type PDFPage, rgb, StandardFonts } from "pdf-lib";
import type { Shipment } from "./shipments";

/** The sizes of the paper, in points. */
const LETTER: [number, number] = [612, 792];
const SMALL_LABEL: [number, number] = [283, 425];
const CARRIERS_WITH_SMALL_LABELS = ["coordinadora", "envia"];

interface Area {
  page: PDFPage;
  left: number;
  top: number;
  width: number;
  height: number;
}

/**
 * Draws the file that a carrier provides for a guide. TCC's fills two sheets, that of others half a sheet or a label.
 */
export async function drawLabel(shipment: Shipment): Promise<Uint8Array> {
  const file = await PDFDocument.create();
  file.setTitle(`Guía ${shipment.guideNumber}`);
  const fonts = {
    text: await file.embedFont(StandardFonts.Helvetica),
    bold: await file.embedFont(StandardFonts.HelveticaBold),
  };
  if (CARRIERS_WITH_SMALL_LABELS.includes(shipment.carrierKey)) {
    const [width, height] = SMALL_LABEL;
    const page = file.addPage(SMALL_LABEL);
    writeLabel({ page, left: 8, top: height - 8, width: width - 16, height: height - 16 }, shipment, fonts);
  } else {
    const copies = shipment.carrierKey === "tcc" ? ["Remesa", "Copia para la mercancía"] : [""];
    for (const copy of copies) writeSheet(file.addPage(LETTER), copy, shipment, fonts);
  }
  return file.save();
}

interface Fonts {
  text: PDFFont;
  bold: PDFFont;
}

const SHEET_MARGIN = 18;
const LABEL_HEIGHT = 340;

/** Writes a label on the upper half of the sheet, and marks below it where to cut. */
function writeSheet(page: PDFPage, copy: string, shipment: Shipment, fonts: Fonts): void {
  const [width, height] = LETTER;
  const area = { page, left: SHEET_MARGIN, top: height - SHEET_MARGIN, width: width - 2 * SHEET_MARGIN };
  writeLabel({ ...area, height: LABEL_HEIGHT }, shipment, fonts, copy);
  const note = { x: SHEET_MARGIN, size: 9, font: fonts.text };
  page.drawText("Recorta por encima de esta línea y pega la guía en el paquete.", { ...note, y: 385 });
  page.drawLine({ start: { x: 0, y: 400 }, end: { x: width, y: 400 }, dashArray: [4, 4], thickness: 0.5 });
}

function writeLabel({ page, left, top, width, height }: Area, shipment: Shipment, fonts: Fonts, copy = ""): void {
  const { guideNumber, carrierName, recipient, origin, orderNumber } = shipment;
  const x = left + 10;
  let y = top - 10;
  const write = (text: string, size: number, font = fonts.text) => {
    y -= size + 4;
    page.drawText(shorten(text, font, size, width - 20), { x, y, size, font });
  };
  page.drawRectangle({ x: left, y: top - height, width, height, borderWidth: 1, borderColor: rgb(0, 0, 0) });
  write([carrierName, copy].filter(Boolean).join(" - "), 16, fonts.bold);
  const barcodeHeight = 52;
  drawBarcode(page, guideNumber, {
    x,
    y: y - barcodeHeight - 6,
    width: Math.min(240, width - 20),
    height: barcodeHeight,
  });
  y -= barcodeHeight + 8;
  write(`Guía ${guideNumber}`, 13, fonts.bold);
  y -= 6;
  write(`Para: ${recipient.name}`, 12, fonts.bold);
  write(recipient.address, 11);
  write(`${recipient.city} (${recipient.cityCode})`, 11);
  write(`Tel. ${recipient.phone}   Doc. ${recipient.document}`, 10);
  y -= 6;
  write(`De: ${origin.city}   Pedido: ${orderNumber}`, 10);
  write(`Contiene: ${shipment.contents}   Peso: ${shipment.kg} kg`, 10);
  write(`Observaciones: ${shipment.observation}`, 10);
  y -= 6;
  const value = `$ ${shipment.declaredValue.toLocaleString("es-CO")}`;
  write(shipment.isCollected ? `COBRAR AL ENTREGAR ${value}` : `Valor declarado ${value}`, 12, fonts.bold);
}

/** Shortens a text to the width. The standard fonts have only Western letters. */
function shorten(text: string, font: PDFFont, size: number, width: number): string {
  let fitting = text.replace(/[^\x20-\x7e\xa1-\xff]/g, "?");
  while (fitting && font.widthOfTextAtSize(fitting, size) > width) fitting = fitting.slice(0, -1);
  return fitting;
}

/**
 * The strokes of the barcode "Interleaved 2 of 5". Each digit has five strokes, two of them wide. Digits come in pairs:
 * the bars stand for the first one, and the gaps between them for the second.
 */
const STROKES = ["00110", "10001", "01001", "11000", "00101", "10100", "01100", "00011", "10010", "01010"];
const WIDE = 3;

function drawBarcode(
  page: PDFPage,
  digits: string,
  place: { x: number; y: number; width: number; height: number },
): void {
  const pairs = digits.padStart(digits.length + (digits.length % 2), "0").match(/../g) ?? [];
  const strokes = pairs.flatMap(([bars, gaps]) => {
    const [bar = "", gap = ""] = [STROKES[Number(bars)], STROKES[Number(gaps)]];
    return [...bar].flatMap((stroke, index) => [stroke, gap[index] ?? ""]);
  });
  const widths = [..."0000", ...strokes, ..."100"].map((stroke) => (stroke === "1" ? WIDE : 1));
  const unit = place.width / widths.reduce((sum, width) => sum + width, 0);
  let x = place.x;
  for (const [index, width] of widths.entries()) {
    if (index % 2 === 0) page.drawRectangle({ x, y: place.y, width: width * unit, height: place.height });
    x += width * unit;
  }
}

import { type Color, type PDFDocument, type PDFFont, type PDFPage, StandardFonts } from "pdf-lib";
import { toPdfSafeText } from "./pdfText";

/** Every reader has these: no file needs to bring them. */
export interface PdfFonts {
  regular: PDFFont;
  bold: PDFFont;
}

export async function embedPdfFonts(document: PDFDocument): Promise<PdfFonts> {
  return {
    regular: await document.embedFont(StandardFonts.Helvetica),
    bold: await document.embedFont(StandardFonts.HelveticaBold),
  };
}

export interface PdfTextStyle {
  font: keyof PdfFonts;
  size: number;
  color: Color;
}

export type PdfPen = ReturnType<typeof createPdfPen>;

/** Writes on one page, in points from its lower left corner. */
export function createPdfPen(page: PDFPage, fonts: PdfFonts) {
  let current: keyof PdfFonts | undefined;
  const write = (text: string, x: number, y: number, { font, size, color }: PdfTextStyle) => {
    // Each change of the font adds one to the page's list.
    if (font !== current) page.setFont(fonts[font]);
    current = font;
    page.drawText(toPdfSafeText(text), { x, y, size, color });
  };
  const writeRight = (text: string, box: { x: number; width: number }, y: number, style: PdfTextStyle) => {
    const width = fonts[style.font].widthOfTextAtSize(toPdfSafeText(text), style.size);
    write(text, box.x + Math.max(0, box.width - width), y, style);
  };
  return { page, fonts, write, writeRight };
}

import { deflateSync } from "node:zlib";
import { PDFDocument, PDFHexString, PDFName, PDFRawStream, StandardFonts } from "pdf-lib";
import type { Browser, Page } from "playwright-core";

export interface InvoiceFile {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

interface Light {
  /** The rotation in degrees. */
  tilt?: number;
  /** True when the hand with the phone throws a shadow on the sheet. */
  hasShadow?: boolean;
  /** From 0 to 1. */
  darkness?: number;
}

const SHEET = { width: 800, height: 560 };
const SHADOW = "linear-gradient(105deg, rgb(0 0 0 / .75) 20%, rgb(0 0 0 / .6) 45%, rgb(0 0 0 / .05) 62%)";

/** Opens the page on which invoices are drawn, one after the other. */
export function openStudio(browser: Browser): Promise<Page> {
  return browser.newPage({ viewport: { width: SHEET.width + 200, height: SHEET.height + 200 } });
}

/** Returns a photo of the invoice on a table. */
export async function photographInvoice(studio: Page, invoice: string, light: Light): Promise<InvoiceFile> {
  const { tilt = 0, hasShadow = false, darkness = 0 } = light;
  const shades = [hasShadow ? SHADOW : "", `linear-gradient(rgb(0 0 0 / ${darkness}) 0 0)`].filter(Boolean);
  await studio.setContent(`<body style="margin: 0; background: #6b5a48">
    <iframe srcdoc="${invoice.replaceAll('"', "&quot;")}" width="${SHEET.width}" height="${SHEET.height}"
      style="border: 0; margin: 100px; rotate: ${tilt}deg"></iframe>
    <div style="position: fixed; inset: 0; background: ${shades}"></div>`);
  const buffer = await studio.screenshot({ type: "jpeg", quality: 80 });
  return { name: "factura.jpg", mimeType: "image/jpeg", buffer };
}

const asPdf = (content: Uint8Array): InvoiceFile => ({
  name: "factura.pdf",
  mimeType: "application/pdf",
  buffer: Buffer.from(content),
});

/** Returns a PDF like those of accounting programs: it contains the text, and prints itself when it is opened. */
export async function printInvoice(studio: Page, invoice: string): Promise<InvoiceFile> {
  await studio.setContent(invoice);
  const document = await PDFDocument.load(await studio.pdf({ format: "A4" }));
  document.addJavaScript("print", "this.print({ bUI: true });");
  return asPdf(await document.save());
}

/** Returns a scan of both sides of a sheet, of which the second is empty. */
export async function scanInvoice(studio: Page, invoice: string): Promise<InvoiceFile> {
  await studio.setContent(invoice);
  const picture = await studio.screenshot({ type: "jpeg", quality: 80, clip: { x: 0, y: 0, ...SHEET } });
  const document = await PDFDocument.create();
  const size: [number, number] = [595, (595 * SHEET.height) / SHEET.width];
  document.addPage(size).drawImage(await document.embedJpg(picture), { width: size[0], height: size[1] });
  document.addPage(size);
  return asPdf(await document.save());
}

export async function drawLongPdf(pageCount: number): Promise<InvoiceFile> {
  const document = await PDFDocument.create();
  for (let page = 0; page < pageCount; page += 1) document.addPage();
  return asPdf(await document.save());
}

/** Returns a PDF that opens another site. */
export async function drawScriptedPdf(): Promise<InvoiceFile> {
  const document = await PDFDocument.create();
  document.addPage();
  document.addJavaScript("open", "app.launchURL('https://example.com', true)");
  return asPdf(await document.save());
}

/** Returns a PDF with an unknown password. */
export async function lockPdf(): Promise<InvoiceFile> {
  const document = await PDFDocument.create();
  document.addPage();
  const { context } = document;
  const secret = PDFHexString.of("5a".repeat(32));
  const lock = { Filter: "Standard", V: 1, R: 2, O: secret, U: secret, P: -4 };
  context.trailerInfo.Encrypt = context.register(context.obj(lock));
  context.trailerInfo.ID = context.obj([secret, secret]);
  return asPdf(await document.save({ useObjectStreams: false }));
}

/** Returns a PDF of a few kilobytes that unpacks to a page with an enormous amount of text. */
export async function packEndlessPdf(): Promise<InvoiceFile> {
  const document = await PDFDocument.create();
  const page = document.addPage();
  page.node.setFontDictionary(PDFName.of("F1"), document.embedStandardFont(StandardFonts.Helvetica).ref);
  const texts = Buffer.alloc(8_000_000, "BT /F1 9 Tf 1 0 0 1 50 50 Tm (Total) Tj 1 0 0 1 250 90 Tm (Fecha) Tj ET\n");
  const packed = deflateSync(texts);
  const stream = PDFRawStream.of(document.context.obj({ Filter: "FlateDecode", Length: packed.length }), packed);
  page.node.set(PDFName.of("Contents"), document.context.register(stream));
  return asPdf(await document.save());
}

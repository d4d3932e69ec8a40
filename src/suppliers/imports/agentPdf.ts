/*
 * Draws an import quote as a PDF on A4 pages: a framed block for each product, then the summary,
 * then the footers. A block is measured first, because a PDF page doesn't flow its content;
 * `makeRoom` then picks the page, and the drawing uses the lines and the height that were
 * measured. The builder's `top` is the cursor they share, and it falls as blocks are added, since
 * y grows upwards. The texts come from `agentTexts`, already formatted.
 */
import { PDFDocument, type PDFImage, rgb } from "pdf-lib";
import {
  createPdfPen,
  embedPdfFonts,
  type PdfFonts,
  type PdfPen,
  type PdfTextStyle,
} from "../../core/documents/pdfPen";
import { fitPdfText, toPdfSafeText, wrapPdfText } from "../../core/documents/pdfText";
import { loadImportImageBytes } from "./agentPhotos";
import type { ImportAgentProduct, ImportAgentQuote, ImportAgentSummary } from "./agentQuote";
import { describeQuote, describeVolumetricWeight, listProductDetails, listSummaryFigures } from "./agentTexts";

/** The size of an upright A4 page in points. The origin is its lower left corner. */
const [PAGE_WIDTH, PAGE_HEIGHT] = [595.28, 841.89];
const MARGIN = 32;
const FRAME_WIDTH = PAGE_WIDTH - 2 * MARGIN;
const HEADER_Y = PAGE_HEIGHT - MARGIN;
const CONTENT_TOP = HEADER_Y - 44;
/** The footer stands below this height. */
const CONTENT_BOTTOM = 36;
const BLOCK_GAP = 6;
const SUMMARY_HEIGHT = 150;

const [INK, GREY, WHITE] = [rgb(0.06, 0.07, 0.09), rgb(0.4, 0.43, 0.48), rgb(1, 1, 1)];
const LINE = rgb(0.86, 0.87, 0.9);
/**
 * Spread into the options of a rectangle. A colour that is meant to replace this one has to come
 * after the spread, as the white behind a photo does.
 */
const FRAME = { color: rgb(0.975, 0.978, 0.984), borderWidth: 0.5, borderColor: LINE };

const STYLES = {
  heading: { font: "bold", size: 18, color: INK },
  subheading: { font: "regular", size: 8.5, color: GREY },
  title: { font: "bold", size: 10, color: INK },
  description: { font: "regular", size: 7.2, color: GREY },
  detail: { font: "regular", size: 7.4, color: INK },
  missingPhoto: { font: "regular", size: 6.5, color: GREY },
  summaryTitle: { font: "bold", size: 14, color: INK },
  figureLabel: { font: "bold", size: 6.6, color: GREY },
  figure: { font: "bold", size: 10, color: INK },
  remark: { font: "regular", size: 6.8, color: GREY },
  footer: { font: "regular", size: 8, color: GREY },
} as const satisfies Record<string, PdfTextStyle>;

/**
 * Builds the list of what to buy and ship, for the agent who does it. It shows product after product, and at the end
 * the weight that will be charged.
 */
export async function buildImportAgentPdf(quote: ImportAgentQuote): Promise<Blob> {
  const document = await PDFDocument.create();
  document.setTitle(toPdfSafeText(`${quote.name || "Importacion"} - resumen para agente`));
  document.setSubject("Resumen logistico y comercial para agente importador");
  document.setCreator("Quorvi");
  document.setProducer("Quorvi");
  const fonts = await embedPdfFonts(document);

  // The pens are kept until the end, because a footer names the number of pages, which isn't known
  // before the last block has its place.
  const pages: PdfPen[] = [];
  /** The height at which the next block begins. */
  let top = 0;
  // Returns the pen of the page that has `height` points left, and starts a page with its header
  // when the current one hasn't. Blocks of 94 points with gaps of 6 fit seven times: the seventh
  // begins at 165.89 and ends at 71.89, while an eighth would begin at 65.89 and end below the
  // footer limit of 36. The first call finds no page, so even a quote without products gets one
  // for its summary.
  function makeRoom(height: number): PdfPen {
    const current = pages.at(-1);
    if (current && top - height >= CONTENT_BOTTOM) return current;
    const next = createPdfPen(document.addPage([PAGE_WIDTH, PAGE_HEIGHT]), fonts);
    drawHeader(next, quote);
    pages.push(next);
    top = CONTENT_TOP;
    return next;
  }

  for (const [index, product] of quote.products.entries()) {
    const block = layOutProduct(product, index + 1, fonts);
    const photo = await embedPhoto(document, product.imageAsset);
    // `makeRoom` has to stand before `top` in the arguments. They are evaluated from left to
    // right, and a new page sets `top` back to its upper end; the other way round, the block would
    // be drawn at the old page's height.
    drawProduct(makeRoom(block.height), top, block, photo);
    top -= block.height + BLOCK_GAP;
  }
  drawSummary(makeRoom(SUMMARY_HEIGHT), top, quote.summary);
  for (const [index, { write }] of pages.entries()) {
    write(`Quorvi | Pagina ${index + 1} de ${pages.length}`, MARGIN, 16, STYLES.footer);
  }
  const bytes = await document.save();
  // The cast serves the type checker, as `Blob` wants bytes that rest on a plain `ArrayBuffer`. It
  // changes nothing at run time.
  return new Blob([bytes as Uint8Array<ArrayBuffer>], { type: "application/pdf" });
}

function drawHeader({ page, fonts, write }: PdfPen, quote: ImportAgentQuote): void {
  const { heading, subheading } = STYLES;
  const name = fitPdfText(quote.name || "Importacion", FRAME_WIDTH, fonts.bold, heading.size);
  write(name, MARGIN, HEADER_Y, heading);
  write(describeQuote(quote), MARGIN, HEADER_Y - 18, subheading);
  // The rule lies 15 points above `CONTENT_TOP`, so moving the header's lines means checking that
  // distance too.
  const y = HEADER_Y - 29;
  page.drawLine({ start: { x: MARGIN, y }, end: { x: PAGE_WIDTH - MARGIN, y }, thickness: 0.6, color: LINE });
}

interface ProductBlock {
  title: string[];
  description: string[];
  details: string[];
  height: number;
}

const TEXT_X = MARGIN + 100;
/**
 * The text ends 14 points before the right edge of the frame: it starts 100 points in, and 114 are
 * taken off the width.
 */
const TEXT_WIDTH = FRAME_WIDTH - 114;

/**
 * Wraps a product's texts and derives the height of its block from the number of lines. One title
 * line, one description line and six details give 24 + 11 + 8 + 51.6 = 94.6 points. The minimum of
 * 94 holds the photo frame, which starts 10 points down and is 78 high. The line heights 11, 8 and
 * 8.6 have to match the distances in `drawProduct`, or the text leaves its frame.
 */
function layOutProduct(product: ImportAgentProduct, position: number, fonts: PdfFonts): ProductBlock {
  const wrap = (text: string, maxLines: number, { font, size }: PdfTextStyle) =>
    wrapPdfText(text, { width: TEXT_WIDTH, maxLines }, fonts[font], size);
  const about = [product.description, product.technicalSpecs].filter(Boolean).join(" | ");
  const title = wrap(`${position}. ${product.name || "Producto"}`, 2, STYLES.title);
  const description = about ? wrap(about, 1, STYLES.description) : [];
  const details = listProductDetails(product).flatMap((line) => wrap(line, 2, STYLES.detail));
  const height = Math.max(94, 24 + 11 * title.length + 8 * description.length + 8.6 * details.length);
  return { title, description, details, height };
}

function drawProduct(pen: PdfPen, top: number, block: ProductBlock, photo: PDFImage | null): void {
  const { page, write } = pen;
  page.drawRectangle({ x: MARGIN, y: top - block.height, width: FRAME_WIDTH, height: block.height, ...FRAME });
  drawPhoto(pen, top - 10, photo);
  // From here on `y` is the baseline of the next line, and `writeLines` moves it down after each
  // one. An empty description moves nothing, just as it adds nothing to the measured height.
  let y = top - 17;
  const writeLines = (lines: readonly string[], distance: number, style: PdfTextStyle) => {
    for (const line of lines) {
      write(line, TEXT_X, y, style);
      y -= distance;
    }
  };
  writeLines(block.title, 11, STYLES.title);
  y -= 1;
  writeLines(block.description, 8, STYLES.description);
  y -= 3;
  writeLines(block.details, 8.6, STYLES.detail);
}

/**
 * The frame starts 10 points inside the block and ends at 120, 12 points before the text. A photo
 * of at most 70 points leaves 4 free on each side of the 78.
 */
const [PHOTO_X, PHOTO_FRAME, PHOTO_SIDE] = [42, 78, 70];

function drawPhoto({ page, fonts, write }: PdfPen, top: number, photo: PDFImage | null): void {
  const bottom = top - PHOTO_FRAME;
  const frame = { x: PHOTO_X, y: bottom, width: PHOTO_FRAME, height: PHOTO_FRAME };
  page.drawRectangle({ ...frame, ...FRAME, color: WHITE });
  const centre = { x: PHOTO_X + PHOTO_FRAME / 2, y: bottom + PHOTO_FRAME / 2 };
  if (!photo) {
    const { size } = STYLES.missingPhoto;
    const text = "FOTO NO DISPONIBLE";
    const width = fonts.regular.widthOfTextAtSize(text, size);
    write(text, centre.x - width / 2, centre.y - size / 2, STYLES.missingPhoto);
    return;
  }
  // Keeps the proportions, so a photo of 1400 by 700 becomes 70 by 35 and is centred with empty
  // space above and below.
  const { width, height } = photo.scaleToFit(PHOTO_SIDE, PHOTO_SIDE);
  page.drawImage(photo, { x: centre.x - width / 2, y: centre.y - height / 2, width, height });
}

/** Returns null for a photo that is missing or damaged, so that the agent gets the list all the same. */
async function embedPhoto(document: PDFDocument, reference: string): Promise<PDFImage | null> {
  const photo = await loadImportImageBytes(reference).catch(() => null);
  if (!photo) return null;
  // Embedding fails when the bytes don't match the type. That rejection is caught apart from the
  // one for loading, and both lead to the placeholder text.
  const embedding = photo.type === "png" ? document.embedPng(photo.bytes) : document.embedJpg(photo.bytes);
  return embedding.catch(() => null);
}

/**
 * Fills three columns row by row. The nine figures take three rows, whose labels stand 44, 76 and
 * 108 points below `top`. The last values stand at 122 and the remark at 138, so a fourth row
 * needs a larger `SUMMARY_HEIGHT`.
 */
function drawSummary({ page, write }: PdfPen, top: number, summary: ImportAgentSummary): void {
  const bottom = top - SUMMARY_HEIGHT;
  const x = MARGIN + 14;
  page.drawRectangle({ x: MARGIN, y: bottom, width: FRAME_WIDTH, height: SUMMARY_HEIGHT, ...FRAME });
  write("Resumen", x, top - 22, STYLES.summaryTitle);
  const columnWidth = (FRAME_WIDTH - 28) / 3;
  for (const [index, { label, value }] of listSummaryFigures(summary).entries()) {
    const columnX = x + (index % 3) * columnWidth;
    const y = top - 44 - Math.floor(index / 3) * 32;
    write(label.toUpperCase(), columnX, y, STYLES.figureLabel);
    write(value, columnX, y - 14, STYLES.figure);
  }
  write(describeVolumetricWeight(summary), x, bottom + 12, STYLES.remark);
}

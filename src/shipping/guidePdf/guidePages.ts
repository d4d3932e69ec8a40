import { degrees, PDFDocument, type PDFEmbeddedPage, type PDFPage } from "pdf-lib";
import {
  computeGuidePlacement,
  type GuideCropPlan,
  type GuidePlacement,
  guideBatchPageLayout,
  planGuideLabelCrop,
  planTccGuideSheet,
  type QuarterTurns,
} from "./pageGeometry";

export interface GuideLabel {
  page: PDFEmbeddedPage;
  /** The rotation with which a broad label fills an upright space. */
  rotation: QuarterTurns;
}

/**
 * Reads the pages of a guide. This also works for files that are only protected against changes. Files that need a
 * password to open are refused.
 */
export async function readGuidePages(file: Blob): Promise<[PDFPage, ...PDFPage[]]> {
  const bytes = await file.arrayBuffer();
  const pages = bytes.byteLength
    ? (await PDFDocument.load(bytes, { updateMetadata: false, password: "" })).getPages()
    : [];
  const [first, ...others] = pages;
  if (!first) throw new Error("guide-pdf-empty");
  return [first, ...others];
}

/**
 * Copies a page so that it is stored in the way readers display it, which makes it possible to cut it. A page that
 * can't be copied fails here, and not later when the file with all labels is saved.
 */
async function renderGuidePageUpright(source: PDFPage): Promise<{ page: PDFPage; plan: GuideCropPlan }> {
  const plan = planGuideLabelCrop(source);
  const { width, height } = plan.displayed;
  const scratch = await PDFDocument.create();
  const content = await scratch.embedPage(source, plan.sourceCropBox);
  const page = scratch.addPage([width, height]);
  const wholePage = { x: 0, y: 0, width, height };
  drawPlacedPage(page, content, computeGuidePlacement(content, plan.displayedPageRotation, wholePage));
  await scratch.flush();
  return { page, plan };
}

export function drawPlacedPage(page: PDFPage, content: PDFEmbeddedPage, placement: GuidePlacement): void {
  const { x, y, xScale, yScale, rotationDegrees } = placement;
  page.drawPage(content, { x, y, xScale, yScale, rotate: degrees(rotationDegrees) });
}

/** Returns the label on the first page of a guide, ready to be drawn in `output`. */
export async function embedGuideLabel(output: PDFDocument, source: PDFPage): Promise<GuideLabel> {
  const { page, plan } = await renderGuidePageUpright(source);
  return { page: await output.embedPage(page, plan.labelCropBox), rotation: plan.labelRotation };
}

/** Puts the one or two pages of a guide on a sheet of their own. */
export async function composeTccGuideSheet(output: PDFDocument, sources: readonly PDFPage[]): Promise<void> {
  const upright = await Promise.all(sources.slice(0, 2).map(renderGuidePageUpright));
  const [first, second] = upright.map(({ plan }) => plan.displayed);
  if (!first) throw new Error("guide-pdf-empty");
  const parts = planTccGuideSheet(first, second);
  const contents = await Promise.all(upright.map(({ page }, index) => output.embedPage(page, parts[index]?.cropBox)));
  const sheet = output.addPage([guideBatchPageLayout.width, guideBatchPageLayout.height]);
  for (const [index, { placement }] of parts.entries()) {
    drawPlacedPage(sheet, contents[index] as PDFEmbeddedPage, placement);
  }
}

export async function savePdf(document: PDFDocument): Promise<Blob> {
  const bytes = await document.save();
  return new Blob([bytes as Uint8Array<ArrayBuffer>], { type: "application/pdf" });
}

import { PDFDocument, type PDFPage } from "pdf-lib";
import {
  composeTccGuideSheet,
  drawPlacedPage,
  embedGuideLabel,
  type GuideLabel,
  readGuidePages,
  savePdf,
} from "./guidePages";
import { computeGuidePlacement, getLabelSlot, guideBatchPageLayout, LABELS_PER_PAGE } from "./pageGeometry";
import { type CarriedGuide, isTccCarrierGuide } from "./tccGuide";

export interface GuideFile extends CarriedGuide {
  blob: Blob;
}

export interface GuideBatch<File extends GuideFile> {
  /** The file, or null when there was nothing to print. */
  blob: Blob | null;
  includedGuideFiles: File[];
  failedGuideFiles: (File & { error: unknown })[];
}

/** Puts all guides into one file for printing, with four labels on a page. `generatedAt` is written into the file. */
export async function composeGuideBatchPdf<File extends GuideFile>(
  guideFiles: readonly File[],
  generatedAt: string,
  onProgress: (completed: number, total: number) => void,
): Promise<GuideBatch<File>> {
  const output = await PDFDocument.create();
  output.setTitle("Guias pendientes 99Envios");
  if (generatedAt) output.setSubject(`Generado por Quorvi: ${generatedAt}`);
  const drawLabel = createLabelPages(output);
  const includedGuideFiles: File[] = [];
  const failedGuideFiles: (File & { error: unknown })[] = [];
  for (const file of guideFiles) {
    try {
      const pages = await readGuidePages(file.blob);
      if (isTccCarrierGuide(file)) await composeTccGuideSheet(output, pages);
      else drawLabel(await embedGuideLabel(output, pages[0]));
      includedGuideFiles.push(file);
    } catch (error) {
      failedGuideFiles.push({ ...file, error });
    }
    onProgress(includedGuideFiles.length + failedGuideFiles.length, guideFiles.length);
  }
  const blob = includedGuideFiles.length > 0 ? await savePdf(output) : null;
  return { blob, includedGuideFiles, failedGuideFiles };
}

/**
 * Returns a function that draws labels. It fills each page before it starts the next one, even if other sheets come in
 * between.
 */
function createLabelPages(output: PDFDocument) {
  let page: PDFPage | undefined;
  let count = 0;
  return ({ page: label, rotation }: GuideLabel): void => {
    const slot = count % LABELS_PER_PAGE;
    if (!page || slot === 0) page = output.addPage([guideBatchPageLayout.width, guideBatchPageLayout.height]);
    drawPlacedPage(page, label, computeGuidePlacement(label, rotation, getLabelSlot(slot)));
    count++;
  };
}

import { PDFDocument } from "pdf-lib";
import { askPdfReader, drawPdfPage, loadPdfReader } from "../../core/documents/pdfPages";
import type { Fields } from "../../core/rules/cloudValues";
import { encodeCanvas, getPayloadBlob } from "../../ui/images/imagePayload";
import { composeTccGuideSheet, embedGuideLabel, readGuidePages, savePdf } from "../guidePdf/guidePages";
import { isTccCarrierGuide } from "../guidePdf/tccGuide";

/** At this size the bars of the codes can still be told apart after a chat has scaled the picture down. */
const LONGEST_SIDE_PX = 1_800;

const CANT_DRAW = "No fue posible preparar la imagen de la guía.";

/** Cuts the label that is stuck on the parcel out of the carrier's page. */
export async function buildGuideLabelPdf(order: Fields, guide: Blob): Promise<Blob> {
  const pages = await readGuidePages(guide);
  const output = await PDFDocument.create();
  output.setTitle("Guia 99Envios");
  if (isTccCarrierGuide({ order })) await composeTccGuideSheet(output, pages);
  else {
    // For printing, broad labels are turned. In a chat they would then lie on their side.
    const { page: label } = await embedGuideLabel(output, pages[0]);
    output.addPage([label.width, label.height]).drawPage(label);
  }
  return savePdf(output);
}

export async function render99EnviosGuidePdfToPng(labelPdf: Blob): Promise<Blob> {
  const { openPdf } = await loadPdfReader();
  const pdf = openPdf(new Uint8Array(await labelPdf.arrayBuffer()));
  try {
    const document = await askPdfReader(pdf.document);
    const page = await askPdfReader(document.getPage(1));
    const { width, height } = page.getViewport({ scale: 1 });
    const picture = await drawPdfPage(page, LONGEST_SIDE_PX / Math.max(width, height), CANT_DRAW);
    return getPayloadBlob(await encodeCanvas(picture, "guide-image"));
  } finally {
    pdf.close();
  }
}

import { decodePDFRawStream, PDFDocument, PDFRawStream } from "pdf-lib";

/** What is written in a file that the application has made, in the order of its drawing. */
export async function readPdfTexts(file: Uint8Array): Promise<string[]> {
  const document = await PDFDocument.load(file);
  const streams = document.context.enumerateIndirectObjects().flatMap(([, found]) => {
    return found instanceof PDFRawStream ? [Buffer.from(decodePDFRawStream(found).decode()).toString("latin1")] : [];
  });
  return streams.flatMap((content) =>
    [...content.matchAll(/(?:<([0-9A-F]+)>|\((.*)\)) Tj/g)].map(([, digits = "", letters]) =>
      letters === undefined ? Buffer.from(digits, "hex").toString("latin1") : letters.replace(/\\(.)/g, "$1"),
    ),
  );
}

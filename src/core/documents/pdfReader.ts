import {
  GlobalWorkerOptions,
  getDocument,
  OPS,
  type PDFDocumentProxy,
  PDFWorker,
  VerbosityLevel,
} from "pdfjs-dist/legacy/build/pdf.mjs";
import workerAddress from "pdfjs-dist/legacy/build/pdf.worker.min.mjs?url";
import faxDecoder from "pdfjs-dist/wasm/jbig2.wasm?url";
import photoDecoder from "pdfjs-dist/wasm/openjpeg.wasm?url";

// The library's files for older phones: its others count on what browsers learnt this year.
GlobalWorkerOptions.workerSrc = workerAddress;

/** Scanners pack their pages in ways that no browser can open by itself. */
const DECODERS: Record<string, string> = { "jbig2.wasm": faxDecoder, "openjpeg.wasm": photoDecoder };

/** A sheet at 600 dots an inch has 35 million. */
const MOST_PIXELS = 100_000_000;

class DecoderFiles {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const response = await fetch(DECODERS[filename] ?? "");
    if (!response.ok) throw new Error(`pdf-decoder-${response.status}`);
    return new Uint8Array(await response.arrayBuffer());
  }
}

/** The reader's name for drawing a picture. */
export const PICTURE_DRAWN = OPS.paintImageXObject;

/** The files that a device needs, besides this script, to read a PDF without a network. */
export const pdfReaderFiles = [workerAddress, ...Object.values(DECODERS)];

/** The worker's script has to be there before: the library doesn't get over a worker that can't start. */
export async function fetchPdfWorker(): Promise<void> {
  const response = await fetch(workerAddress);
  if (!response.ok) throw new Error(`pdf-worker-${response.status}`);
  await response.arrayBuffer();
}

export interface OpenedPdf {
  document: Promise<PDFDocumentProxy>;
  /** Ends its worker, whatever that is busy with. */
  close(): void;
}

/** Opens a PDF in a worker of its own, without running any script in it. */
export function openPdf(data: Uint8Array): OpenedPdf {
  const verbosity = VerbosityLevel.ERRORS;
  const worker = new PDFWorker({ verbosity });
  const options = {
    data,
    worker,
    verbosity,
    maxImageSize: MOST_PIXELS,
    isEvalSupported: false,
    WasmFactory: DecoderFiles,
  };
  return { document: getDocument(options).promise, close: () => worker.destroy() };
}
